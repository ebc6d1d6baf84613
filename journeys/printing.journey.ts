/*
 * Prints from the real pages to printers that the tests run themselves, and reads the received
 * bytes back as text. Some tests set up a printer by hand, and the others store an order and let
 * the board or an automatic till print it. Printers are switched off, kept busy or cut off by a
 * restart of the cloud in between. What counts is the number of jobs: each docket or sticker has
 * to come out, and just once, even with two tabs or tills open.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, onTestFinished } from 'vitest';
import type { Shop } from '#records';
import { PaperPrinter } from '../cloud/printers/paper-printer';
import { textOf } from '../cloud/printers/read-job';
import { card, openBoard, staffAtCafe, storedOrder, storeOrder } from './board-steps';
import { openWorld } from './open-world';
import { checkOut, dish, seatAtCafe } from './pay-steps';
import { addPrinter } from './printer-steps';
import { scriptsFetched, tap, tapTopmost } from './steps';

it('an owner adds a network printer, tries it, and sees the paper on the control page', async () => {
  const world = await openWorld();
  const { jobs, address = '' } = world.cloud.paperPrinter;
  const page = await world.open('/register/printconfig', { as: 'owner', screen: 'tablet' });

  const bar = await addPrinter(page, 'Bar', address);
  await bar.getByRole('switch', { name: 'Receipt' }).click();
  await bar.getByRole('button', { name: 'Test' }).click();
  // One press of "Test" is expected to bring two jobs.
  await expect.poll(() => jobs.length).toBe(2);

  await tapTopmost(page, 'Save');
  // Reads the last printer of the shop's list, where the new one is expected.
  const stored = () => world.documents.get<Shop>('list/wattle')?.printer_setting?.at(-1);
  await expect.poll(stored).toMatchObject({ name: 'Bar', ip: address, receipt: true });

  const control = await world.open('/control#paper');
  const paper = control.getByAltText(/Subtotal +\$45\.00/);
  // The width is 0 until the picture has loaded, hence the poll. It then has to be 48 * 12 + 48 =
  // 624 pixels.
  await expect.poll(() => paper.evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBe(48 * 12 + 48);
});

it('an owner finds a Bluetooth printer in the shell and prints a sticker on it', async () => {
  const world = await openWorld();
  const page = await world.open('/register/printconfig', { as: 'owner', shell: 'android' });

  await tapTopmost(page, 'Add Printer');
  await tapTopmost(page, 'Bluetooth');
  await page.getByText('CB-80 Printer').click();
  await page.getByLabel('Connected').waitFor();
  await tapTopmost(page, 'Next');
  await tapTopmost(page, 'Done');
  const added = page.getByRole('region', { name: 'CB-80 Printer' });
  await added.getByRole('switch', { name: 'Sticker' }).click();
  await added.getByRole('button', { name: 'Test' }).click();

  // The array has to hold this exact line, so the two spaces on either side of the name count as
  // well.
  await expect.poll(() => world.cloud.paperPrinter.jobs.flatMap(({ bytes }) => textOf(bytes))).toContain('  FLAT WHITE  ');
});

it('a docket that waits for its printer outlasts a reload, and a second tab leaves it alone', async () => {
  const world = await openWorld();
  const { paperPrinter } = world.cloud;
  // Switched off before the order is stored, so that the first tries to print its docket fail.
  await paperPrinter.switchOff();
  world.documents.update('list/wattle', { printer_autokitchen: true });
  const page = await world.open('/register/printconfig', { as: 'owner', stored: { autoorderconfirm: 2, autoorderconfirmTime: '15' } });
  world.documents.set('order/a', {
    orderinfo: { customerorder: true, orderdate: new Date(), orderno: '204518', pickup: 'dinein', paid: 'app-paid' },
    detail: { shopkey: 'wattle', state: 1, processdone: null, tableno: 7, item: [{ menuname: 'Latte', menuprice: 5.5, quantity: 1 }] },
  });
  // Only after several rounds of trying.
  await page.getByText('Print Err - Table. 7').waitFor({ timeout: 45_000 });

  // The second tab shares the first one's storage and is open before the printer returns, so it
  // has its chance to take the docket as well.
  const second = await page.context().newPage();
  await second.goto('/register/printconfig');
  await second.getByRole('region', { name: 'Kitchen' }).waitFor();
  await paperPrinter.switchOn();
  await page.reload();
  await page.getByRole('checkbox', { name: 'Kitchen: Table. 7, #204518' }).waitFor();
  await tapTopmost(page, 'Yes, print.');

  // Counts the jobs that hold the latte, so a docket printed by both tabs would show as 2.
  await expect.poll(() => paperPrinter.jobs.filter(({ bytes }) => textOf(bytes).includes('1 x Latte')).length).toBe(1);
  expect(await second.getByText('Dockets not printed').count()).toBe(0);
});

const automatic = { autoorderconfirm: '2', autoorderconfirmTime: '15' };
/**
 * Makes one string of each job, with its lines joined, so that a slip can be searched as a whole.
 */
const slipsOf = ({ jobs }: PaperPrinter) => jobs.map(({ bytes }) => textOf(bytes).join('\n'));

/** A printer that refuses connections for a while after each job. */
async function busyPrinter() {
  const printer = await new PaperPrinter().switchOn();
  // Bound before the method is replaced below, so that the new one can call the old one without
  // calling itself.
  const intake = printer.intake.bind(printer);
  let rest = Promise.resolve(printer);
  printer.intake = name =>
    intake(name).on('finish', () => {
      // Once a job has been received the printer goes off, waits 700 ms and comes back. The
      // promise is kept so that the clean-up can wait for it.
      rest = printer
        .switchOff()
        .then(() => pause(700))
        .then(() => printer.switchOn());
    });
  // Waits for the last pause to end before switching off. Otherwise the printer could come back on
  // after the test.
  onTestFinished(() => rest.then(() => printer.switchOff()));
  return printer;
}

it('a printer that refuses while it is busy gets every sticker once from two tills, and the drawer with the receipt', async () => {
  const world = await openWorld();
  const [labels, counter] = [await busyPrinter(), await busyPrinter()];
  const at = ({ address }: PaperPrinter) => ({ type: 'Tcp/Ip', ip: address, maxlength: 48 });
  const printer_setting = [
    { ...at(labels), name: 'Labels', sticker: true },
    { ...at(counter), name: 'Counter', receipt: true },
    { ...at(world.cloud.paperPrinter), name: 'Window', receipt: true },
  ];
  const shop = staffAtCafe(world, { printer_setting });
  // Both tills confirm orders by themselves and know the same label printer, so both could print
  // the stickers. They differ in the printer chosen for receipts.
  const till = await openBoard(world, { as: 'staff', stored: { ...automatic, receiptPrintSelected: 'Counter' } });
  await openBoard(world, { as: 'staff', stored: { ...automatic, receiptPrintSelected: 'Window' } });
  storeOrder(world, 'a', { detail: { ...shop, item: [dish('Latte', 5, { quantity: 5, comment: 'no\tnuts' })] } });
  // A quantity of 5 makes five stickers, and the tab in the comment has to come out as a space.
  // The long timeout leaves room for the printer's pause after each one.
  await expect.poll(() => slipsOf(labels), { timeout: 30_000 }).toEqual(Array(5).fill(expect.stringContaining('* no nuts')));

  seatAtCafe(world, 'b', 12, [dish('Cake', 10)]);
  const pay = await checkOut(till, 12);
  await tap(pay, '$10');
  await tap(pay, 'Pay Cash');
  await tap(pay, 'Print receipt');
  await expect.poll(() => slipsOf(counter).at(-1)).toContain('Cake');
  // The counter's first job holds ESC p, the command that opens a cash drawer, and its second is
  // the receipt. There are still five labels, so no till has printed one again.
  expect([counter.jobs.length, counter.jobs[0].bytes.includes('\x1bp'), labels.jobs.length]).toEqual([2, true, 5]);
});

it('"Confirm" on the board and an automatic till print one docket between them', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { printer_autokitchen: true });
  const board = await openBoard(world, { as: 'staff' });
  const till = await openBoard(world, { as: 'staff', stored: automatic });
  const slips = () => slipsOf(world.cloud.paperPrinter);
  // The till has printed, and its confirmation is still on its way.
  await till.route(/documents:commit/, () => undefined);
  storeOrder(world, 'a', { detail: { ...shop, tableno: 12 } });
  await expect.poll(slips).toHaveLength(1);
  await tap(card(board, 'a'), 'Confirm');
  await expect.poll(() => storedOrder(world, 'a').detail.state).toBe(2);

  // Dockets keep their order, so the next one shows that the board has printed all it was going to.
  await till.close();
  storeOrder(world, 'b', { detail: { ...shop, tableno: 12, item: [dish('Cake', 8)] } });
  await tap(card(board, 'b'), 'Confirm');
  await expect.poll(slips).toEqual([expect.stringMatching(/latte/i), expect.stringMatching(/cake/i)]);
});

it('stickers that are on their way when the cloud restarts all come out', async () => {
  // The cloud gets a directory that outlasts its restart, and it is removed when the test is over.
  const dataDir = mkdtempSync(join(tmpdir(), 'servora-'));
  onTestFinished(() => rmSync(dataDir, { recursive: true, force: true }));
  const world = await openWorld({ dataDir, expectedErrors: /ERR_|WebSocket|cleardot/ });
  const labels = await busyPrinter();
  const shop = staffAtCafe(world, {
    printer_setting: [{ type: 'Tcp/Ip', ip: labels.address, maxlength: 48, name: 'Labels', sticker: true }],
  });
  await scriptsFetched(await openBoard(world, { as: 'staff', stored: automatic }));
  storeOrder(world, 'a', { detail: { ...shop, item: [dish('Latte', 5, { quantity: 5 })] } });
  // The restart has to come after the first sticker and before the last. The printer's pause after
  // each job leaves the time for it.
  await expect.poll(() => labels.jobs.length).toBeGreaterThan(0);
  await world.restartCloud(6000);
  // All five have to arrive, counting those printed before the restart.
  await expect.poll(() => labels.jobs.length, { timeout: 30_000 }).toBe(5);
});
