// What a payment, a clearing and a void make of the orders of a bill.
import { type Bill, type BillDocket, billsPath } from '../bill';
import type { Changes, ServerTime } from '../changes';
import { type FoodScreens, isDoneWhenCleared, servedWhenCleared } from '../confirm/food-screens';
import { isPaid, isVoided, type Order, type OrderInfo, OrderState, voidedShopkey } from '../order';
import type { Query } from '../query';
import type { Stamp } from '../stamp';
import { tableNumber } from '../table';
import { counterPricesOf, isSameOrder, withCounterPrices } from './ordered-lines';

/** The bills that name one of the orders. The database takes thirty at a time. */
export const billsOfOrders = (shopkey: string, orderkeys: string[]): Query<Bill> => ({
  collection: billsPath,
  where: [
    ['shopkey', '==', shopkey],
    ['orderkeyArr', 'array-contains-any', orderkeys.slice(0, 30)],
  ],
});

/** The orders whose lines are on it, less those that it only holds money for. An old bill's docket names none. */
export const ordersOn = ({ tbldata, orderkeyArr }: Partial<Bill>) => tbldata?.[0]?.orderkeyArr ?? orderkeyArr ?? [];

type OrderLists = Pick<Bill, 'orderkeyArr' | 'ordernoArr' | 'stateArr'>;

export const listsOf = ({ orderkeyArr, ordernoArr, stateArr, orderinfo: { orderno } }: BillDocket): OrderLists => ({
  orderkeyArr: orderkeyArr ?? [],
  ordernoArr: ordernoArr?.length ? ordernoArr : orderno ? [orderno] : [],
  stateArr: stateArr ?? [],
});

/** It was cancelled or voided, so nobody will pay for it any more. */
export const isGone = ({ detail }: Order) => detail?.state === OrderState.cancelled || isVoided(detail?.shopkey);

export const isOver = (order: Order) => isGone(order) || (!!order.orderinfo && isPaid(order));

export const isUnpaid = (order: Order | undefined): order is Order => !!order && !isOver(order);

export type BillContent = Pick<Bill, 'data' | 'tbldata'>;

/** A bill on its way to the database. */
export interface Payment extends BillContent {
  billKey: string;
  /** The tenders that it puts on the bill. */
  tenders?: string[];
  /** Every order leaves its table, and is done unless one of these still sees to it. */
  clears?: FoodScreens | false;
  /** Of a payment that waits for a connection. It belongs to the day on which it was taken, not to that of its arrival. */
  paidAt?: Stamp;
}

const refusalTexts = {
  paid: 'This order has already been paid on another device.',
  changed: 'This order was changed on another device.',
};

/** The orders are no longer what the bill was made of. `orders` are those that can still be paid, oldest first. */
export class BillOutdated extends Error {
  constructor(
    readonly reason: keyof typeof refusalTexts,
    readonly orders: { id: string; data: Order }[],
  ) {
    super(refusalTexts[reason]);
  }
}

/** Throws `BillOutdated`. `orders` are the stored ones, in the order of the docket's keys. */
export function checkPayable({ billKey, tbldata: [docket] }: Payment, orders: (Order | undefined)[]) {
  const { orderkeyArr, stateArr } = listsOf(docket);
  const isOwn = (order?: Order) => !!order && isPaid(order) && order.orderinfo.billKey === billKey;
  const isOthers = (order?: Order) => !!order && isPaid(order) && !isOwn(order);
  const isGone = ({ detail }: Order, at: number) =>
    isVoided(detail.shopkey) || (detail.state === OrderState.cancelled && stateArr[at] !== OrderState.cancelled);

  const payable = orders.flatMap((data, at) => (data && !isOthers(data) && !isGone(data, at) ? [{ id: orderkeyArr[at], data }] : []));
  if (orders.some(isOthers)) throw new BillOutdated('paid', payable);
  // Lines can be cancelled after they are paid; the bill keeps them.
  if (orders.some(isOwn) && payable.every(({ data }) => isOwn(data))) return;
  const lines = payable.flatMap(({ data }) => data.detail.item ?? []);
  if (payable.length < orders.length || !isSameOrder(lines, docket.detail.item)) throw new BillOutdated('changed', payable);
}

/** Whether the payment ends an order that nobody has confirmed: its docket is yet to be printed, as the confirmation would have done. */
export const endsUnconfirmed = ({ clears }: Pick<Payment, 'clears'>, order: Order) =>
  !!clears && order.detail.state === OrderState.new && isDoneWhenCleared(order, clears);

/**
 * Marks one order of the bill as paid. One that is still being cooked or served keeps its place, unless the payment clears.
 */
export function paymentFields(
  { billKey, clears, tbldata: [docket] }: Payment,
  order: Order,
  paydate: Stamp | Date | ServerTime,
): Changes<Order> {
  const { detail } = order;
  const { orderkeyArr, ordernoArr, stateArr } = listsOf(docket);
  const wasCleared = !!docket.orderinfo.cleared && stateArr[0] <= OrderState.done;
  // The order may have moved since the bill was opened.
  const table = detail.tableno ?? docket.detail.tableno;
  const item = withCounterPrices(detail.item ?? [], counterPricesOf(docket.detail.item));
  const isFinished = !!clears && isDoneWhenCleared(order, clears);
  const isOver = isFinished || detail.state <= OrderState.done;
  return {
    'orderinfo.paid': 'paid',
    'orderinfo.paydate': paydate,
    'orderinfo.billKey': billKey,
    'orderinfo.groupbill': orderkeyArr.length,
    'orderinfo.orderkeyArr': orderkeyArr,
    'orderinfo.ordernoArr': ordernoArr,
    'orderinfo.stateArr': stateArr,
    'detail.tablenowas': wasCleared ? null : (table ?? docket.detail.tablewas ?? detail.tablenowas ?? null),
    ...(detail.item && item !== detail.item && { 'detail.item': item }),
    ...(isFinished && { 'detail.state': OrderState.done }),
    ...(clears && !isFinished && servedWhenCleared(order, clears)),
    ...((isFinished || detail.state === OrderState.done) && { 'detail.processdone': true }),
    ...(isOver && { 'detail.dineinno': null }),
    ...((clears || isOver) && { 'detail.tableno': null }),
    ...(!clears && isOver && table && { 'detail.tablenowas': table }),
    ...refundFields(docket.orderinfo, {}),
  };
}

const REFUND_FIELDS = ['refundcount', 'refundamount', 'refunded', 'refundreason'] as const;

/** The refund figures of a bill's docket, as far as they differ from those `before`. Every order of the bill carries them. */
export function refundFields(now: Partial<OrderInfo>, before: Partial<OrderInfo>): Changes<Order> {
  const changed = REFUND_FIELDS.filter(field => now[field] !== undefined && now[field] !== before[field]);
  return Object.fromEntries(changed.map(field => [`orderinfo.${field}`, now[field]])) as Changes<Order>;
}

/** Takes an order off its table, or its dine-in number, without a payment. */
export const releaseFields = ({ tableno, dineinno }: Partial<Order['detail']>): Changes<Order> => ({
  'detail.tableno': null,
  'detail.tablenowas': tableNumber(tableno ?? dineinno),
});

/** Takes an order out of the shop's boards and reports. */
export const voidFields = (shopkey: string): Changes<Order> => ({ 'detail.shopkey': voidedShopkey(shopkey) });
