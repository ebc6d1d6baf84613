import { describe, expect, it, vi } from 'vitest';
import { CloudFunctions } from '#platform';
import type { Bill, Order, Shop } from '#records';
import { line, listeningPrinter, order, type Prepared, user } from '#testing';
import { actionsOf, offersRefund } from '../docket/card-rules';
import { cafeWith, openBoard } from '../board.fixture';

const item = [line(), line({ menuname: 'Burger', menuprice: 9 }), line({ menuname: 'Cake <b>', menuprice: 6.5 })];
const atTable = order({ tableno: 5, state: 2, item, itemstate: { item_0: 3 }, orderinfo: { uid: 'casey' } });
const billWith = (paid?: object[]) => ({ shopkey: 'cafe1', orderkeyArr: ['a'], data: [{ item, total: 20, paid }] });
const manager = {
  'user/sam': user({ name: 'Sam', shopkey: 'cafe1', shopowner: 'manager' }),
  'list/cafe1/private/roles': { sam: 'manager' },
};

async function kitchenPrinter() {
  const kitchen = await listeningPrinter({ docket: true });
  return { kitchen, printing: { printer_setting: [kitchen.record], printer_autokitchen: true, canceledOrderDocketPrint: true } };
}

async function boardWith(placed: Order, settings: Shop = {}, documents: Prepared = {}) {
  const project = await cafeWith({ 'order/a': placed, 'user/casey': user(), ...documents }, settings);
  const opened = await openBoard(project);
  const { board, docket, person } = opened;
  return {
    ...opened,
    project,
    stored: async () => (await project.db.get<Order>('order/a'))!,
    notices: () =>
      project.cloud.outbox.pushes.list(project.id).flatMap(({ topic, title, body }) => (topic === 'casey' ? `${title}: ${body}` : [])),
    askForLines(...positions: number[]) {
      board.day.checkLines(docket('a'), (_, at) => positions.includes(at));
      return board.cancelling.checkCancelLock('item', docket('a'));
    },
    async cancelAll(...taps: string[]) {
      const done = board.cancelling.checkCancelLock('all', docket('a'));
      for (const text of taps) await person.tap(text);
      await done;
    },
  };
}

it('cancels one line, and keeps what others did while the question stood', async () => {
  const { kitchen, printing } = await kitchenPrinter();
  const { askForLines, person, project, stored, notices } = await boardWith(atTable, printing);
  const done = askForLines(2);
  await person.tick('Out of Stock');
  expect(person.saw('alert')).toMatchObject([{ header: 'Cancel Item', subHeader: 'Table. 5' }]);
  expect(JSON.stringify(person.saw('alert')[0].message)).toContain('<li>Cake &#60;b&#62; x1</li>');
  await project.db.update('order/a', { 'itemstate.item_1': 3, 'detail.item': [...item, line({ menuname: 'Tea' })] });
  await person.tap('Done');
  await done;

  const { detail, itemstate } = await stored();
  expect(detail.item.map(({ canceled, cancelreason }) => canceled && [canceled, cancelreason])).toEqual([
    ...[undefined, undefined],
    ...[['outstock', 'Out of stock'], undefined],
  ]);
  expect([detail.state, itemstate]).toEqual([2, { item_0: 3, item_1: 3, item_2: -1 }]);
  await expect.poll(notices).toEqual(['Part of order cancelled by restaurant: Cake <b>']);
  await expect.poll(kitchen.printed).toEqual([expect.stringMatching(/\[ UPDATED \][^]*Cake/)]);
  expect(kitchen.printed()[0]).not.toContain('Burger');
});

it('ends the order with its last line: table, bill, cash list, kitchen and customer', async () => {
  const placed = { ...atTable, detail: { ...atTable.detail, item: [{ ...item[0], canceled: 'callyou' }, item[1], item[2]] } };
  const { kitchen, printing } = await kitchenPrinter();
  const refunded = { type: 'Cash', received: 10, refunded: 10, fullRefunded: true, cashinoutRef: 'r' };
  const documents = { 'bill/b': billWith([refunded]), 'list/cafe1/cashinout/r': { cashout: 10 } };
  const { askForLines, person, project, stored, notices } = await boardWith(placed, { ...printing, POSTYPE: null }, documents);
  const done = askForLines(1, 2);
  await person.tap('Done');
  await done;
  expect(await stored()).toMatchObject({
    orderinfo: { calcedtotal: 0, activeitem: 0, ongoingorder: false },
    detail: {
      state: -1,
      processdone: true,
      tableno: null,
      tablenowas: 5,
      canceled: { uid: 'sam', name: 'Sam', stateWas: 2 },
      item: ['callyou', 'cancelorder', 'cancelorder'].map(canceled => ({ canceled })),
    },
  });
  expect(await Promise.all(Object.keys(documents).map(path => project.db.get(path)))).toEqual([undefined, undefined]);
  await expect.poll(notices).toEqual(['Order cancelled by restaurant: Order cancelled, Burger, Cake <b>']);
  await expect.poll(kitchen.printed).toEqual([expect.stringContaining('[ CANCELLED ]')]);
});

it('calls off a delivery that no driver has taken yet', async () => {
  const job = { shop: { shopkey: 'cafe1' }, customer: { uid: 'casey' }, order: { orderkey: 'a' }, status: 9 };
  const { cancelAll, project } = await boardWith(order({ pickup: 'delivery', state: 9 }), {}, { 'delivery/a': job });
  await cancelAll('Yes');
  await expect.poll(() => project.db.get('delivery/a')).toMatchObject({ status: -1, delivery: null });
});

it.each([
  { who: 'a guest without an account', info: {}, told: 'Customer not told\nGina has no account and gets no message. Please call 0412.' },
  { who: 'a guest who has signed in', info: { uid: 'casey' }, told: undefined },
  { who: 'somebody whose order staff have keyed in', info: { customerorder: false }, told: undefined },
])('asks staff to call $who, if no message reaches them', async ({ info, told }) => {
  const { cancelAll, person } = await boardWith(order({ item, orderinfo: { name: 'Gina', contact: '0412', ...info } }));
  await cancelAll('Yes');
  expect(person.alerts.find(text => text.includes('call 0412'))).toBe(told);
});

it('cancels without a connection', async () => {
  const { cancelAll, device, docket, stored } = await boardWith(atTable);
  await device.db.setConnected(false);
  await cancelAll('Yes');
  await expect.poll(() => docket('a')?.detail.state ?? -1).toBe(-1);
  await device.db.setConnected(true);
  await expect.poll(async () => (await stored()).detail.state).toBe(-1);
});

const cash = [{ type: 'Cash', received: 10 }];
/** Order "b" is paid. */
const sharedBill = (part: object) => ({
  'bill/b': { shopkey: 'cafe1', orderkeyArr: ['a', 'b'], data: [part] },
  'order/b': order({ paid: 'paid', item: [line({ menuname: 'Soup' })] }),
});
const taken = { orders: ['a'], entries: cash, takenAt: new Date(), till: 'kim', bill: null };
it.each([
  ['its bill', { 'bill/b': billWith(cash) }],
  ['a bill that is not completed yet, at any till', { 'list/cafe1/tenders/t': taken }],
  ['the bill that it shares with a paid one', sharedBill({ item, total: 20, paid: cash })],
  ['that bill, and all of it', sharedBill({ item, total: 10, paid: cash, paydone: true })],
  ["that bill, as money beyond the other's price", sharedBill({ item: [], total: 4, paid: cash, paydone: true })],
])('keeps an order that is partly paid on %s', async (_, documents) => {
  const { cancelAll, person, stored } = await boardWith(atTable, {}, documents);
  await cancelAll('Yes');
  expect([person.toasts, (await stored()).detail.state]).toEqual([['Please refund all payments first.'], 2]);
});

it('gives cash that went back its way in, once the last order of its bill is cancelled', async () => {
  const refunds = { r: { amount: 10, record: { result: 'APPROVED', cashinoutRef: 'r' }, at: new Date() } };
  const refunded = { ...taken, orders: ['a', 'b'], refunds };
  const halfPaid = { ...billWith([{ ...cash[0], tender: 't', refunded: 10, fullRefunded: true, cashinoutRef: 'r' }]), orderkeyArr: ['b'] };
  const stored = { 'list/cafe1/tenders/t': refunded, 'list/cafe1/cashinout/r': { cashout: 10 } };
  const documents = { ...stored, 'order/b': atTable, 'bill/b': halfPaid };
  const { cancelAll, board, docket, person, project } = await boardWith(atTable, {}, documents);
  const wayIn = async () => (await project.db.get<Bill>('bill/left-cafe1-t'))?.data[0].paid;
  await cancelAll('Yes');
  expect(await wayIn()).toBeUndefined();
  const done = board.cancelling.cancelall(docket('b'));
  await person.tap('Yes');
  await done;
  await expect.poll(wayIn).toMatchObject([{ received: 10, refunded: 10 }]);
  expect(await project.db.get('list/cafe1/cashinout/r')).toEqual({ cashout: 10 });
});

it.each([
  ['paid', null],
  ['app-paid', 'payrequested'],
] as const)('keeps an order that became "%s" while the question stood', async (paid, before) => {
  const { board, docket, person, project, stored } = await boardWith(order({ paid: before }));
  const done = board.cancelling.cancelall(docket('a'));
  await project.db.update('order/a', { 'orderinfo.paid': paid });
  await person.tap('Yes');
  await done;
  expect([person.toasts, (await stored()).detail.state]).toEqual([['This order has been paid. Nothing was changed.'], 1]);
});

it("keeps the bill of a cancelled order that was paid into the shop's own account, and says to refund it there", async () => {
  const paidDirectly = order({ paid: 'app-paid', orderinfo: { uid: 'casey', piid: 'PSP##store##B', toMerchant: true } });
  const { cancelAll, person, project, stored } = await boardWith(
    paidDirectly,
    {},
    { ...manager, 'bill/b': { ...billWith(cash), onlinepay: true } },
  );
  await cancelAll('Yes, cancel ALL and refund.', 'Yes');
  await expect.poll(() => person.alerts.at(-1)).toContain('refund it on its bill');
  expect([(await stored()).detail.state, await project.db.get('bill/b')]).toMatchObject([-1, { onlinepay: true }]);
});

it('cancels an order whose guests have got their money back, and keeps its bill', async () => {
  const placed = order({ state: 2, paid: 'paid', item, orderinfo: { refunded: true, refundamount: 20 } });
  const bill = { 'bill/b': billWith([{ type: 'Cash', received: 20, refunded: 20, fullRefunded: true }]) };
  const { cancelAll, docket, project, stored } = await boardWith(placed, {}, bill);
  expect(actionsOf(docket('a'), {}).cancel).toBe(true);
  await cancelAll('Yes');
  expect([(await stored()).detail.state, await project.db.get('bill/b')]).toEqual([-1, expect.anything()]);
});

it('waits for a custom reason that is not empty', async () => {
  const { board, docket, person, stored } = await boardWith(atTable);
  const done = board.cancelling.cancelall(docket('a'));
  await person.tick('Enter custom comment');
  await person.tap('Yes');
  await person.fill(' ');
  await person.tap('Done');
  expect([person.sees('alert'), (await stored()).detail.state]).toEqual([true, 2]);
  await person.fill('Guest left');
  await person.tap('Done');
  await done;
  expect((await stored()).detail.item[1]).toMatchObject({ canceled: 'inperson', cancelreason: 'Guest left' });
});

it('asks staff for the password of a locked shop, and no manager', async () => {
  const locked = [{ POS_options: { lockCancelOrder: true } }, { 'list/cafe1/private/codes': { password_manage: '1234' } }] as const;
  const { board, docket, person } = await boardWith(atTable, ...locked);
  void board.cancelling.checkCancelLock('all', docket('a'));
  for (const typed of ['1111', '1234']) {
    await person.fill(typed);
    await person.tap('Confirm');
  }
  await person.tap('No');
  expect([person.toasts, person.saw('alert').map(({ header }) => header)]).toEqual([
    ['Wrong password'],
    ['Cancel Order Locked', 'Cancel All'],
  ]);

  const other = await boardWith(atTable, locked[0], { ...locked[1], ...manager });
  await other.cancelAll('Yes');
  expect((await other.stored()).detail.state).toBe(-1);

  const codeless = await boardWith(atTable, locked[0]);
  void codeless.board.cancelling.checkCancelLock('all', codeless.docket('a'));
  await expect
    .poll(() => codeless.person.saw('alert'))
    .toMatchObject([{ message: expect.stringContaining('no password for management yet') }]);
});

it('tells the marketplace the reason just chosen, and staff when that fails', async () => {
  const lines = [{ ...item[0], canceled: 'outstock' }, item[1]];
  const placed = order({ paid: 'paid', item: lines, orderinfo: { uberOrderId: 'u1' }, detail: { tableName: 'Uber' } });
  const { cancelAll, device, person, project } = await boardWith(placed);
  vi.spyOn(device.get(CloudFunctions), 'post').mockRejectedValueOnce(new Error('Away'));
  await cancelAll('Yes', 'Try again');
  expect(person.saw('alert').at(-1)?.header).toBe('Uber was not told');
  expect(project.cloud.outbox.marketplace.list(project.id)).toMatchObject([{ canceled: 'KITCHEN_CLOSED', cancelReason: 'Kitchen Closed' }]);
});

describe('an order that was paid online', () => {
  const paid = order({ state: 0, paid: 'app-paid', item, orderinfo: { uid: 'casey', piid: 'PSP', ordertotal: 20, surcharge: 10 } });
  const charge = { reference: 'a', status: 'authorised', pspReference: 'PSP', purchase: { shopkey: 'cafe1', cents: 2200 } };
  const paidOnline = () => boardWith(paid, {}, { ...manager, 'server/payments/charges/a1': charge });

  it('is refunded in part, and the rest with its cancellation', async () => {
    const { board, device, docket, person, stored, cancelAll } = await paidOnline();
    const asked = vi.spyOn(device.get(CloudFunctions), 'call');
    const done = board.cancelling.cancelall(docket('a'));
    await person.tap('Partly refund ONLY.');
    for (const amount of ['', '-1', '22.01', '5']) {
      await person.fill({ reason: 'Cold', amount });
      await person.tap('Done');
    }
    await done;
    expect(person.toasts).toEqual([
      ...Array(2).fill('Please fill in correct amount.'),
      expect.stringContaining('exceed'),
      '$5 Refunded App-Paid to customer.',
    ]);
    await expect.poll(() => docket('a').orderinfo).toMatchObject({ refundamount: 5, refundcount: 1, refundreason: 'Cold' });
    await cancelAll('Partly refund ONLY.', 'Close');
    expect(person.saw('alert').at(-1)?.message).toBe('Max refundable amount:$17');

    await cancelAll('Yes, cancel ALL and refund.', 'Yes');
    expect(asked).toHaveBeenLastCalledWith('refundpay', expect.objectContaining({ piid: 'PSP', amount: 17 }));
    expect(await stored()).toMatchObject({ orderinfo: { refunded: true, cancelfee: 1.1 }, detail: { state: -1 } });
  });

  it('is not cancelled if its refund would be refused, and staff read why', async () => {
    const withheld = { 'server/payments/charges/a1': charge, 'list/cafe1/private/permissions': { sam: { refundable: false } } };
    const { person, cancelAll, stored } = await boardWith(paid, {}, { ...manager, ...withheld });
    await cancelAll('Yes, cancel ALL and refund.', 'Close');
    expect([person.saw('alert').at(-1)?.message, (await stored()).detail.state]).toEqual(['You may not refund payments of this shop.', 0]);
  });

  it('keeps offering the refund until it has succeeded', async () => {
    const { device, docket, stored, cancelAll } = await paidOnline();
    const answers = vi.spyOn(device.get(CloudFunctions), 'call');
    for (const status of ['possible', 'failed']) answers.mockResolvedValueOnce({ status });
    await cancelAll('Yes, cancel ALL and refund.', 'Yes', 'Close');
    await expect.poll(() => docket('a').detail.state).toBe(-1);
    expect([(await stored()).orderinfo.refunded, offersRefund(docket('a'), device.gv.user)]).toEqual([undefined, true]);
    await cancelAll('Refund');
    await expect.poll(() => offersRefund(docket('a'), device.gv.user)).toBe(false);
  });
});
