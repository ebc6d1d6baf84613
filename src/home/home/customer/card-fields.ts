import type { Doc } from '#platform';
import { DAY_MS, DeliveryStatus, isSameDay, type Order, type OrderInfo, type OrderLine, showsAsPaid, toDate } from '#records';
import { linesTotal } from '#records/sale';
import type { OrderCard } from './order-feed';

const REVIEWABLE_MS = 14 * DAY_MS;

/** A delivery's way, folded into the four steps of any other order. */
export type DeliveryStep = '1' | '2' | '3' | '0';

export function progressOf(status: DeliveryStatus): DeliveryStep {
  if (status === DeliveryStatus.delivered) return '0';
  if (status === DeliveryStatus.onTheWay || status === DeliveryStatus.arriving) return '3';
  return status === DeliveryStatus.pickedUp ? '2' : '1';
}

export function withLocalFields({ id, data }: Doc<Order>, now: Date): OrderCard {
  const item = (data.detail.item ?? []).map((line, index) => ({ ...line, num: index + 1 }));
  const activeitem = item.filter(line => !line.canceled).length;
  const placed = toDate(data.orderinfo.orderdate) ?? new Date(0);
  // Where there is a review, its own document gives the rating, and the order's copy must not overwrite that.
  const { feedback, ...order } = data;
  return {
    ...order,
    ...(!data.orderinfo.shopreviewkey && { feedback }),
    orderkey: id,
    orderinfo: { ...data.orderinfo, activeitem },
    detail: { ...data.detail, item, activeitem: activeitem || undefined },
    hidemain: !!data.hidemain,
    isToday: isSameDay(placed, now),
    reviewable:
      !data.orderinfo.shopreviewkey &&
      showsAsPaid(data.orderinfo) &&
      hasCost(data.orderinfo, item) &&
      now.getTime() - placed.getTime() < REVIEWABLE_MS,
  };
}

/** As the access rules have it: what the counter asked for counts too, for a dish without a price or with others of its table. */
function hasCost({ ordertotal, platetotal = 0, paid, groupbill = 1 }: OrderInfo, lines: OrderLine[]) {
  return ordertotal > 0 || platetotal > 0 || (paid === 'paid' && (groupbill > 1 || linesTotal(lines) > 0));
}

/** Orders with the same number share the card of the first of them. */
export function shownCards(cards: OrderCard[]): OrderCard[] {
  const isFirst = ({ orderinfo: { orderno } }: OrderCard, index: number) =>
    !orderno || cards.findIndex(other => other.orderinfo.orderno === orderno) === index;
  return cards.filter(isFirst).filter(card => !card.hidemain);
}
