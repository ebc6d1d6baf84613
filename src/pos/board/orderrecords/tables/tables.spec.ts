/*
 * Opens a board on a prepared project and checks what moving, merging, QR links and timers leave
 * behind, both on the board and in the stored documents. Each test prepares its documents through
 * `boardWith`, acts through the parts of the board, and answers prompts through `person`. The
 * project's database stands apart from the device's, so a test can change an order behind the
 * board's back or cut the board off from the network. Board and database catch up with each other
 * at their own pace, which is why many checks poll, and why a step that builds on an earlier one
 * first waits for the board to show it.
 */
import { describe, expect, it, vi } from 'vitest';
import { SavedBills } from '#pos/payment';
import { DeviceStorage } from '#platform';
import { docketOf, tableBillDocket } from '#pos/orders';
import type { Order, QrLink, Shop, TableOrderCode, TempBill } from '#records';
import { findCell, layoutOf, newTable } from '#records/layout';
import { line, order, type Prepared, stamp, type TestProject } from '#testing';
import type { OrderrecordsPage as Board } from '../orderrecords.page';
import { cafeWith, openBoard } from '../board.fixture';

/**
 * Tables 1 to 7 are plain. Table 12 has markup in its name, so a prompt that shows `<b>Bar` letter
 * by letter proves that names are treated as text. Table 20 has an order type of its own, which
 * orders moved there have to take over.
 */
const gridSet = layoutOf({
  gridSet: [
    ...[1, 2, 3, 4, 5, 6, 7].map(table => newTable(table)),
    newTable(12, '<b>Bar'),
    { ...newTable(20, 'Pickup'), ordertype: 'takeaway' },
  ],
});
/**
 * Looks the cell up again on each call, so a poll sees the current cell and not one kept from
 * before a change.
 */
const cell = (board: Board, table: number) => findCell(board.floor.gridTables, table)!;
const tapCell = (board: Board, table: number) => board.tables.selectTablecell(cell(board, table));
/**
 * Reads from the project's database, not from the board's copy, so it shows what was really
 * stored.
 */
const stored = async ({ db }: TestProject, id: string) => (await db.get<Order>(`order/${id}`))!;

/**
 * `settings` is spread last and can add to or replace the shop's fields. `onDevice` is what the
 * device already holds when the board opens.
 */
async function boardWith(documents: Prepared, settings: Shop = {}, onDevice = {}) {
  const project = await cafeWith(documents, { gridSet, ...settings });
  return { project, ...(await openBoard(project, { stored: onDevice })) };
}
type Opened = Awaited<ReturnType<typeof openBoard>>;

/**
 * Selects the source, enters the move mode and names the target directly, without a tap on its
 * cell. Where the move asks something, this does not finish before the answer, so callers run it
 * side by side with `person.tap`.
 */
async function moveTable({ board }: Opened, from: number, to: number) {
  board.tables.settabledata(from);
  board.moving.moveTable();
  await board.moving.movetoTable(to, from);
}

describe('a move', () => {
  // A function, so that each test gets documents of its own.
  const atFive = () => ({ 'order/a': order({ tableno: 5, orderno: '111111' }), 'order/b': order({ tableno: 5, orderno: '222222' }) });

  it('asks at an occupied table, and discards saved bills only when the dockets have moved', async () => {
    // The bill saved for table 7 lies on the device only. It has to outlive a refused move,
    // because the guests it belongs to are still at their table then.
    const saved = {
      tableno: 7,
      saveddate: { time: Date.now() },
      tbldata: [tableBillDocket([docketOf('c', order())], new Date())],
    } as TempBill;
    const opened = await boardWith({ ...atFive(), 'order/c': order({ tableno: 7 }) }, {}, { savedbill: [saved] });
    const { board, device, person } = opened;
    // Only the first transaction is refused. The second attempt below runs against the real
    // database.
    vi.spyOn(device.db, 'transaction').mockRejectedValueOnce({ code: 'permission-denied' });
    await Promise.all([moveTable(opened, 5, 7), person.tap('Move')]);
    expect(person.alerts).toEqual(['This table already has order\nAre you sure to move?\nTemporary saved bill will be discarded: Table.7']);
    expect(person.toasts).toEqual(['Select a table to move 2 dockets', 'Nothing was moved. The server refused the change.']);
    expect(await device.get(SavedBills).find('cafe1', 7)).toBeDefined();

    // The refusal has left the board in move mode, so the target can be named again without a new
    // start. The target comes first and the source second: from 5 to 7.
    await Promise.all([board.moving.movetoTable(7, 5), person.tap('Move')]);
    expect(await device.get(SavedBills).find('cafe1', 7)).toBeUndefined();
    expect([board.target, board.list]).toMatchObject([{ selectmode: null }, { selectedtable: 7 }]);
  });

  it('does not seat an order again that was paid and cleared while the prompt stood', async () => {
    const { project, board, docket, person } = await boardWith(atFive());
    await board.moving.setTable(docket('a'));
    // Changes the order in the project while docket a still waits for its table. The move must go
    // by the stored order, not by the docket as it was when staff chose it.
    await project.db.update('order/a', { 'detail.tableno': null, 'orderinfo.paid': 'paid' });
    tapCell(board, 7);
    await expect.poll(() => person.toasts.at(-1)).toContain('Nothing was moved.');
    expect((await stored(project, 'a')).detail.tableno).toBeNull();
    // The refusal keeps the prompt open for another table, so the mode ends only when staff cancel
    // it.
    await person.tap('Cancel');
    expect(board.target.selectmode).toBeNull();
  });

  it("takes a named table's type, also to the bill, and can be undone", async () => {
    const paid = order({ tableno: 5, paid: 'paid' });
    const bill = { shopkey: 'cafe1', orderkeyArr: ['a'], tbldata: [paid], data: [], createdDate: stamp() };
    // It only holds money for the order.
    const others = { ...bill, orderkeyArr: ['b', 'a'], tbldata: [{ ...paid, orderkeyArr: ['b'] }] };
    // Two orders paid in the app go along. The one for delivery must keep its `pickup` value,
    // although table 20 gives the other one a new type.
    const inApp = {
      'order/app': order({ tableno: 5, paid: 'app-paid' }),
      'order/sent': order({ tableno: 5, paid: 'app-paid', pickup: 'delivery' }),
    };
    const opened = await boardWith({ 'order/a': paid, ...inApp, 'bill/others': others, 'bill/x': bill });
    const { project, board, docket } = opened;
    await moveTable(opened, 5, 20);
    // What an order looks like at table 20: the cell's `takeaway` type is stored as `pickup`, and
    // the table's name is written next to its number.
    const seated = { orderinfo: { pickup: 'pickup', cleared: '' }, detail: { tableno: 20, tableName: 'Pickup' } };
    expect(await stored(project, 'a')).toMatchObject(seated);
    expect(await stored(project, 'app')).toMatchObject(seated);
    expect(await stored(project, 'sent')).toMatchObject({ orderinfo: { pickup: 'delivery' }, detail: { tableno: 20 } });
    // Once this bill has changed, the check that the other bill still says table 5 means
    // something; made earlier, it could pass simply because nothing had been written yet.
    await expect.poll(() => project.db.get('bill/x')).toMatchObject({ tbldata: [seated] });
    expect(await project.db.get('bill/others')).toMatchObject({ tbldata: [{ detail: { tableno: 5 } }] });

    // The undo starts from the board's docket, so that has to show table 20 first.
    await expect.poll(() => docket('a').detail.tableno).toBe(20);
    await board.moving.undoTableMove(docket('a'));
    const back = { tableno: 5, tableName: null };
    // The undo empties `tablenowas`, so there is no earlier table left to return to, while
    // `tableMoveCount` still tells that the order was moved. The bill gets table 5 back but keeps
    // the type `pickup`.
    expect((await stored(project, 'a')).detail).toMatchObject({ ...back, tablenowas: null, tableMoveCount: 1 });
    await expect.poll(() => project.db.get('bill/x')).toMatchObject({ tbldata: [{ orderinfo: { pickup: 'pickup' }, detail: back }] });
  });

  it('is undone to the bill of new guests only when staff agree', async () => {
    const moved = order({ tableno: 7, detail: { tablenowas: 5 } });
    const { project, board, docket, person } = await boardWith({ 'order/a': moved, 'order/new': order({ tableno: 5 }) });
    // Cancel has to come first: it leaves the order at 7, so the same undo can be asked for again.
    // After Move the order is at 5 and nothing would be left to undo.
    for (const [answer, table] of [
      ['Cancel', 7],
      ['Move', 5],
    ] as const) {
      await Promise.all([board.moving.undoTableMove(docket('a')), person.tap(answer)]);
      expect((await stored(project, 'a')).detail.tableno).toBe(table);
    }
  });

  it('takes along what its guests have ordered since by their code, once it is undone for all their dockets', async () => {
    // The order's item carries the code it was ordered by, which can belong to another table than
    // the one where the order is now.
    const atSeven = (qrkey: string, detail = {}) => order({ tableno: 7, item: [{ ...line(), qrkey }], detail });
    const moved = atSeven('t5', { tablenowas: 5, tableMoveCount: 1 });
    // Dockets a and b were moved from 5 to 7. `since` was ordered at 7 by the code of table 5, and
    // `neighbour` by the code of table 7 itself.
    const dockets = { 'order/a': moved, 'order/b': moved, 'order/since': atSeven('t5'), 'order/neighbour': atSeven('t7') };
    const link = (table: number) => ({ shopkey: 'cafe1', do: String(table) });
    const { project, board, docket, person } = await boardWith({ ...dockets, 'qrlink/t5': link(5), 'qrlink/t7': link(7) });
    const tables = () => Promise.all(['since', 'neighbour'].map(async id => (await stored(project, id)).detail.tableno));
    // Docket b is still at 7, so the party is not back yet and `since` stays with it.
    await board.moving.undoTableMove(docket('a'));
    expect(await tables()).toEqual([7, 7]);
    // Docket a has to be seen at table 5 first, since its presence there is what makes the second
    // undo ask.
    await expect.poll(() => docket('a').detail.tableno).toBe(5);
    await Promise.all([board.moving.undoTableMove(docket('b')), person.tap('Move')]);
    expect(await tables()).toEqual([5, 7]);
  });

  it('is made without a network, and delivered', async () => {
    const opened = await boardWith({ ...atFive(), 'order/a': order({ tableno: 5, paid: 'app-paid' }) });
    await opened.device.db.setConnected(false);
    await moveTable(opened, 5, 7);
    // The board counts both orders at table 7 while nothing has reached the project yet.
    await expect.poll(() => cell(opened.board, 7).count).toBe(2);
    await opened.board.moving.settakeaway(opened.docket('a'));
    await opened.device.db.setConnected(true);
    // Waits until the queued writes have arrived. Docket a went from 5 to 7 and then to no table,
    // so its `tablenowas` is 7, the last table and not the first.
    await opened.device.db.delivered();
    expect(await stored(opened.project, 'a')).toMatchObject({ orderinfo: { pickup: 'pickup' }, detail: { tableno: null, tablenowas: 7 } });
    expect((await stored(opened.project, 'b')).detail).toMatchObject({ tableno: 7, tablenowas: 5, tableMoveCount: 1 });
  });

  it('without a network leaves out an order that was paid and cleared meanwhile', async () => {
    const opened = await boardWith(atFive());
    await opened.device.db.setConnected(false);
    // Written to the project while the device is cut off, so the board still sees order a unpaid
    // at table 5 and moves it along with b.
    await opened.project.db.update('order/a', { 'orderinfo.paid': 'paid', 'detail.tableno': null, 'detail.processdone': true });
    await moveTable(opened, 5, 7);
    await opened.device.db.setConnected(true);
    // Order b at table 7 shows that the offline move has arrived. Only then does the empty table
    // of order a prove that it was left out.
    await expect.poll(async () => (await stored(opened.project, 'b')).detail.tableno).toBe(7);
    expect((await stored(opened.project, 'a')).detail.tableno).toBeNull();
  });
});

describe('table links', () => {
  // Tables in `merged` start out merged into 12 by way of its link t12. The category and label are
  // there to show whether a renewed link keeps them.
  async function withLinks(merged: number[] = []) {
    const link = (table: number) => ({
      shopkey: 'cafe1',
      do: String(table),
      displayCategory: [{ category: 'Secret', slug: 'secret' }],
      custom: { label: 'Room number' },
      ...(merged.includes(table) && { mergeTableNo: '12', mergeTableKey: 't12' }),
    });
    // Table 7 gets no link, which the refusal and the double tap below depend on. That leaves
    // seven links to wait for.
    const links = Object.fromEntries([1, 2, 3, 4, 5, 6, 12].map(table => [`qrlink/t${table}`, link(table)]));
    const codes = { 'list/cafe1/tableOrder/5': { pwd: '1115' }, 'list/cafe1/tableOrder/12': { pwd: '1122' } };
    const opened = await boardWith({ ...links, ...codes }, { POS_options: { uQRcontrol: true }, setTableorderPassword: true });
    await expect.poll(() => opened.board.links.uniqueQRlist).toHaveLength(7);
    return { ...opened, link: (id: string) => opened.project.db.get<QrLink>(`qrlink/${id}`) };
  }

  it('keep a merge when the target is renewed, and end it when that is destroyed', async () => {
    const { board, person, link } = await withLinks();
    // Table 5 is the source because it is selected when the merge starts; the next table tapped is
    // the target.
    tapCell(board, 5);
    await board.merging.mergeTable();
    tapCell(board, 12);
    await person.tap('Okay');
    expect(person.alerts).toEqual(['Table Merged\nTable.5 merged into <b>Bar']);
    await expect.poll(() => board.floor.selectedGridItem?.mergedTarget).toEqual([{ tblno: 5, name: '5' }]);

    // Table 12 is the selected one after the merge, so its link is renewed. The new link has a new
    // key, and table 5 has to be pointed to it, or its merge would lead to the deleted t12.
    await Promise.all([board.links.generateUniqueQR(), person.tap('Renew')]);
    const key = (await link('t5'))!.mergeTableKey!;
    expect(key).toMatch(/^cafe1_\w{20}$/);
    expect(await link(key)).toMatchObject({
      do: '12',
      createdBy: 'sam',
      displayCategory: [{ slug: 'secret' }],
      custom: { label: 'Room number' },
    });
    expect(await link('t12')).toBeUndefined();

    // The board must know the new key before the link is destroyed, so that it finds table 5 as
    // merged into it.
    await expect.poll(() => cell(board, 5).mergeTableKey).toBe(key);
    await Promise.all([board.links.terminateUniqueQR(), person.tap('Delete')]);
    expect(await link('t5')).not.toHaveProperty('mergeTableKey');
    await expect.poll(() => cell(board, 5).mergeTableNo).toBeUndefined();
  });

  it('of merged tables take moved orders along to the bill of the party', async () => {
    const { project, board } = await withLinks([5]);
    await project.db.set('order/a', order({ tableno: 3 }));
    await expect.poll(() => cell(board, 3).count).toBe(1);
    // Staff move table 3 and tap table 5, but 5 is merged into 12, so the order lands on the bill
    // of 12. `tablenowas` still names 3, where it came from.
    tapCell(board, 3);
    board.moving.moveTable();
    tapCell(board, 5);
    await expect.poll(async () => (await stored(project, 'a')).detail).toMatchObject({ tableno: 12, tablenowas: 3 });
  });

  it.each([
    ['Leave at <b>Bar', { tableno: 12, tablenowas: 5, tableMoveCount: 1 }],
    ['Move to Table.5', { tableno: 5, tablenowas: 12, tableMoveCount: 1 }],
  ])('leave it to staff who pays for what was ordered by the code of a table that is merged no longer: "%s"', async (answer, moved) => {
    const { project, board, person, link } = await withLinks([5]);
    // Only the first two are in question: one came from table 5, the other was ordered by its code
    // alone. The others stay at 12 unasked: one mixes the codes of both tables, one was moved
    // before, one has state -1 and one has no link to table 5.
    const dockets = [
      { detail: { tablenowas: 5 } },
      { item: [line({ qrkey: 't5' }), line()] },
      { item: [line({ qrkey: 't5' }), line({ qrkey: 't12' })] },
      { item: [line({ qrkey: 't5' })], detail: { tableMoveCount: 1 } },
      { item: [line({ qrkey: 't5' })], state: -1 as const },
      {},
    ];
    const store = (docket: object, at: number) => project.db.set(`order/${at}`, order({ tableno: 12, orderno: `10000${at}`, ...docket }));
    await Promise.all(dockets.map(store));
    await expect.poll(() => board.day.data).toHaveLength(dockets.length);
    await Promise.all([board.merging.undoMergeTableWork(5), person.tap(answer)]);
    expect(await link('t5')).not.toHaveProperty('mergeTableKey');
    // The two order numbers may come in either order, so the pattern accepts both.
    expect(person.alerts).toEqual([expect.stringMatching(/^Ordered at Table.5\nOn the bill of <b>Bar: #10000[01], #10000[01] \(/)]);
    const seats = await Promise.all(dockets.map(async (_, at) => (await stored(project, String(at))).detail));
    const { movedHere } = (await project.db.get<TableOrderCode>('list/cafe1/tableOrder/12'))!;
    // When the orders stay at 12, the code of table 5, 1115, is noted with table 12. When they
    // move back, nothing is noted.
    expect(movedHere).toEqual(moved.tableno === 12 ? ['1115'] : undefined);
    expect(seats).toMatchObject([moved, moved, ...dockets.slice(2).map(() => ({ tableno: 12 }))]);
  });

  // Each target breaks one rule: 6 is the source itself, 12 already has tables 1 to 5, 5 is merged
  // elsewhere, and 7 has no link.
  it.each([
    [6, 'A table cannot be merged into itself.'],
    [12, 'Up to five tables can be merged.'],
    [5, 'The table is already merged.'],
    [7, 'Cannot find QR code of the target table'],
  ])('refuse to merge table 6 into %i', async (target, reason) => {
    const { board, person, link } = await withLinks([1, 2, 3, 4, 5]);
    tapCell(board, 6);
    await board.merging.mergeTable();
    await board.merging.doMergeTable(target, 6);
    expect(person.toasts.at(-1)).toBe(reason);
    expect(await link('t6')).not.toHaveProperty('mergeTableKey');
    // A refusal leaves the board in merge mode, so staff can tap another table.
    expect(board.target.selectmode).toBe('merge');
  });

  it('are unmerged all at once, and made once for a double tap', async () => {
    const { board, person } = await withLinks([1, 2]);
    tapCell(board, 12);
    await Promise.all([board.merging.mergeTable(), person.tap('Unmerge All')]);
    await expect.poll(() => board.links.uniqueQRlist.filter(link => link.mergeTableNo)).toEqual([]);
    tapCell(board, 7);
    // Two calls start before either is done, as with a double tap. Table 7 had no link, so the
    // single one found comes from here.
    await Promise.all([board.links.generateUniqueQR(), board.links.generateUniqueQR()]);
    await expect.poll(() => board.links.uniqueQRlist.filter(link => link.tblno === '7')).toHaveLength(1);
  });
});

describe('timers', () => {
  const timerOf = ({ db }: TestProject, table: number) => db.get(`list/cafe1/tableTimer/${table}`);

  it('are synced where guests are counted, and leave the count that another device has just stored', async () => {
    const { project, board } = await boardWith({}, { useTablePax: true });
    // Nobody chose syncing here. The shop counts guests by table, and that alone switches it on.
    await expect.poll(() => board.timers.tableTimerOptions.syncTimer).toBe(true);
    // The guests of table 5 are stored at the same time as its timer. The timer may not reset
    // them, whichever write comes first, while table 6, where none were stored, gets 0.
    await Promise.all([
      project.db.set('list/cafe1/tableTimer/5', { pax: 3 }),
      board.timers.setTableTimer(60, 5),
      board.timers.setTableTimer(30, 6),
    ]);
    expect([await timerOf(project, 5), await timerOf(project, 6)]).toMatchObject([{ pax: 3 }, { pax: 0, timervalue: 30 }]);

    tapCell(board, 5);
    await expect.poll(() => cell(board, 5).pax).toBe(3);
    // Choosing the 3 that the table already has clears the count, so the board must show 3 before
    // this call.
    await board.guests.doPaxTable(3);
    expect(await timerOf(project, 5)).toMatchObject({ pax: null });
  });

  it('leave the next guests without the buffet that a board has switched on while it was offline', async () => {
    const { project, board, device, person } = await boardWith({}, { useFlexGroupCat: true });
    await device.db.setConnected(false);
    tapCell(board, 5);
    await board.guests.setflexgroupcat();
    expect(person.toasts).toEqual(['The buffet was not switched. Check the connection and try again.']);
    // Being online again must not deliver the switch late: staff were told that it failed, and by
    // then other guests may be at the table.
    await device.db.setConnected(true);
    await device.db.delivered();
    expect(await project.db.get('list/cafe1/flexgroupcat/5')).toBeUndefined();
  });

  it.each([false, true])('follow the buffet, and the finished ones close it (synced: %s)', async syncTimer => {
    // One minute long, from 1 to 1 + 60,000 ms, and long over by today's clock.
    const over = { timerstart: 1, timerout: 60_001, timervalue: 1 };
    // The finished timer lies both in the project and on the device, so each run finds it wherever
    // `syncTimer` makes the board look.
    const { board, device, person } = await boardWith(
      { 'list/cafe1/flexgroupcat/2': { open: true }, 'list/cafe1/tableTimer/2': over },
      { useFlexGroupCat: true },
      { tableTimerOptions: { syncTimer, linkBuffet: true, lastValue: 60 }, tableTimer: [{ tblno: 2, ...over }] },
    );
    const running = () =>
      board.floor.gridTables.filter(one => one.flexgroupcat || one.timervalue).map(one => [one.tblno, one.flexgroupcat, one.timervalue]);
    await expect.poll(running).toEqual([[2, true, 1]]);
    tapCell(board, 5);
    // Opening the buffet at table 5 also starts a timer there, since `linkBuffet` is on, with the
    // last used length of 60.
    await board.guests.setflexgroupcat();
    await expect.poll(running).toHaveLength(2);
    await Promise.all([board.timers.stopTableTimerAll(), person.tap('Stop Finished Timers')]);
    expect(person.alerts).toEqual(['Stop All Timers\nTotal: 2\nTime-up: 1']);
    // Stopping the finished timer of table 2 has closed its buffet too, while table 5 keeps both.
    await expect.poll(running).toEqual([[5, true, 60]]);
    if (!syncTimer) expect(await device.get(DeviceStorage).get({ name: 'tableTimer' })).toMatchObject([{ tblno: 5 }]);

    // Table 5 is still selected, so this closes its buffet and ends its timer with it.
    await board.guests.setflexgroupcat();
    await expect.poll(running).toEqual([]);
  });
});
