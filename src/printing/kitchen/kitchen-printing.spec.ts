import { expect, it, vi } from 'vitest';
import { type Dial, RelayAway } from '#platform/printers';
import { line, order, printer, textOf } from '#testing';
import { stopTheClock, till } from '../printing.fixture';

type Trouble = 'refuses' | 'is silent' | 'breaks off' | 'does not end' | 'has no relay';

/** Printers A, B and C, each of which meets its connections with the troubles on its list, and then works. */
async function kitchen(stored: Record<string, unknown> = {}) {
  const troubles: Record<string, Trouble[]> = { A: [], B: [], C: [] };
  const arrived: { on: string; orderno: string; at: number }[] = [];
  const dial: Dial = async on => {
    const trouble = troubles[on].shift();
    const failsIf = async (which: Trouble) => {
      if (trouble === which) throw new Error(trouble);
    };
    if (trouble === 'is silent') await new Promise(() => undefined);
    if (trouble === 'has no relay') throw new RelayAway();
    await failsIf('refuses');
    const write = async (bytes: Uint8Array) => {
      await failsIf('breaks off');
      arrived.push({ on, orderno: /#(\w+)/.exec(textOf(bytes).join())?.[1] ?? '', at: performance.now() - start });
    };
    return { write, end: () => failsIf('does not end'), drop: vi.fn() };
  };
  const { printfunc, person, storage, gv, guests } = await till({ dial, stored });
  const pass = stopTheClock();
  const start = performance.now();
  return {
    troubles,
    arrived,
    person,
    pass,
    gv,
    guests,
    printfunc,
    /** The app starts anew with what the device holds now; this run's clock stands still for good. */
    async reload() {
      const held = Object.fromEntries(await storage.entries());
      vi.useRealTimers();
      return kitchen(held);
    },
    on: (name: string) => arrived.filter(({ on }) => on === name).map(({ orderno }) => Number(orderno)),
    print(number: number, names = 'A', exp_print = '') {
      const printers = names.split('').map(name => printer({ name, ip: name, docket: true }));
      printfunc.printforkitchen(printers, order({ orderno: String(number), tableno: number, item: [line({ exp_print })] }));
    },
  };
}

it('starts dockets 600 ms apart, also one that comes while others wait', async () => {
  const { print, pass, arrived } = await kitchen();
  for (const number of [1, 2, 3]) print(number);
  await pass(650);
  print(4);
  await pass(5000);
  print(5);
  await pass(1000);
  expect(arrived.map(({ at }) => at)).toEqual([200, 800, 1400, 2000, 5850]);
});

it('spaces the printers of a docket, and lets no docket overtake another', async () => {
  const { print, pass, arrived } = await kitchen();
  print(1, 'ABC');
  print(2, 'ABC', 'A,B');
  await pass(5000);
  expect(arrived.map(({ on, orderno, at }) => `${on}${orderno} ${at}`)).toEqual(['A1 200', 'B1 800', 'C1 1400', 'C2 2000']);
});

const ASKED = "Print Err - Table. 7\nCan't find A.\nWould you like to retry?";
const NOT_REACHED = "Print Failed\nCan't connect to A.\nPlease re-print a bit later or check your network.";
const NOT_WRITTEN = 'Print Failed\nPrinter: A, #7\nCheck and Manual print required for Table. 7';
const AWAY = 'No connection to the printers. What they have to print waits until it is back.';
const times = (count: number, trouble: Trouble) => Array<Trouble>(count).fill(trouble);

it.each<{ why: string; troubles: Trouble[]; tap?: string; told?: string[]; retries: number; alerts: string[]; copies: number }>([
  { why: 'refuses twice', troubles: times(2, 'refuses'), retries: 2, alerts: [], copies: 1 },
  { why: 'is behind a cloud that restarts', troubles: times(40, 'has no relay'), told: [AWAY], retries: 0, alerts: [], copies: 1 },
  {
    why: 'breaks off with its cloud',
    troubles: ['breaks off', ...times(40, 'has no relay')],
    ...{ told: [AWAY], retries: 0, alerts: [], copies: 1 },
  },
  { why: 'is switched off', troubles: times(3, 'is silent'), tap: 'No', retries: 2, alerts: [ASKED], copies: 0 },
  { why: 'is back when asked', troubles: times(3, 'refuses'), tap: 'Yes, retry.', retries: 3, alerts: [ASKED], copies: 1 },
  { why: 'stays away', troubles: times(5, 'refuses'), tap: 'Yes, retry.', retries: 4, alerts: [ASKED, NOT_REACHED], copies: 0 },
  { why: 'breaks off twice', troubles: times(2, 'breaks off'), retries: 0, alerts: [], copies: 1 },
  { why: 'always breaks off', troubles: times(3, 'breaks off'), retries: 0, alerts: [NOT_WRITTEN], copies: 0 },
  { why: 'breaks off and is gone', troubles: ['breaks off', 'refuses'], retries: 0, alerts: [NOT_WRITTEN], copies: 0 },
  { why: 'takes the docket but does not end', troubles: ['does not end'], retries: 0, alerts: [], copies: 1 },
])('when the printer $why', async ({ troubles, tap, told = [], retries, alerts, copies }) => {
  const { print, pass, person, arrived, ...printers } = await kitchen();
  printers.troubles['A'] = troubles;
  print(7);
  await pass(17_000);
  if (tap) await person.tap(tap);
  await pass(60_000);
  expect(person.toasts).toEqual(['Printing', ...told, ...[1, 2, 3, 4].slice(0, retries).map(n => `Connecting to A - Re trying..${n}`)]);
  expect(person.alerts).toEqual(alerts);
  expect(arrived).toHaveLength(copies);
});

it('asks no guest about a printer: staff hear of it, and the docket prints once it is back, also after a reload', async () => {
  const before = await kitchen();
  before.gv.user = { shopkey: 'cafe1' } as typeof before.gv.user;
  before.guests.lockedTo = 'tablet';
  before.troubles['A'] = times(5, 'refuses');
  before.print(7);
  await before.pass(70_000);
  expect([before.on('A'), before.person.alerts, before.person.toasts]).toEqual([[7], [], ['Printing']]);
  expect(before.guests.pushes).toMatchObject([{ target: 'cafe1', type: 'important', title: 'Print Err - Table. 7' }]);

  before.troubles['A'] = times(1000, 'refuses');
  for (const number of [1, 2]) before.print(number);
  await before.pass(31 * 60_000);
  expect(before.guests.pushes.filter(({ title }) => title === 'Print Failed')).toHaveLength(2);
  before.print(8);
  await before.pass(30_000);
  const after = await before.reload();
  Object.assign(after.gv, { user: before.gv.user });
  after.guests.lockedTo = 'tablet';
  after.printfunc.prepare();
  await after.pass(5000);
  expect([after.on('A'), after.person.alerts]).toEqual([[8], []]);
});

it('loses and doubles none of ten dockets when one of two printers is switched off half-way', async () => {
  const { print, pass, person, troubles, on } = await kitchen();
  const ten = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10];
  for (const number of ten) print(number, 'AB');
  await pass(3000);
  troubles['A'] = times(100, 'is silent');
  await pass(30_000);
  expect([on('A'), on('B')]).toEqual([ten.slice(0, 5), ten]);

  troubles['A'] = [];
  await person.tap('Yes, retry.');
  await pass(1000);
  expect([on('A'), on('B'), person.alerts]).toEqual([ten, ten, [expect.stringContaining('Table. 6\n')]]);
});

it('offers after a reload exactly the copies that were waiting, retrying or asked about, and prints the ticked ones once', async () => {
  const before = await kitchen();
  before.troubles['A'] = times(100, 'refuses');
  before.print(1, 'AB');
  before.print(2, 'AB');
  await before.pass(6000);
  await before.person.tap('No');
  before.print(3, 'AB');
  before.print(4, 'B');
  await before.pass(900);
  expect(before.on('B')).toEqual([1, 2, 3]);

  const unanswered = await before.reload();
  const after = await unanswered.reload();
  await after.pass(0);
  const labels = after.person.saw('alert')[0].choices?.options.map(({ label }) => label) ?? [];
  expect(labels.map(label => label.split(' (')[0])).toEqual(['A: Table. 2, #2', 'A: Table. 3, #3', 'B: Table. 4, #4']);
  expect(after.arrived).toEqual([]);

  after.gv.printer_setting = [printer({ name: 'A', ip: 'C', docket: true })];
  await after.person.tick(labels[0], labels[2]);
  await after.person.tap('Yes, print.');
  await after.pass(5000);
  expect([after.on('A'), after.on('B'), after.on('C')]).toEqual([[], [4], [2]]);

  const last = await after.reload();
  await last.pass(0);
  expect(last.person.alerts).toEqual([]);
});

it('prints by itself once its printer is back, when nobody answers', async () => {
  const { print, pass, person, troubles, on } = await kitchen();
  troubles['A'] = times(4, 'refuses');
  for (const number of [1, 2]) print(number);
  await pass(10_000);
  expect([on('A'), person.sees('alert')]).toEqual([[], true]);
  await pass(40_000);
  expect([on('A'), person.sees('alert')]).toEqual([[1, 2], false]);
});

it('says once that the connection is away, asks nothing, and offers afterwards what it has kept back', async () => {
  const { print, pass, person, troubles, on } = await kitchen();
  troubles['A'] = times(10_000, 'has no relay');
  for (const number of [1, 2]) print(number);
  await pass(200_000);
  expect([on('A'), person.alerts, person.toasts]).toEqual([[], [], ['Printing', AWAY, AWAY]]);

  troubles['A'] = [];
  await pass(2000);
  expect(person.sees('toast')).toBe(false);
  expect(person.saw('alert').at(-1)).toMatchObject({ header: 'Dockets not printed', choices: { options: [{}, {}] } });
  await person.tap('Yes, print.');
  await pass(600_000);
  expect([on('A'), person.sees('alert')]).toEqual([[1, 2], false]);
});

it("keeps another shop's dockets for that shop", async () => {
  const before = await kitchen();
  before.gv.user = { shopkey: 'other' } as typeof before.gv.user;
  before.print(1);
  await before.pass(0);
  const after = await before.reload();
  await after.pass(0);
  expect(after.person.alerts).toEqual([]);

  after.gv.user = before.gv.user;
  after.printfunc.prepare();
  await after.pass(0);
  expect(after.person.alerts).toEqual([expect.stringContaining('Dockets not printed')]);
});

it('offers after a reload a docket whose claim was open, but none that fell to another device', async () => {
  const before = await kitchen();
  const owe = (orderno: string) =>
    before.printfunc.oweDocket([printer({ name: 'A', ip: 'A', docket: true })], order({ orderno }), () => undefined);
  (await owe('1')).printOn([]);
  await owe('2');
  const after = await before.reload();
  await after.pass(0);
  expect(after.person.saw('alert')[0].choices?.options).toMatchObject([{ label: expect.stringContaining('#2') }]);
});

it.each<{ why: string; troubles: Trouble[]; stickers: number; drawer: number }>([
  { why: 'is busy', troubles: times(5, 'refuses'), stickers: 3, drawer: 1 },
  { why: 'is behind a cloud that is away for a minute', troubles: times(120, 'has no relay'), stickers: 3, drawer: 0 },
  { why: 'breaks off', troubles: ['breaks off'], stickers: 3, drawer: 0 },
])('stickers and the drawer, when the printer $why', async ({ troubles, stickers, drawer }) => {
  const { printfunc, pass, on, ...printers } = await kitchen();
  Object.assign(printers.troubles, { A: [...troubles], B: [...troubles] });
  printfunc.printsticker([printer({ ip: 'A', sticker: true })], order({ item: [line({ quantity: 3 })] }));
  printfunc.opencashdrawer([printer({ ip: 'B', receipt: true })]);
  await pass(90_000);
  expect([on('A').length, on('B').length]).toEqual([stickers, drawer]);
});

it('offers after a reload the stickers that had not come out yet, and prints them once', async () => {
  const before = await kitchen();
  before.troubles['A'] = ['does not end', 'does not end', 'is silent'];
  const item = [line({ quantity: 3 }), line({ quantity: 2 })];
  before.printfunc.printsticker([printer({ name: 'A', ip: 'A', sticker: true })], order({ orderno: '5', item }));
  await before.pass(1000);
  expect(before.on('A')).toEqual([5, 5]);

  const after = await before.reload();
  await after.pass(0);
  const [{ label }] = after.person.saw('alert')[0].choices!.options;
  expect(label).toMatch(/^A: .*#5, Stickers x3 /);
  await after.person.tick(label);
  await after.person.tap('Yes, print.');
  await after.pass(1000);
  expect(after.on('A')).toEqual([5, 5, 5]);

  const last = await after.reload();
  await last.pass(0);
  expect(last.person.alerts).toEqual([]);
});

it('prints after a reload all the stickers that waited, however many orders they belong to', async () => {
  const before = await kitchen();
  before.troubles['A'] = ['is silent'];
  for (const orderno of ['1', '2'])
    before.printfunc.printsticker([printer({ name: 'A', ip: 'A', sticker: true })], order({ orderno, item: [line({ quantity: 120 })] }));
  await before.pass(1000);
  const after = await before.reload();
  await after.pass(0);
  await after.person.tap('Yes, print.');
  await after.pass(1000);
  expect(after.on('A')).toHaveLength(240);
});
