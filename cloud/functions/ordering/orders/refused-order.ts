import { type Order, type OrderLine, OrderState, type Written } from '#records';
import { isObject } from '../../../input';
import { serverTime } from '../../documents';
import { MOST_LINES } from './sent-lines';

const textOf = (value: unknown, most = 200) => (typeof value === 'string' ? value.slice(0, most) : null);
const numberOf = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : null);

/**
 * What stays of a guest's own order that the shop does not take: enough to tell who wanted what. It stands on the board all
 * day, and the guest could write anything, so only fields that are what they should be are kept.
 */
export function refusedOrder({ orderinfo, detail }: Order, reason: string): Written<Order> {
  return {
    orderinfo: {
      // The database takes no year beyond 9999, and a number can say any.
      orderdate: (orderinfo.orderdate as unknown) instanceof Date ? orderinfo.orderdate : serverTime(),
      uid: textOf(orderinfo.uid),
      paid: null,
      orderno: textOf(orderinfo.orderno) ?? '',
      shortno: numberOf(orderinfo.shortno),
      pickup: orderinfo.pickup === 'dinein' ? 'dinein' : 'pickup',
      customerorder: orderinfo.customerorder ? true : null,
      name: textOf(orderinfo.name),
      contact: textOf(orderinfo.contact),
      comment: textOf(orderinfo.comment, 2000),
      ordertotal: numberOf(orderinfo.ordertotal) ?? 0,
      systemcomment: `Cancelled automatically. ${reason}`,
    },
    detail: {
      shopkey: detail.shopkey,
      shopname: textOf(detail.shopname) ?? '',
      // As when staff cancel one: a refused order must not keep its table taken.
      tableno: null,
      tablenowas: numberOf(detail.tableno),
      processdone: true,
      item: (Array.isArray(detail.item) ? detail.item : []).filter(isObject).slice(0, MOST_LINES).map(refusedLine),
      state: OrderState.cancelled,
      canceled: { uid: null, name: 'Order Check', time: serverTime() },
    },
    itemstate: {},
    // Its dishes were never the kitchen's, and a stranger could fill the displays with them.
    nextstate: true,
  };
}

const refusedLine = ({ menuname, menuprice, quantity, total }: OrderLine): OrderLine => ({
  menuname: textOf(menuname) ?? '',
  menuprice: numberOf(menuprice) ?? 0,
  quantity: numberOf(quantity) ?? 0,
  total: numberOf(total) ?? 0,
  canceled: 'cancelorder',
});
