import type { Bill } from '../bill';
import type { CartEntry, OrderLine } from '../cart';
import { foodScreensOf, isDoneWhenCleared } from '../confirm/food-screens';
import { kitchenStart } from '../confirm/order-fields';
import { deepCopy } from '../copy';
import { storedLine } from '../lines';
import { roundToCent } from '../money';
import { type Order, type OrderDetail, type OrderInfo, OrderState } from '../order';
import type { OrderType } from '../order-type';
import type { Shop } from '../shop';
import { tableNumber } from '../table';
import { allWaiting, type OrderDraft, orderNumber } from './new-order';
import { linesTotal, platesTotal } from './totals';

/** An order that is keyed in on one of the shop's own devices. */
export interface StaffSale {
  /** Order entry, the pay page (which takes the money first) or a table's self-order tablet. */
  from: 'entry' | 'payPage' | 'tablet';
  entry: CartEntry;
  shop: Shop;
  pickup: OrderType;
  /** The member of staff; at a tablet, the name that the guest gave. */
  by?: Pick<OrderInfo, 'name' | 'contact' | 'uid'> | null;
  table?: string | number | null;
  tableName?: string | null;
  dineinno?: OrderDetail['dineinno'];
  /** What the screen knows besides: note, guests, short number, payment mark. An `orderno` that was already shown is kept. */
  info?: Partial<OrderDraft['orderinfo']>;
  /** On the pay page: a paid order is done at once, unless a screen sees to its food. */
  clearWhenPaid?: boolean;
  /** A new order that staff send to the kitchen at once, so that nobody needs to confirm it. */
  isConfirmed?: boolean;
}

/** The bill of an order that is paid before it is placed. Whoever writes it adds the date. */
export interface BillDraft extends Pick<Bill, 'data' | 'tbldata'> {
  id: string;
}

/** Where an order that staff key in begins, and those of its lines that need no kitchen. */
export function staffOrderStart(shop: StaffSale['shop'], item: OrderLine[]): { state: OrderState; served: Order['itemstate'] } {
  if (shop.KDS) return kitchenStart(item, shop.skipStatusCategory);
  return { state: shop.POS_options?.skipprocess ? OrderState.done : OrderState.new, served: {} };
}

/** The order of a staff sale. It shares nothing with the cart's entry. */
export function buildStaffOrder(sale: StaffSale, now: Date): OrderDraft {
  const { from, entry, shop, tableName, dineinno } = sale;
  const tableno = tableNumber(sale.table);
  const { state: first, served } = staffOrderStart(shop, entry.item);
  const start = sale.isConfirmed ? OrderState.preparing : first;
  const orderinfo = staffOrderInfo(sale, now);
  // An order that still has to be paid stays where staff can find it.
  const isPaid = from === 'payPage' && !!sale.info?.paid;
  const isCleared = isPaid && !!sale.clearWhenPaid;
  const placed = { orderinfo, detail: { ...entry, state: start, tableno }, itemstate: served };
  const state = isCleared && isDoneWhenCleared(placed, foodScreensOf(shop, now)) ? OrderState.done : start;
  const isFinished = isPaid && state === OrderState.done;
  const leavesTable = isFinished || isCleared;
  return {
    orderinfo,
    detail: {
      ...deepCopy({ ...entry, item: entry.item.map(storedLine) }),
      state,
      tableno: leavesTable ? null : tableno,
      ...(leavesTable && tableno !== null && { tablenowas: tableno }),
      tableName: tableName || null,
      ...(!!dineinno && { dineinno }),
      cooktime: null,
      processdone: isFinished || null,
    },
    itemstate: { ...(from === 'payPage' && shop.KDS && allWaiting(entry.item)), ...served },
  };
}

function staffOrderInfo({ from, entry, shop, pickup, by, info }: StaffSale, now: Date): OrderDraft['orderinfo'] {
  const isGuests = from === 'tablet';
  const platetotal = roundToCent(platesTotal(entry.item));
  const { autoshortno, ...given } = info ?? {};
  return {
    name: by?.name || (by?.uid ? null : 'Table Order'),
    contact: by?.contact ?? '',
    uid: by?.uid ?? null,
    customerorder: isGuests ? shop.POS_options?.displayProcess === 4 || null : false,
    ...(isGuests && { systemcomment: '' }),
    orderno: orderNumber(now),
    shortno: null,
    ...(autoshortno && { autoshortno }),
    clienttime: now.getTime(),
    pickup,
    comment: null,
    pax: null,
    paid: null,
    surcharge: entry.surcharge ?? 0,
    ...(platetotal > 0 && { platetotal }),
    ...Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined)),
    ordertotal: linesTotal(entry.item),
  };
}

/** The bill that pays one new order. */
export function billOfNewOrder(
  { data, tbldata }: Omit<BillDraft, 'id'>,
  orderkey: string,
  { orderinfo, detail }: OrderDraft,
): Omit<Bill, 'createdDate'> {
  return { shopkey: detail.shopkey, data, tbldata, orderkeyArr: [orderkey], ordernoArr: [orderinfo.orderno], stateArr: [detail.state] };
}
