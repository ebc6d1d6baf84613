/*
 * Drives a whole board against a test project and checks what it shows as well as what it stores.
 * `cafeWith` seeds the documents and settings, `openBoard` opens a till on them, and `person`
 * answers its dialogs. An action that waits for an answer is started together with the tap, since
 * awaiting it alone would never end. Effects that arrive through the live data are polled, and
 * writes made through `project.db` stand for those of another device.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { serverTime, DeviceStorage } from '#platform';
import { type Bill, MINUTE_MS, type Order, type Shop, type TableCell } from '#records';
import { findCell, layoutOf, newTable } from '#records/layout';
import { line, order, stamp, type TestProject } from '#testing';
import type { OrderrecordsPage as Board } from '../orderrecords.page';
import { cafeWith, openBoard } from '../board.fixture';

/**
 * Seven cells: the tables 1, 2 and 3, then `dinein`, `pickup`, `delivery` and `all`. The counts
 * expected further down rest on this.
 */
const gridSet = layoutOf({ realTables: [1, 2, 3] });
/**
 * Looks in the drawn floor, so live marks are included. Each redraw replaces the array, so a cell
 * must be fetched anew after a change.
 */
const cell = (board: Board, key: number | string) => findCell(board.floor.gridTables, key)!;
const storedShop = async ({ db }: TestProject) => (await db.get('list/cafe1')) as Shop;
/**
 * Reads the shop's document, not the board. A shop without a saved layout gives undefined.
 */
const storedCell = async (project: TestProject, table: number) => findCell((await storedShop(project)).gridSet ?? [], table);
const storedDetail = async ({ db }: TestProject, id: string) => ((await db.get(`order/${id}`)) as Order).detail;
/**
 * Replaces the whole stored layout without the board's knowledge, as a save on another till would.
 */
const storeCells = ({ db }: TestProject, cells: TableCell[]) => db.update('list/cafe1', { gridSet: cells });

// Calls are placed at tables 7, 39 and 700. A layout of forty tables has no 700 and must not hear
// it, whereas without a layout there is nothing to filter by.
it.each([
  { floor: 'of forty tables', settings: { gridSet: layoutOf({ realTables: Array(40).fill(0) }) }, heard: ['39', '7'] },
  { floor: 'without a layout', settings: {}, heard: ['39', '7', '700'] },
])('a floor $floor hears its own calls', async ({ settings, heard }) => {
  const call = { call: true, checkout: false, createdDate: stamp() };
  const calls = Object.fromEntries([7, 39, 700].map(table => [`list/cafe1/tablecall/${table}`, call]));
  const { board } = await openBoard(await cafeWith(calls, settings));
  // The ids are strings and sort as text, which puts '39' before '7'.
  await expect.poll(() => board.calls.tablecalls.map(({ id }) => id).sort()).toEqual(heard);
});

describe('a selected table', () => {
  // With a reset hour of 0, dinner at 19:00 and wine at 22:00 are still paid with the order of
  // 00:10. With 4, the orders of 19:00 and 02:30 lie before that hour and stay off the bill of
  // 07:00.
  it.each([
    { when: 'after midnight for the whole evening', resettime: 0, latest: '2024-05-06T00:10', pays: ['dinner', 'wine', 'latest'] },
    { when: 'in the morning for its breakfast only', resettime: 4, latest: '2024-05-06T07:00', pays: ['latest'] },
  ])('pays $when', async ({ resettime, latest, pays }) => {
    // Just `Date` is faked, so polling and delays run on real timers. The clock starts 80 minutes
    // after the latest order, at 01:30 or 08:20.
    vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date(latest).getTime() + 80 * MINUTE_MS });
    // Registered up front, so the real clock comes back even if an expectation fails.
    onTestFinished(() => void vi.useRealTimers());
    // The fields are spread last and can override the table, as the orders for table 22 do.
    const at = (time: string, fields: Parameters<typeof order>[0] = {}) => order({ tableno: 21, orderdate: stamp(time), ...fields });
    const project = await cafeWith(
      {
        'order/dinner': at('2024-05-05T19:00'),
        'order/wine': at(resettime ? '2024-05-06T02:30' : '2024-05-05T22:00'),
        'order/paid': at('2024-05-05T23:10', { paid: 'paid' }),
        'order/other': at('2024-05-05T23:20', { tableno: 22 }),
        'order/latest': at(latest),
        'order/next-table': at(latest, { tableno: 22 }),
      },
      { gridSet: [newTable(21), newTable(22)], resettime },
    );
    const { board, device } = await openBoard(project);
    board.tables.selectTablecell(cell(board, 21));
    await board.tableBill.checkout();
    expect(device.gv.tbldata).toMatchObject([{ orderkeyArr: pays }]);

    // The checkout is left running while another table is selected. The bill must stay that of
    // table 21, which was selected when it began.
    const secondTap = board.tableBill.checkout();
    board.tables.selectTablecell(cell(board, 22));
    await secondTap;
    expect(device.gv.tbldata).toMatchObject([{ orderkeyArr: pays }]);
  });

  it('has a docket that follows its orders, whatever its number, and goes to the pay page', async () => {
    const project = await cafeWith(
      { 'order/a': order({ tableno: 21 }), 'order/paid': order({ tableno: 21, state: 0, paid: 'paid' }) },
      { gridSet: [newTable(21)] },
    );
    const { board, device } = await openBoard(project);
    board.tables.selectTablecell(cell(board, 21));
    board.floor.markCells('timers', [[21, { pax: 2 }]]);
    // Dated just ahead of now, so that it follows 'a' in the docket's order of keys.
    await project.db.set('order/b', order({ tableno: 21, orderdate: stamp(Date.now() + 1), item: [line({ quantity: 2 })] }));
    await expect.poll(() => board.list.tbldata[0].orderkeyArr).toEqual(['a', 'b']);

    await board.tableBill.checkout();
    // The single item of 'a' and the two of 'b' merge into one line of three, at 4.5 each. The
    // paid order adds nothing to the sum and is listed by its key only.
    expect(device.gv.tbldata).toMatchObject([{ calcedtotal: 13.5, detail: { item: [{ quantity: 3 }] } }]);
    expect(device.gv.tableDocketsAPADOrderkeys).toEqual(['paid']);
    expect(device.navigation.visited).toEqual(['/orderrecords/payatshop']);
  });

  it('is not checked out while one of its orders has not reached the server', async () => {
    const { board, device, person } = await openBoard(await cafeWith());
    // Cuts off just this device. The order written next has a server time as its date, which stays
    // open until the server has confirmed the write.
    await device.db.setConnected(false);
    const { orderinfo, ...placed } = order({ tableno: 5, customerorder: false });
    await device.db.set('order/a', { ...placed, orderinfo: { ...orderinfo, orderdate: serverTime() } });
    await expect.poll(() => cell(board, 5).pending).toBe(true);
    board.tables.selectTablecell(cell(board, 5));
    // Not awaited, because the checkout stands still until the alert is answered on the next line.
    void board.tableBill.checkout();
    await person.tap('Ok');
    expect(person.alerts[0]).toContain('Pending order exist');
    expect(device.navigation.visited).toEqual([]);

    // Once connected, the order is confirmed without any further action on the board.
    await device.db.setConnected(true);
    await expect.poll(() => cell(board, 5).pending).toBe(false);
  });

  it('is checked out with an order that is just on its way', async () => {
    const project = await cafeWith();
    const { board, device } = await openBoard(project);
    // Here the write is merely slow, at 300 ms. The checkout has to wait for it instead of turning
    // the guest away, so the bill holds the order as no longer pending.
    project.misbehave('write', 'order', { delayMs: 300 });
    const { orderinfo, ...placed } = order({ tableno: 5, customerorder: false });
    void device.db.set('order/a', { ...placed, orderinfo: { ...orderinfo, orderdate: serverTime() } });
    await expect.poll(() => cell(board, 5).pending).toBe(true);
    board.tables.selectTablecell(cell(board, 5));
    await board.tableBill.checkout();
    expect(device.gv.tbldata).toMatchObject([{ orderkeyArr: ['a'], pending: false }]);
  });

  it('is freed when all is paid and done, but for an order that was moved away meanwhile', async () => {
    const done = order({ tableno: 5, state: 0, paid: 'paid' });
    const project = await cafeWith({ 'order/a': done, 'order/moved': done });
    const { board, device, person } = await openBoard(project);
    // With the automatic removal off, the board asks before it frees the table, which gives the
    // test a moment to move an order.
    device.gv.autoRemovePaidDocketWhenDone = false;
    board.tables.selectTablecell(cell(board, 5));
    const checkedOut = board.tableBill.checkout();
    await project.db.update('order/moved', { 'detail.tableno': 6 });
    // The board must have seen the move before the question is answered. Otherwise the test would
    // not show that the orders are looked at again after the answer.
    await expect.poll(() => cell(board, 6).count).toBe(1);
    await person.tap('Yes');
    await checkedOut;
    // The order still at the table loses its number, with 5 kept in `tablenowas`. The moved one
    // keeps its new table and is not marked as done.
    expect(await storedDetail(project, 'a')).toMatchObject({ tableno: null, tablenowas: 5, processdone: true });
    expect(await storedDetail(project, 'moved')).toMatchObject({ tableno: 6, processdone: null });
  });

  // A refused card is neither open for payment here nor paid. The order is therefore in neither
  // list, and the table must not count as finished although the order's state is 0.
  it('keeps an order whose card was refused', async () => {
    const { board } = await openBoard(await cafeWith({ 'order/a': order({ tableno: 5, state: 0, paid: 'pay-failed' }) }));
    board.tables.selectTablecell(cell(board, 5));
    expect(board.list).toMatchObject({ tbldata: [], tableDocketsAPADOrderkeys: [], tableDocketsAllPaidAndDone: false });
  });

  it('has its tablet locked during the payment, without harm to a table that was added elsewhere', async () => {
    const project = await cafeWith({ 'order/a': order({ tableno: 2 }) }, { gridSet, clienttablet_options: { checkoutLock: true } });
    const { board } = await openBoard(project);
    board.tables.selectTablecell(cell(board, 2));
    // The layout is replaced while the checkout sets its lock. A lock written with the board's own
    // older copy of the layout would wipe out table 9.
    await Promise.all([storeCells(project, [...gridSet, newTable(9)]), board.tableBill.checkout()]);
    await expect.poll(() => storedCell(project, 2)).toMatchObject({ clientTabletLock: 'checkout' });
    // Coming back to the board ends the payment and releases the lock.
    board.ionViewDidEnter();
    await expect.poll(() => storedCell(project, 2)).toMatchObject({ clientTabletLock: false });
    expect(await storedCell(project, 9)).toBeDefined();
  });

  it('has its tablet opened by staff also on a floor that was never saved', async () => {
    // No layout is stored, so the cell has to be created in the shop's document before it can
    // carry the lock's state.
    const project = await cafeWith({}, { gridSet: undefined });
    const { board } = await openBoard(project);
    board.tables.selectTablecell(cell(board, 5));
    await board.tablets.toggleClientTabletScreen('unlock');
    expect(await storedCell(project, 5)).toMatchObject({ clientTabletLock: false });
  });

  it('has its tablet opened by a till that was restarted during the payment', async () => {
    const project = await cafeWith({ 'order/a': order({ tableno: 2 }) }, { gridSet, clienttablet_options: { checkoutLock: true } });
    const { board, device } = await openBoard(project);
    board.tables.selectTablecell(cell(board, 2));
    await board.tableBill.checkout();
    await expect.poll(() => storedCell(project, 2)).toMatchObject({ clientTabletLock: 'checkout' });

    // The second till gets nothing from the first but its stored list of locks, as after a
    // restart. Without that list it could not know which tablet to open.
    const restarted = await openBoard(project, { stored: { checkoutLocks: await device.get(DeviceStorage).get('checkoutLocks') } });
    await expect.poll(() => storedCell(project, 2)).toMatchObject({ clientTabletLock: false });
    // The list is emptied after the release, so a later start does not open the tablet again.
    await expect.poll(() => restarted.device.get(DeviceStorage).get('checkoutLocks')).toEqual([]);
  });
});

describe('the edit mode', () => {
  it('opens also from a menu of tools that was opened before the shop had loaded', async () => {
    const { board, person } = await openBoard(await cafeWith({}, { gridSet }));
    // Not awaited: the edit mode must be on at once, and no alert may have come up instead.
    void board.tools.operations.maxtable();
    expect([board.floor.gridEditmode, person.sees('alert')]).toEqual([true, false]);
  });

  it('saves its changes beside those of another device, and keeps them when the save fails', async () => {
    const project = await cafeWith({}, { gridSet });
    const { board, device, person } = await openBoard(project);
    board.editing.toggleGridEditmode();
    board.editing.addTable();
    board.editing.moveCells([{ ...cell(board, 1), y: 10 }]);
    // The connection is cut only after the edit mode is on, as it cannot be entered offline.
    await device.db.setConnected(false);
    await board.editing.saveTableSet();
    expect(person.toasts).toEqual(['The table set was not saved. Check the connection and try again.']);
    expect(board.floor.gridEditmode).toBe(true);

    // Meanwhile another device locks the tablet of table 1 and adds table 9, so the second save
    // meets a layout that differs from the one the edits began with.
    await storeCells(project, [{ ...gridSet[0], clientTabletLock: true }, ...gridSet.slice(1), newTable(9)]);
    await device.db.setConnected(true);
    await board.editing.saveTableSet();
    const shop = await storedShop(project);
    expect(shop.gridSet?.map(({ tblno }) => tblno)).toEqual([1, 2, 3, 4, 9, 'dinein', 'pickup', 'delivery', 'all']);
    // `gridLasttable` is 5, the count of the tables 1, 2, 3, 4 and 9, not the highest number.
    expect(shop).toMatchObject({ gridLasttable: 5, gridOptions: { tableMaxCols: 10, tableMaxRows: 15 } });
    // One cell carries both changes: the move made here and the lock set elsewhere.
    expect(shop.gridSet?.[0]).toMatchObject({ y: 10, clientTabletLock: true });
    expect(board.floor.gridEditmode).toBe(false);
  });

  // The booking lies two days ahead (2 x 86,400,000 ms), so it can be found among the bookings but
  // not among the day's orders.
  it.each([
    ['unpaid orders', { 'order/a': order({ tableno: 2 }) }],
    ['bookings', { 'booking/a': { shopkey: 'cafe1', state: 1, table: 2, bookingdate: { value: Date.now() + 2 * 86_400_000 } } }],
  ])('asks before a table with %s is renumbered', async (what, documents) => {
    const project = await cafeWith(documents, { gridSet });
    const { board, person } = await openBoard(project);
    board.editing.toggleGridEditmode();
    // The dialog returns table 20 for table 2, so to the saved layout table 2 is lost.
    await Promise.all([board.editing.modifyTablecell_modal(gridSet[1]), person.closeDialog({ item: newTable(20) }, 'save')]);
    await Promise.all([board.editing.saveTableSet(), person.tap('Cancel')]);
    expect(person.saw('alert').at(-1)).toMatchObject({
      header: `Table has ${what}`,
      subHeader: 'Table.2',
      message: expect.stringContaining('its QR codes or its tablet'),
    });
    expect(await storedCell(project, 2)).toBeDefined();
    // Declining has kept the edits, so the same save can be tried again without renumbering anew.
    await Promise.all([board.editing.saveTableSet(), person.tap('Continue')]);
    expect(await storedCell(project, 2)).toBeUndefined();
  });

  it('asks before it drops changes, and only then', async () => {
    const { board, person } = await openBoard(await cafeWith({}, { gridSet }));
    board.editing.toggleGridEditmode();
    // Moves the cells to where they already are. The working copy then equals the saved layout and
    // is dropped without a question.
    board.editing.moveCells(gridSet);
    await board.editing.check_discardGridChanges();
    expect(person.alerts).toEqual([]);

    board.editing.toggleGridEditmode();
    board.editing.addBrick();
    await Promise.all([board.editing.check_discardGridChanges(), person.tap('Discard and Restore')]);
    // The brick made it eight cells, and the discard leads back to the seven stored ones.
    expect(board.floor.gridTables).toHaveLength(7);
  });

  it('goes back to sixteen tables on a reset, and to a named set from there', async () => {
    // The shop also has `realTables`, from which a layout of three tables could be built. The
    // reset has to clear it too, or three tables would come back instead of the default.
    const project = await cafeWith({ 'list/cafe1/gridSet/a': { name: 'Summer', gridSet } }, { gridSet, realTables: [1, 2, 3] });
    const { board, person } = await openBoard(project);
    await Promise.all([board.editing.resetTableSet(), person.tap('Reset')]);
    // Sixteen default tables and the four cells that are not tables.
    await expect.poll(() => board.floor.gridTables).toHaveLength(20);

    // The named sets are loaded first, since `gridSetList` is what the choice is made from.
    await board.sets.loadGridSet();
    await board.sets.selectGridSet(board.sets.gridSetList[0]);
    expect(await storedShop(project)).toMatchObject({ gridSet, gridLasttable: 3 });
  });
});

it('a dine-in number goes to the order and to the docket of its bill', async () => {
  const paid = order({ pickup: 'dinein', paid: 'paid' });
  // The bill holds its own copy of the order, so a seat written to the order alone would leave the
  // docket of the bill unchanged.
  const bill = { shopkey: 'cafe1', orderkeyArr: ['a'], tbldata: [paid], data: [], createdDate: stamp() };
  const project = await cafeWith({ 'order/a': paid, 'bill/b': bill }, { POSTYPE: 'prepay' });
  const { board, docket, person } = await openBoard(project);
  await Promise.all([board.numbers.dineinNumber(docket('a')), person.closeDialog({ item: newTable(12, 'Window') })]);
  // The typed 1000 must change nothing: the seat expected below is still table 12 from the first
  // dialog, in the order as in the bill.
  await Promise.all([board.numbers.dineinNumber(docket('a')), person.closeDialog({ dineinno: '1000' })]);
  const seat = { dineinno: 12, tableName: 'Window' };
  expect(await storedDetail(project, 'a')).toMatchObject(seat);
  expect(((await project.db.get('bill/b')) as Bill).tbldata[0].detail).toMatchObject(seat);
});
