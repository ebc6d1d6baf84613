/*
 * Presses the board's buttons against a test cloud and checks what is stored, pushed to customers
 * and printed. Each board test seeds the order 'a' through boardWith, opens a board on it and
 * hands docket('a') to one of board.moves. To let the board fall behind the stored order, a test
 * either releases its hold on 'orders' or cuts its connection, and then changes the order through
 * project.db. Effects that may come after a move has resolved are polled. The countdown is tested
 * apart, as a plain function of an order and a time.
 */
import { describe, expect, it, vi } from 'vitest';
import { CloudFunctions } from '#platform';
import type { Order, Shop } from '#records';
import { type DeviceOptions, line, listeningPrinter, order, type Prepared, stamp, user } from '#testing';
import type { OrderrecordsPage as Board } from '../orderrecords.page';
import { cafeWith, openBoard } from '../board.fixture';
import { countdown } from './countdown';

/**
 * The uid is that of the 'user/casey' document that boardWith seeds, and the number comes back in
 * the slip as "No.41".
 */
const customer = { uid: 'casey', shortno: 41 };

/**
 * The extra documents are spread last, so a test can replace the seeded order or user as well as
 * add to them.
 */
async function boardWith(placed: Order, settings: Shop = {}, documents: Prepared = {}, options: DeviceOptions = {}) {
  const project = await cafeWith({ 'order/a': placed, 'user/casey': user(), ...documents }, settings);
  const opened = await openBoard(project, options);
  return {
    ...opened,
    project,
    // Reads through the project and not through the device, so it shows what has been stored even
    // while the board lags behind or is offline.
    stored: async () => (await project.db.get<Order>('order/a'))!,
    // Pushes to the shop's own topic are left out; what remains reads like "casey: Your food will
    // be ready in 15 mins."
    notices: () =>
      project.cloud.outbox.pushes
        .list(project.id)
        .filter(({ topic }) => topic !== 'cafe1')
        .map(({ topic, body }) => `${topic}: ${body}`),
  };
}

// Minutes are rounded down but never shown below 1: of 2 minutes, 90 seconds are left after 30 and
// 30 seconds after 90, and both read "1m". After 150 seconds the order is 30 seconds late.
// Lateness keeps its largest unit alone, so 2 h 10 min reads "2h passed". Without a cooktime the
// waiting time counts up instead: 3720 seconds are 62 minutes, "1h 02m".
it.each([
  [65, 0, '1h 05m'],
  [2, 30, '1m'],
  [2, 90, '1m'],
  [2, 150, '30s passed'],
  [10, 22 * 60, '12m passed'],
  [10, 140 * 60, '2h passed'],
  [null, 5, '1m'],
  [null, 3720, '1h 02m'],
])('the countdown of %s minutes reads after %i seconds "%s"', (cooktime, seconds, text) => {
  // Both dates are stamped 0, so the seconds of a row can serve directly as the present time.
  const taken = order({ orderdate: stamp(0), detail: { cooktime, takeorderdate: stamp(0) } });
  expect(countdown(taken, new Date(seconds * 1000))).toBe(text);
});

describe('confirming', () => {
  it('stamps, prints and tells once when two tills press the same button', async () => {
    const kitchen = await listeningPrinter({ docket: true });
    const settings = { printer_setting: [kitchen.record], printer_autokitchen: true, skipStatusCategory: 'Drinks' };
    const placed = order({ orderinfo: customer, item: [line(), line({ category: 'Drinks' })] });
    const { board, docket, project, stored, notices } = await boardWith(placed, settings);
    // A second board on the same project plays the other till.
    const other = await openBoard(project);

    // Neither press waits for the other, so both boards still hold the order as new when their
    // button is pressed.
    await Promise.all([board.moves.instantConfirm(docket('a'), 15), other.board.moves.instantConfirm(other.docket('a'), 15)]);
    expect(await stored()).toMatchObject({ detail: { state: 2, cooktime: 15, confirmed: { uid: 'sam', name: 'Sam' } } });
    // An exact match: the line of the skipped category is stored as served at once, and the other
    // line gets no entry.
    expect((await stored()).itemstate).toEqual({ item_1: 0 });
    // Either till may win, so the check asks that one of the two blinks, without saying which.
    await expect.poll(() => [board.moves.blinkingTab, other.board.moves.blinkingTab].filter(tab => tab === 2)).toHaveLength(1);
    await expect.poll(notices).toEqual(['casey: Your food will be ready in 15 mins.']);
    await expect.poll(kitchen.printed).toHaveLength(1);
  });

  it('prints the number that the cloud gives an order a moment after it was placed', async () => {
    const kitchen = await listeningPrinter({ docket: true });
    const placed = order({ orderinfo: { shortno: null, awaitsNumber: true } });
    const { board, docket, project } = await boardWith(placed, { printer_setting: [kitchen.record], printer_autokitchen: true });
    // Awaited before the number is written, so the confirmation is through while the order still
    // has none. The one docket printed must nevertheless carry 247.
    await board.moves.instantConfirm(docket('a'), 15);
    await project.db.update('order/a', { 'orderinfo.shortno': 247, 'orderinfo.awaitsNumber': false });
    await expect.poll(kitchen.printed).toEqual([expect.stringMatching(/\b247\b/)]);
  });

  it('asks staff to try again when the marketplace was not told, which would cancel what is being cooked', async () => {
    const { board, docket, device, person, project } = await boardWith(order({ detail: { tableName: 'Uber' } }));
    // Two failures are queued. Once they are used up the spy falls through to the real post, so
    // the accept can reach the marketplace.
    vi.spyOn(device.get(CloudFunctions), 'post').mockRejectedValueOnce(new Error('Away')).mockRejectedValueOnce(new Error('Away'));
    await board.moves.instantConfirm(docket('a'), 15);
    await person.tap('Try again');
    await expect.poll(() => project.cloud.outbox.marketplace.list(project.id)).toMatchObject([{ action: 'accept', orderkey: 'a' }]);
  });

  it('prints a dish too that was added before this board has heard of it', async () => {
    const [kitchen, bar] = await Promise.all([listeningPrinter({ docket: true }), listeningPrinter({ sticker: true })]);
    const settings = { printer_setting: [kitchen.record, bar.record], printer_autokitchen: true };
    const { board, docket, project } = await boardWith(order(), settings);
    // From here the board no longer follows the orders. Its docket keeps one line while the stored
    // order gets two, and the printers must work from the stored one.
    board.screen.held.release('orders');
    await project.db.update('order/a', { 'detail.item': [line(), line({ menuname: 'Tea' })] });
    await board.moves.instantConfirm(docket('a'), 15);
    await expect.poll(() => kitchen.printed().join()).toMatch(/1 x Latte[^]*1 x Tea/);
    // The kitchen's docket lists both dishes, while the sticker printer makes one sticker for
    // each.
    await expect.poll(bar.printed).toEqual([expect.stringContaining('Latte'), expect.stringContaining('Tea')]);
  });

  it('tells the customer once, also when the answer is lost and the SDK asks again', async () => {
    const { board, docket, device, notices } = await boardWith(order({ orderinfo: customer }));
    // Bound before the spy is set, since the mock would otherwise have no way to reach the real
    // transaction.
    const transaction = device.db.transaction.bind(device.db);
    // Runs the work twice and passes on the second answer, as if the first had been lost. By then
    // the order is already confirmed, and the customer must still be told, and told once.
    vi.spyOn(device.db, 'transaction').mockImplementationOnce(async work => {
      await transaction(work);
      return transaction(work);
    });
    await board.moves.instantConfirm(docket('a'), 15);
    await expect.poll(notices).toEqual(['casey: Your food will be ready in 15 mins.']);
  });

  it('does not undo a cancellation that the board has not heard of', async () => {
    const { board, docket, project, stored, person } = await boardWith(order());
    // Without the release the board would hear of the cancellation, and the press would not be
    // made on an outdated docket.
    board.screen.held.release('orders');
    await project.db.update('order/a', { 'detail.state': -1 });
    await board.moves.instantConfirm(docket('a'));
    // The move gives no change for a cancelled order, so -1 stays stored and staff get a message
    // instead.
    expect([(await stored()).detail.state, person.toasts]).toEqual([-1, ['This order has been cancelled.']]);
  });

  it('goes on without a connection, up to the release', async () => {
    const { board, docket, device, stored } = await boardWith(order({ paid: 'paid', tableno: 7 }));
    await device.db.setConnected(false);
    for (const [button, state] of [
      ['instantConfirm', 2],
      ['cookdone', 3],
      ['readytopickup', 0],
    ] as const) {
      await board.moves[button](docket('a'));
      // The next press takes docket('a') afresh, so the board's own copy has to reach the new
      // state first.
      await expect.poll(() => docket('a').detail.state).toBe(state);
    }
    await device.db.setConnected(true);
    // All three steps arrive after the connection is back. The order is paid, so the last one
    // takes it off its table and keeps the 7 in tablenowas.
    await expect.poll(async () => (await stored()).detail).toMatchObject({ state: 0, processdone: true, tablenowas: 7 });
  });

  // Each row gives the buttons pressed offline, the state stored meanwhile by others and the state
  // that must result. A move is judged by the stored order: with 2 stored, confirming no longer
  // applies but "Prepared" does, which gives 3. With -1 stored neither applies.
  it.each([
    ['leaves a cancellation', ['instantConfirm', 'cookdone'], -1, -1],
    ['does not bring back a finished order', ['instantConfirm'], 0, 0],
    ['goes on from where another till has got to', ['instantConfirm', 'cookdone'], 2, 3],
    ['completes an order that was confirmed meanwhile', ['instantDone'], 2, 0],
  ] as const)('without a connection %s', async (_, buttons, meanwhile, state) => {
    const { board, docket, device, project, stored } = await boardWith(order());
    await device.db.setConnected(false);
    await project.db.update('order/a', { 'detail.state': meanwhile });
    for (const button of buttons) {
      const before = docket('a');
      await board.moves[button](before);
      // A change gives the board a new docket object, so the wait goes by identity; the state
      // alone would not do for a button that changes nothing else.
      await expect.poll(() => docket('a')).not.toBe(before);
    }
    await device.db.setConnected(true);
    await device.db.delivered();
    // Store and board are read in one poll, because they must end up agreeing with each other and
    // not just with the row.
    await expect.poll(async () => [(await stored()).detail.state, docket('a').detail.state]).toEqual([state, state]);
  });

  it('takes back nothing that was served while it had no connection', async () => {
    const { board, docket, device, project, stored } = await boardWith(
      order({ state: 2, item: [line(), line()], itemstate: { item_0: 2, item_1: 2 } }),
    );
    await device.db.setConnected(false);
    await project.db.update('order/a', { 'itemstate.item_1': 0 });
    // The board still sees both lines as unserved here. Once connected, the change must skip
    // item_1, which is stored as 0 by then, and set item_0 alone to 3.
    await board.moves.cookdone(docket('a'));
    await device.db.setConnected(true);
    await expect.poll(async () => (await stored()).itemstate).toEqual({ item_0: 3, item_1: 0 });
  });

  it('tells the driver of a delay too', async () => {
    const job = { shop: { shopkey: 'cafe1' }, order: { orderkey: 'a' }, delivery: { uid: 'dana' }, createdDate: new Date() };
    const placed = order({ state: 2, pickup: 'delivery', orderinfo: customer, detail: { cooktime: 15 } });
    const { board, docket, person, stored, notices } = await boardWith(placed, {}, { 'delivery/a': job, 'user/dana': { driver: true } });
    // The driver is known from the delivery job, so the press waits until the board has joined
    // that to the docket.
    await expect.poll(() => docket('a').deliverydata).toBeTruthy();
    // Not awaited, because the move stays open until the dialog is closed on the next line.
    void board.moves.delay(docket('a'));
    await person.closeDialog({ time: 5, type: 'delay' });
    // Sorted, since the two pushes may go out in either order.
    await expect
      .poll(() => notices().sort())
      .toEqual(['casey: Update] Your food need 5 mins more.', 'dana: Update] Order ＃100001 needs 5 mins more.']);
    // The 5 minutes are added to the 15 that staff saw.
    expect((await stored()).detail.cooktime).toBe(20);
  });
});

describe('"Prepared"', () => {
  it('counts while a delay is still on its way', async () => {
    const { board, docket, project, person, stored } = await boardWith(order({ state: 2, detail: { cooktime: 15 } }));
    // Holds up one write to an order by 300 ms, which is the one that the delay makes.
    project.misbehave('write', 'order', { delayMs: 300, times: 1 });
    const delaying = board.moves.delay(docket('a'));
    await person.closeDialog({ time: 5, type: 'delay' });
    // The list is empty once the held-up write has begun, so "Prepared" is pressed while the delay
    // is really on its way and not before it.
    await expect.poll(() => project.cloud.switches.list(project.id)).toEqual([]);
    await Promise.all([board.moves.cookdone(docket('a')), delaying]);
    expect((await stored()).detail.state).toBe(3);
  });

  it('keeps what a kitchen station has set meanwhile', async () => {
    // One line is served behind the board's back and one is at -1 from the start. Just the lines
    // above "served" become ready, so 2, 0, -1 ends as 3, 0, -1.
    const placed = order({ state: 2, item: [line(), line(), line()], itemstate: { item_0: 2, item_1: 2, item_2: -1 } });
    const { board, docket, project, stored } = await boardWith(placed);
    board.screen.held.release('orders');
    await project.db.update('order/a', { 'itemstate.item_1': 0 });
    await board.moves.cookdone(docket('a'));
    expect(await stored()).toMatchObject({ detail: { state: 3 }, itemstate: { item_0: 3, item_1: 0, item_2: -1 } });
  });

  it('tells the customer only once it is stored', async () => {
    const { board, docket, project, person, notices } = await boardWith(order({ state: 2, orderinfo: customer }));
    // Order writes are refused until allow is called, so the same button fails first and then
    // succeeds.
    const allow = project.refuse('write', 'order');
    await board.moves.cookdone(docket('a'));
    expect(person.toasts).toEqual(['The order was not changed. The server refused the change.']);
    allow();
    await board.moves.cookdone(docket('a'));
    // The list holds a single push, which shows that the refused press sent none.
    await expect.poll(notices).toEqual(['casey: Done] Your food is now ready for pick up.']);
  });

  // The wording depends on both fields: a delivery waits for the driver even at a dine-in table,
  // and a dine-in order is called to the counter only if its table is of the takeaway type.
  it.each([
    ['delivery', 'dinein', 'ready for the driver.'],
    ['dinein', 'dinein', 'ready.'],
    ['dinein', 'takeaway', 'ready for pick up.'],
  ] as const)('calls only those to the counter who fetch their food: %s at a %s table', async (pickup, tableType, end) => {
    const { board, docket, notices } = await boardWith(order({ state: 2, pickup, orderinfo: customer, detail: { tableType } }));
    await board.moves.cookdone(docket('a'));
    await expect.poll(notices).toEqual([`casey: Done] Your food is now ${end}`]);
  });
});

describe('finishing', () => {
  // The two outcomes of finishing: a released order is done with and remembers its table in
  // tablenowas, a seated one is in state 0 too but keeps its table and stays unprocessed.
  const released = { state: 0, processdone: true, tableno: null, tablenowas: 7 };
  const seated = { state: 0, processdone: null, tableno: 7 };
  const keeping = { autoRemovePaidDocketWhenDone: false };
  type Button = keyof Pick<Board['moves'], 'readytopickup' | 'instantDone'>;

  // Both payment and the shop's setting count for "readytopickup": unpaid, refused or kept by the
  // setting, the order stays seated. "instantDone" ends the order even under that setting; its
  // tablenowas is null because it never had a table, and its cooktime is the tiny value of
  // AT_ONCE.completed.
  it.each<[string, Button, Parameters<typeof order>[0], Shop, object]>([
    ['releases a paid order', 'readytopickup', { paid: 'paid', tableno: 7 }, {}, released],
    ['leaves an unpaid one on its table', 'readytopickup', { tableno: 7 }, {}, seated],
    ['leaves one whose card was refused', 'readytopickup', { paid: 'pay-failed', tableno: 7 }, {}, seated],
    ['leaves a paid one where the shop says so', 'readytopickup', { paid: 'paid', tableno: 7 }, keeping, seated],
    ['remembers the table that was cleared before', 'readytopickup', { paid: 'paid', detail: { tablenowas: 7 } }, {}, released],
    ['completes a takeaway at once', 'instantDone', { paid: 'paid' }, keeping, { ...released, tablenowas: null, cooktime: 0.00001 }],
  ])('%s', async (_, button, fields, settings, detail) => {
    const { board, docket, stored } = await boardWith(order({ state: 3, ...fields }), settings);
    await board.moves[button](docket('a'));
    expect((await stored()).detail).toMatchObject(detail);
  });

  it("renews a table's code with its last open order", async () => {
    const paid = order({ state: 3, paid: 'paid', tableno: 7 });
    // Two paid orders share table 7, so finishing the first must leave the code alone.
    const documents = { 'order/b': paid, 'list/cafe1/tableOrder/7': { pwd: 'old' } };
    const { board, docket, project } = await boardWith(paid, { setTableorderPassword: true }, documents);
    const code = async () => (await project.db.get<{ pwd: string }>('list/cafe1/tableOrder/7'))?.pwd;
    await board.moves.readytopickup(docket('a'));
    // Waits for the cloud's own work to end; otherwise 'old' might be read merely because the
    // renewal had not run yet.
    await project.cloud.runner.idle();
    expect(await code()).toBe('old');
    await board.moves.readytopickup(docket('b'));
    await expect.poll(code).toMatch(/^\d{4}$/);
  });

  it('begins by itself when the last dish that was to be cooked is served past the kitchen', async () => {
    // The first line is ready and the Tea has no state yet. Serving the Tea leaves nothing to
    // cook, so the order moves from 2 to 3 without "Prepared" being pressed, and it keeps its
    // table.
    const placed = order({ state: 2, tableno: 7, item: [line(), line({ menuname: 'Tea' })], itemstate: { item_0: 3 } });
    const { board, docket, stored } = await boardWith(placed);
    board.day.checkLines(docket('a'), (_, position) => position === 1);
    await board.moves.checkedItemstateChange(docket('a'), 'served');
    expect(await stored()).toMatchObject({ detail: { state: 3, tableno: 7 }, itemstate: { item_0: 3, item_1: 0 } });
  });

  it('is offered when the last line is served, and then frees the table in any shop', async () => {
    // The cancelled line in the middle needs no serving, so the offer has to come after two
    // servings and not three.
    const item = [line(), line({ canceled: 'outstock' }), line({ menuname: 'Tea' })];
    const { board, docket, person, stored } = await boardWith(order({ state: 2, paid: 'paid', tableno: 7, item }), keeping);
    board.day.checkLines(docket('a'), (_, position) => position === 2);
    await board.moves.checkedItemstateChange(docket('a'), 'served');
    // The first line is still open here, so nothing is offered yet. The check marks must be gone,
    // or the next serving would include the Tea again.
    expect([(await stored()).itemstate, person.alerts, docket('a').detail.checkedcount || 0]).toEqual([{ item_2: 0 }, [], 0]);

    board.day.checkLines(docket('a'), (_, position) => position === 0);
    // Not awaited until the button is tapped, since the move waits for that answer.
    const serving = board.moves.checkedItemstateChange(docket('a'), 'served');
    await person.tap('Make Done');
    await serving;
    // Released although the shop's setting keeps paid orders on their table: staff have agreed to
    // finish this one.
    expect((await stored()).detail).toMatchObject(released);
  });
});

describe('a card that is charged when the order is taken', () => {
  const requested = order({ paid: 'payrequested', tableno: 7, orderinfo: customer });
  // The intent is stored under the order's key 'a', and the token tells the test cloud how the
  // card behaves.
  const card = (token: string) => ({ 'server/payments/intents/a': { card: { type: 'scheme', token, lastFour: '1111' } } });

  it('prints a slip when it is refused, and the finished order stays on its table', async () => {
    const counter = await listeningPrinter({ receipt: true });
    const { board, docket, person, project, stored } = await boardWith(requested, { printer_setting: [counter.record] }, card('refused'));
    // The refusal comes 200 ms late, so the order is taken before anyone knows that the card
    // fails.
    project.misbehave('function', 'payconfirm', { delayMs: 200 });
    await board.moves.instantConfirm(docket('a'), 'done');
    await expect.poll(() => counter.printed().join()).toMatch(/Collect money[^]*PAY FAILED - No\.41[^]*becasue/);
    expect(person.alerts.join()).toContain('PAY FAILED - No.41');
    // The refusal counts in the final result: the order is in state 0 but not processed, and stays
    // on table 7 for staff to collect the money.
    expect(await stored()).toMatchObject({ orderinfo: { paid: 'pay-failed' }, detail: { state: 0, processdone: null, tableno: 7 } });
  });

  it('keeps its order on the board when it was refused while the till that finishes it had no connection', async () => {
    const { board, docket, device, stored } = await boardWith(requested, {}, card('refused'));
    await device.db.setConnected(false);
    await board.moves.instantDone(docket('a'));
    // Offline the board still takes the requested payment as good and shows the order as
    // processed.
    await expect.poll(() => docket('a').detail).toMatchObject({ state: 0, processdone: true });
    // The stored order is refused and still new at this point, because the till's change has not
    // arrived.
    await expect.poll(stored).toMatchObject({ orderinfo: { paid: 'pay-failed' }, detail: { state: 1 } });
    await device.db.setConnected(true);
    // Once connected, the finishing is worked out again from the stored order, where the payment
    // has failed, so processdone goes back to null and the table is kept.
    await expect.poll(stored).toMatchObject({ orderinfo: { paid: 'pay-failed' }, detail: { state: 0, processdone: null, tableno: 7 } });
  });
});
