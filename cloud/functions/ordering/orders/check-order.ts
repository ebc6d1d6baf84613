// A customer's device writes its order itself when the order function cannot be reached. The access rules cannot look into
// its lines, so it carries `orderinfo.unchecked` until it has been through the same acceptance as any other.
import { isDeepStrictEqual } from 'node:util';
import { type Changes, inCents, isPaid, type Order, orderPath, ordersPath, OrderState, toDate } from '#records';
import { linesTotal, type OrderDraft } from '#records/sale';
import type { Caller } from '../../../caller';
import { CloudError, invalid } from '../../../errors';
import { Input } from '../../../input';
import { deleteField } from '../../documents';
import type { Job, Resources, Trigger } from '../../function';
import { oneByOne } from '../../one-by-one';
import { hasCardFor } from '../../pos/payconfirm';
import { tellStaff } from '../../tell-staff';
import { acceptOrder } from './accept-order';
import { LAST_SHORT_NUMBER } from './create-order';
import { refusedOrder } from './refused-order';

const WITHOUT_MARK = {
  'orderinfo.unchecked': deleteField(),
  'orderinfo.timeZone': deleteField(),
  'orderinfo.lastMove': deleteField(),
};

/**
 * The database was busy or away, so another try may judge the order. The hosted one's own errors have a number for a code:
 * 3 for what it cannot store, and for a transaction that has lost its locks.
 */
function mayPass(error: unknown) {
  if (error instanceof CloudError) return ['ABORTED', 'UNAVAILABLE'].includes(error.status);
  const { code, message = '' } = error as { code?: unknown; message?: string };
  return typeof code === 'number' && (code !== 3 || /transaction/i.test(message));
}

export const checkNewOrder: Trigger<Order> = {
  collection: ordersPath,
  inTurn: 'detail.shopkey',
  created: async ({ id, after }, resources) => after.orderinfo?.unchecked && checkOrder(id, after, resources),
};

/** For those whose trigger failed, or was cut off by a restart. */
export const checkWaitingOrders: Job = {
  schedule: { everyMinutes: 1 },
  async run(resources) {
    const waiting = await resources.documents.list({
      collection: ordersPath,
      where: [['orderinfo.unchecked', '==', true]],
      limit: 100,
    });
    // One by one, as the trigger does: hundreds may stand at a large shop of a stranger's.
    await oneByOne(waiting, ({ id, data }) => checkOrder(id, data, resources));
  },
};

/** The order as the shop sells it, or why it does not. */
type Verdict = { order: OrderDraft; refusal?: undefined } | { order?: undefined; refusal: string };

/** Stores the order at the shop's prices, or cancels it. */
async function checkOrder(id: string, written: Order, resources: Resources) {
  try {
    await conclude(id, written, { order: await asTheShopSells(id, written, resources) }, resources);
  } catch (error) {
    if (mayPass(error)) throw error;
    // Nothing has looked at the shape of what was written, and trying again would not mend it.
    const refusal = error instanceof CloudError ? error.message : 'The order cannot be read.';
    await conclude(id, written, { refusal }, resources).catch(failure => {
      if (mayPass(failure)) throw failure;
      // A full order has no room for the reason. Waiting for ever, a hundred of them would keep the job from all others.
      const gone = { 'detail.state': OrderState.cancelled, 'detail.processdone': true, 'detail.tableno': null };
      return resources.documents.update(orderPath(id), { ...WITHOUT_MARK, ...gone });
    });
  }
}

async function conclude(id: string, written: Order, { order, refusal }: Verdict, resources: Resources) {
  await resources.documents.transaction(async transaction => {
    const path = orderPath(id);
    const stored = await transaction.get(path);
    if (!stored?.orderinfo.unchecked) return;
    const { state, shopkey } = stored.detail;
    const isOpen = !isPaid(stored) && (state === OrderState.new || state === OrderState.preparing);
    if (isOpen && order && isDeepStrictEqual(stored.detail.item, written.detail.item))
      return transaction.set(path, withChanges(order, written, stored));
    if (isOpen && !order && isDeepStrictEqual(stored.detail, written.detail)) return transaction.set(path, refusedOrder(stored, refusal));

    // Staff were quicker, and what they have done stands. They are told when the prices are not the shop's.
    const isFine = state === OrderState.cancelled || (order && hasShopsPrices(written, order));
    const warning = isFine ? undefined : priceWarning(stored, refusal ?? 'The menu has others.');
    transaction.update(path, {
      ...WITHOUT_MARK,
      ...withoutClaims(written, stored, order?.detail),
      ...(warning && { 'orderinfo.systemcomment': warning }),
    });
    if (warning) tellStaff(transaction, shopkey, resources.documents.newId(), warning);
  });
}

const priceWarning = ({ orderinfo }: Order, reason: string) =>
  `The prices of #${orderinfo.orderno} are the guest's own: it was taken before they could be checked. ${reason} Please compare them with the menu.`;

/** What only the shop or the system says of an order: under the marketplace's name, for one, it would count as paid there. */
const withoutClaims = (written: Order, { orderinfo, detail }: Order, shops?: OrderDraft['detail']): Changes<Order> => ({
  ...(orderinfo.systemcomment === written.orderinfo.systemcomment && { 'orderinfo.systemcomment': deleteField() }),
  ...(orderinfo.shortno === written.orderinfo.shortno && !isDevicesNumber(orderinfo.shortno) && { 'orderinfo.shortno': null }),
  ...(detail.tableName === written.detail.tableName && {
    'detail.tableName': shops?.tableName ?? null,
    'detail.tableType': shops?.tableType ?? deleteField(),
  }),
});

/** The customer waits to be called by it, but it must not be a number that the shop gives to somebody else. */
const isDevicesNumber = (shortno: unknown): shortno is number =>
  typeof shortno === 'number' && Number.isInteger(shortno) && shortno > LAST_SHORT_NUMBER && shortno < 1000;

const hasShopsPrices = ({ orderinfo, detail }: Order, shops: OrderDraft) =>
  inCents(shops.orderinfo.ordertotal) === inCents(linesTotal(detail.item)) &&
  (shops.orderinfo.surcharge ?? 0) === (orderinfo.surcharge ?? 0);

/** The order as the function would have placed it at the time. Fails if it would not have. */
async function asTheShopSells(id: string, written: Order, resources: Resources): Promise<OrderDraft> {
  const { paid, shortno, timeZone, lastMove } = written.orderinfo;
  const uid = new Input({ ...written.orderinfo }).optionalText('uid');
  const orderdate = toDate(written.orderinfo.orderdate);
  if (!orderdate) throw invalid('The order has no date.');
  const caller: Caller = uid ? { kind: 'user', uid, claims: {} } : { kind: 'guest' };
  const placing = { ...resources, caller, now: orderdate };
  const request = new Input({ id, orderdata: written, timeZone, lastMove });
  const accept = (byCard: boolean) => acceptOrder(request, placing, { byCard, atAnyPrice: true });
  // The card that such an order names is charged when the shop confirms it. No cart announces one from a table: such an order may go
  // straight to the kitchen, and would look paid.
  let byCard = paid === 'payrequested' && written.detail.tableno == null;
  let { orderdata } = await accept(byCard);
  if (byCard && !orderdata.detail.appPayable) throw invalid('The shop takes no cards in the app.');
  // It would look paid too, by a card that may be charged a cent.
  if (byCard && !(await hasCardFor(id, orderdata, resources))) ({ orderdata } = await accept((byCard = false)));
  const kept = { orderdate, ...(isDevicesNumber(shortno) && { shortno }), ...(byCard && { paid }) };
  return { ...orderdata, orderinfo: { ...orderdata.orderinfo, ...kept } };
}

/** The checked order with every field that was changed between `written` and `stored`. */
function withChanges(checked: OrderDraft, written: Order, stored: Order): Order {
  const changes = (before: object = {}, after: object = {}) =>
    Object.fromEntries(
      Object.entries(after).filter(([name, value]) => !isDeepStrictEqual(value, (before as Record<string, unknown>)[name])),
    );
  const part = <Name extends 'orderinfo' | 'detail' | 'itemstate'>(name: Name) =>
    ({ ...checked[name], ...changes(written[name], stored[name]) }) as Order[Name];
  return { ...changes(written, stored), orderinfo: part('orderinfo'), detail: part('detail'), itemstate: part('itemstate') };
}
