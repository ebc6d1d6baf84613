import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { StoredLayout } from '#pos/entry/layout';
import { DeviceStorage } from '#platform';
import { AuthDataService } from '#app';
import { type CashInOut, dayNames, type Shop, type TableCell, type TableOrderCode } from '#records';
import { deviceOn, type DeviceOptions, listeningPrinter, type Prepared, stamp, user } from '#testing';
import { starred } from '../../more/tool-rows';
import { cafeWith, openBoard } from '../board.fixture';
import { isSignedIn } from './marketplace';

async function boardWith(settings: Shop = {}, documents: Prepared = {}, options: DeviceOptions = {}) {
  const project = await cafeWith(documents, settings);
  const opened = await openBoard(project, options);
  /** Fills the dialog that an operation has opened, and waits for what follows. */
  const answer = async (operation: Promise<unknown>, typed: string | Record<string, string>, button = 'Confirm') => {
    await opened.person.fill(typed);
    await opened.person.tap(button);
    await operation;
  };
  return { ...opened, project, answer, shop: async () => (await project.db.get<Shop>('list/cafe1'))! };
}

const five = { a: true, b: true, c: true, d: true, e: true };
it.each([
  ['takes a star away', { refresh: true }, false],
  ['gives it back', { refresh: false, a: true }, true],
  ['gives back no sixth', { ...five, refresh: false }, false],
  ['gives a first star without counting', five, true],
])('a tap on the star %s', (_, favTools, expected) => expect(starred(favTools, 'refresh')).toBe(expected));

describe('the surcharge', () => {
  it.each([
    ['150', 100, 150],
    ['12.7', 12, 12.7],
    ['-5', 0, null],
  ])('typed as %s is %i, and the history keeps its ten newest', async (typed, surcharge, value) => {
    const surchargeHistory = Array.from({ length: 10 }, (_, age) => ({ uid: '', name: '', date: stamp(), value: age, direct: false }));
    const { board, answer, shop } = await boardWith({ surchargeHistory });
    await answer(board.surcharges.surcharge(), typed);
    expect((await shop()).surcharge).toBe(surcharge);
    expect((await shop()).surchargeHistory?.map(change => change.value)).toEqual([value, 0, 1, 2, 3, 4, 5, 6, 7, 8]);
  });

  it('is switched off and back on, and says so only when it is stored', async () => {
    const { board, person, project } = await boardWith({ surcharge: 10 });
    for (const rate of [0, 10]) {
      await board.surcharges.surcharge(true);
      await expect.poll(() => board.shop.surchargerate).toBe(rate);
    }
    project.refuse('write', 'list');
    await board.surcharges.surcharge(true);
    await expect.poll(() => board.shop.surchargerate).toBe(10);
    expect(person.toasts).toEqual([
      'Surcharge off',
      '10% surcharge rate has been applied.',
      'The surcharge was not saved. The server refused the change.',
    ]);
  });

  it('shows administrators its history, names as plain text', async () => {
    const surchargeHistory = [{ uid: 'u1', name: '<i>Eve</i>', date: stamp(new Date(2024, 5, 3, 9, 5, 7)), value: 10, direct: true }];
    const { board, person } = await boardWith({ surchargeHistory }, { 'user/sam': user({ shopkey: 'cafe1', admin: true }) });
    void board.surcharges.surcharge();
    expect(person.alerts[0]).toContain('(dev below)\n1]   9:5:7, Mon 3 June 2024\nSurcharge: 10 (Toggle)\n<i>Eve</i>\nu1\n-----');
  });

  it("is kept by weekday from Sunday on, and today's applies at once", async () => {
    const { board, answer, shop } = await boardWith({ surcharge: 3 });
    vi.setSystemTime(new Date(2024, 4, 5, 12));
    await answer(board.surcharges.autoSurchargeByDay(), { mon: '0', sat: '10.9', sun: '15' }, 'Save').finally(() => vi.useRealTimers());
    expect(await shop()).toMatchObject({ surcharge: 15, surchargeByDay: [15, null, null, null, null, null, 10] });
  });
});

it('opens a locked drawer only for the password, and records an amount', async () => {
  const counter = await listeningPrinter({ receipt: true });
  const settings = { showcashdrawer: true, lockCashdrawer: true, printer_setting: [counter.record] };
  const { board, device, person, project, answer } = await boardWith(settings, { 'list/cafe1/private/codes': { password_manage: '1234' } });
  await expect.poll(() => device.get(AuthDataService).codes).toBeDefined();
  await answer(board.drawer.openCashdrawerFeature(), '1111');
  expect(person.toasts).toEqual(['Password for management is incorrect']);

  const opening = board.drawer.openCashdrawerFeature();
  await answer(Promise.resolve(), '1234');
  await answer(Promise.resolve(), { reason: 'Milk' }, 'Done');
  expect(person.toasts[1]).toBe('Please enter amount of cash that put in or take out');
  await answer(opening, { cashin: '50', reason: '' }, 'Done');
  const records = await project.db.list<CashInOut>({ collection: 'list/cafe1/cashinout' });
  expect(records.map(({ data }) => data)).toEqual([{ cashin: '50', createdDate: expect.anything() }]);
  await expect.poll(() => counter.jobs).toHaveLength(1);
});

it.each([
  ['0', '20', { start: 1, end: 20, current: 1 }],
  ['0', '0', null],
  ['7', '', { start: 5, end: 9, current: 6 }],
])('takes short numbers from "%s" to "%s"', async (start, end, range) => {
  const { board, device, answer } = await boardWith({}, {}, { stored: { shortno: { start: 5, end: 9, current: 6 } } });
  await answer(board.device.shortno(), { start, end });
  expect(await device.get(DeviceStorage).get('shortno')).toEqual(range);
});

it('keeps prices shown when an older shop turns on short numbers for all its tills', async () => {
  const { board, shop } = await boardWith();
  await board.device.toggleShortno();
  expect((await shop()).addorder_option).toEqual({ useshortno: true, hideprice_optionmenu: false });
});

it.each([
  ['12.5', 12.5],
  ['soon', 0],
  ['181', 20],
])('takes the preparing time "%s" as %d', async (typed, minutes) => {
  const { board, answer, shop } = await boardWith({ preparingTime: 20 });
  await answer(board.preparing.setPreparingTimeCustomer(), typed);
  expect((await shop()).preparingTime).toBe(minutes);
});

it('gives every table an order code, also one that is added later, and takes them away again', async () => {
  const cell = (tblno: TableCell['tblno'], type: TableCell['type'] = 'rect') => ({
    tblno,
    name: tblno,
    type,
    x: 0,
    y: 0,
    cols: 5,
    rows: 5,
  });
  const gridSet = [cell(1), cell(2, 'brick'), cell(7), ...(['dinein', 'pickup', 'delivery', 'all'] as const).map(tblno => cell(tblno))];
  const { board, device, person, project } = await boardWith({ gridSet });
  const codes = async () =>
    (await project.db.list<TableOrderCode>({ collection: 'list/cafe1/tableOrder' })).map(({ id, data }) => `${id} ${data.pwd}`).join();
  await board.codes.printQRPassword(7);
  expect(person.alerts).toEqual(['Password not found.']);

  await Promise.all([board.codes.setOrderCode(), person.tap('Set Order Code')]);
  expect(await codes()).toMatch(/^1 \d{4},7 \d{4}$/);
  await expect.poll(() => board.shop.setTableorderPassword).toBe(true);
  const drawn = await codes();
  await device.get(StoredLayout).change('cafe1', cells => [...cells, cell(8), cell(9, 'brick')]);
  expect(await codes()).toMatch(new RegExp(`^${drawn},8 \\d{4}$`));
  await expect.poll(() => board.shop.shopdata?.gridSet).toHaveLength(gridSet.length + 2);
  await board.codes.setOrderCode();
  expect(await codes()).toBe('1 null,7 null,8 null');
  const guest = await deviceOn(project);
  expect(await guest.db.list({ collection: 'list/cafe1/tableOrder/7/item' })).toEqual([]);
});

it('counts the bookings that are still to come, and the waiting parties once their tool has a star', async () => {
  const noon = new Date(2024, 4, 6, 12).getTime();
  const booking = (hours: number, state: number, shopkey = 'cafe1') => ({
    shopkey,
    state,
    bookingdate: { value: noon + hours * 3_600_000 },
  });
  const party = (status: string, hours = -1) => ({ shopkey: 'cafe1', status, createdate: stamp(noon + hours * 3_600_000) });
  const block = { ...booking(1, 0), type: 'block' };
  const bookings = [
    booking(1, 0),
    booking(2, 1),
    booking(3, 3),
    booking(-1, 1),
    booking(13, 0),
    booking(1, -1),
    booking(1, 0, 'rival'),
    block,
  ];
  const parties = [party('wait'), party('call'), party('done'), party('wait', -13)];
  const { board, project } = await boardWith(
    {},
    Object.fromEntries([...bookings.map((data, id) => [`booking/${id}`, data]), ...parties.map((data, id) => [`waitinglist/${id}`, data])]),
  );
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(noon);
  board.shop.start();
  await project.db.update('list/cafe1', { 'favTools.waitlist': true });
  await expect.poll(() => [board.counts.confirmedBooking, board.counts.needConfirmBooking, board.counts.waitlistCount]).toEqual([1, 2, 2]);

  vi.setSystemTime(noon + 1.5 * 3_600_000);
  await project.db.update('booking/2', { state: 0 });
  await expect.poll(() => [board.counts.confirmedBooking, board.counts.needConfirmBooking]).toEqual([1, 1]);
});

it('goes on counting who waited at the reset hour, while the shop is open', async () => {
  const openhours = dayNames.map(day => ({ day, text: 'AM 0:00~AM 12:00' }));
  const party = { shopkey: 'cafe1', status: 'wait', createdate: stamp(Date.now() - 90 * 60_000) };
  const settings = { openhours, resettime: new Date().getHours(), favTools: { waitlist: true } };
  const { board } = await boardWith(settings, { 'waitinglist/a': party });
  board.shop.start();
  await expect.poll(() => board.counts.waitlistCount).toBe(1);
});

describe('the marketplace', () => {
  const daysAgo = (days: number) => ({ loginDate: new Date(-days * 86_400_000) });
  it.each([
    [undefined, false],
    [{}, true],
    [daysAgo(24.99), true],
    [daysAgo(25), false],
  ])('counts %j as signed in: %s', (link, expected) => expect(isSignedIn(link, new Date(0))).toBe(expected));

  it('is disconnected together with its token', async () => {
    const codes = { unlockcode: '1', uber: { provisionAccessToken: 'secret' } };
    const { board, person, project, shop } = await boardWith({ uber: { name: 'Olive' } }, { 'list/cafe1/private/codes': codes });
    expect(board.marketplace.uberLoginPeriodCheck).toBe(true);
    await Promise.all([board.marketplace.clickUberUser(), person.tap('Confirm')]);
    expect([(await shop()).uber, await project.db.get('list/cafe1/private/codes')]).toEqual([undefined, { unlockcode: '1' }]);
  });
});
