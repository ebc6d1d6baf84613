import { expect, it, vi } from 'vitest';
import { type Dial, RelayAway } from '#platform/printers';
import { dialByNode, line, listeningPrinter, order, printer, textOf } from '#testing';
import { hex, paperOf, stopTheClock, till } from './printing.fixture';

it.each([
  ['10.0.0.7', 9100],
  ['10.0.0.7:9105', 9105],
])('reaches %s on port %i', async (ip, port) => {
  const dial = vi.fn(() => Promise.reject(new Error('off')));
  const { printfunc } = await till({ dial });
  printfunc.opencashdrawer([printer({ ip, receipt: true })]);
  await expect.poll(() => dial.mock.calls[0]).toEqual(['10.0.0.7', port]);
});

it('asks which of two receipt printers, unless the device has chosen one', async () => {
  const { printfunc, person } = await till();
  const [front, back] = await Promise.all(['Front', 'Back'].map(name => listeningPrinter({ name, receipt: true })));
  const printers = [front.record, back.record];

  printfunc.printMessageOnReceipt(printers, 'cancelled', '');
  await person.tap('Cancel');
  printfunc.printMessageOnReceipt(printers, 'picked', '', 'No such printer');
  await person.tap('Back');
  await expect.poll(() => back.jobs.length).toBe(1);
  printfunc.printMessageOnReceipt(printers, 'chosen', '', 'Back');

  await expect.poll(() => back.printed().map(text => text.trim())).toEqual(['picked', 'chosen']);
  expect(person.saw('sheet').map(({ header }) => header)).toEqual(Array(2).fill('Select a printer on the list.'));
  expect(front.jobs).toEqual([]);
});

it('prints each bill as it was handed over, at the width of its own printer', async () => {
  const { printfunc } = await till();
  const rolls = await Promise.all([42, 48].map(maxlength => listeningPrinter({ maxlength, receipt: true })));
  const bill = { total: 22 };
  for (const { record } of rolls) printfunc.printreceipt([record], bill, 'Cafe', '', '', '', '');
  bill.total = 0;
  const totals = () => rolls.map(roll => /^Total( +)\$22\.00$/m.exec(roll.printed()[0])?.[1].length);
  await expect.poll(totals).toEqual([31, 37]);
});

it('gives a printer its jobs one at a time, in the order asked', async () => {
  const steps: string[] = [];
  const step = async (name: string) => void steps.push(name);
  const dial: Dial = async () => {
    await step('open');
    await new Promise(resolve => setTimeout(resolve, 20));
    return { write: bytes => step(paperOf(bytes)[0]), end: () => step('end'), drop: vi.fn() };
  };
  const { printfunc } = await till({ dial });
  const printers = [printer({ receipt: true })];
  printfunc.printShortNo(printers, 21, 'Cafe');
  printfunc.opencashdrawer(printers);
  await expect.poll(() => steps).toEqual(['open', 'cb66|21', 'end', 'open', 'drawer', 'end']);
});

it('prints a receipt that has waited for the relay, but does not open the drawer that has waited behind it', async () => {
  let isAway = true;
  const counter = await listeningPrinter({ receipt: true });
  const { printfunc } = await till({ dial: (...address) => (isAway ? Promise.reject(new RelayAway()) : dialByNode(...address)) });
  const pass = stopTheClock();
  printfunc.printMessageOnReceipt([counter.record], 'first', '');
  printfunc.opencashdrawer([counter.record]);
  printfunc.printMessageOnReceipt([counter.record], 'last', '');
  await pass(60_000);
  isAway = false;
  await expect.poll(() => pass(500).then(() => counter.printed().at(-1))).toContain('last');
  expect(counter.printed().map(text => text.trim())).toEqual(['first', 'last']);
});

it('prints a takeaway docket, whose note cannot command the printer', async () => {
  const { printfunc, person } = await till();
  const kitchen = await listeningPrinter({ docket: true });
  printfunc.printforkitchen([kitchen.record], order({ orderinfo: { comment: '치킨\x1bp\0 no\tnuts' } }));

  await expect.poll(() => kitchen.jobs.length).toBe(1);
  const bytes = hex(kitchen.jobs[0].bytes);
  expect(bytes).toContain(`1D 42 01 ${hex(Buffer.from('  Takeaway  \n'))} 1D 42 00 ${hex(Buffer.from('\n#100001'))}`);
  expect(bytes).toContain('C4 A1 C5 B2');
  expect(bytes).toContain(hex(Buffer.from('no nuts')));
  expect(bytes).not.toContain('1B 70');
  expect(person.toasts).toEqual(['Printing']);
});

it('prints a sticker for each unit that is to be made, in order, on every sticker printer', async () => {
  const { printfunc, usb, usbJobs } = await till();
  const labels = await listeningPrinter({ sticker: true });
  const onCable = printer({ type: 'Usb', ip: 'USB', ...usb.device, sticker: true, exceptPrintCategory: ['hot drinks'] });
  const item = [
    line({ quantity: undefined }),
    line({ quantity: 3 }),
    line({ menuname: 'Gone', canceled: true }),
    line({ menuname: 'Red plate', plateitem: true, quantity: 12 }),
    line({ menuname: '치킨', category: 'Food' }),
  ];
  printfunc.printsticker([printer({ name: 'Off', sticker: true }), labels.record, onCable], order({ item }));

  const names = (jobs: Uint8Array[], codePage?: string) => jobs.map(bytes => textOf(bytes, codePage)[0].trim());
  await expect.poll(() => names(labels.jobs.map(({ bytes }) => bytes))).toEqual(['Latte', 'Latte', 'Latte', '치킨']);
  await expect.poll(() => names(usbJobs, 'utf8')).toEqual(['치킨']);
});

it.each([
  { why: "a table's phone", from: { pickup: 'dinein', customerorder: null }, on: ['All', 'Customers'] },
  { why: 'staff, for a table', from: { pickup: 'dinein', customerorder: false }, on: ['All'] },
  { why: 'staff, to be delivered', from: { pickup: 'delivery', customerorder: false }, on: ['All', 'Takeaway'] },
] as const)('prints the stickers of an order from $why on the printers that are to have it', async ({ from, on }) => {
  const { printfunc, transport } = await till();
  const print = vi.spyOn(transport, 'print').mockResolvedValue();
  const limits = { Takeaway: { printOnlyTakeaway: true }, Customers: { printOnlyCustomer: true }, All: {} };
  const printers = Object.entries(limits).map(([name, limit]) => printer({ name, ip: name, type: 'Usb', sticker: true, ...limit }));
  printfunc.printsticker(printers, order({ item: [line()], ...from }));
  await expect.poll(() => print.mock.calls.map(([{ name }]) => name).sort()).toEqual(on);
});

it('leaves the stickers of a Bluetooth printer to devices that have Bluetooth', async () => {
  const { printfunc, transport, central } = await till();
  Object.assign(central, { platform: 'web' });
  const print = vi.spyOn(transport, 'print').mockResolvedValue();
  const printers = (['Bluetooth', 'Usb'] as const).map(type => printer({ name: type, ip: type, type, sticker: true }));
  printfunc.printsticker(printers, order());
  await expect.poll(() => print.mock.calls.map(([{ name }]) => name)).toEqual(['Usb']);
});

it('prints stickers over Bluetooth where that printer was linked, and takes it from no other till', async () => {
  const ip = '66:22:4A:10:C3:02';
  const labels = [printer({ type: 'Bluetooth', ip, sticker: true })];
  const waiters = await till();
  waiters.printfunc.printsticker(labels, order());
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(waiters.central.links.size).toBe(0);

  const bar = await till();
  await bar.bluetoothService.connect(ip);
  const restarted = await till({ stored: Object.fromEntries(await bar.storage.entries()) });
  restarted.printfunc.printsticker(labels, order());
  await expect.poll(() => restarted.pieces.length).toBe(1);
});

it.each([
  { comment: 'Oat milk', most: 200 },
  { comment: '\n'.repeat(99), most: 40 },
])('prints at most $most stickers with such notes for an order, and says so', async ({ comment, most }) => {
  const { printfunc, person, transport } = await till({ stored: { autoorderconfirm: '2' } });
  const print = vi.spyOn(transport, 'print').mockResolvedValue();
  const item = [line({ quantity: 30, comment }), line({ quantity: 1e12, comment })];
  printfunc.printsticker([printer({ type: 'Bluetooth', sticker: true })], order({ item }));
  await expect.poll(() => print.mock.calls.length).toBe(most);
  expect(person.toasts).toEqual([expect.stringContaining(`first ${most} `)]);
});

it('beeps as the device has stored, until it is told otherwise', async () => {
  const { printfunc, usb, usbJobs } = await till({ stored: { printerBeepSound: false } });
  const printers = [printer({ type: 'Usb', ...usb.device, receipt: true })];
  printfunc.printMessageOnReceipt(printers, 'quiet', '');
  await expect.poll(() => usbJobs.length).toBe(1);
  printfunc.togglePrinterBeep(true);
  printfunc.printMessageOnReceipt(printers, 'loud', '');
  await expect.poll(() => usbJobs.map(job => paperOf(job)[0])).toEqual(['cb22|quiet', 'beep']);
});
