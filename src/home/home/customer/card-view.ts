/*
 * Turns an order card into the plain values that a docket draws. `cardView` first settles whether
 * the order still counts as a delivery and whether it is called off, and label, ring, total,
 * review and removal all follow from that. `lineView` does the same for one dish, and `docketView`
 * joins the two behind a guard against unreadable data. Nothing here changes the card.
 */
import {
  backOnCard,
  DeliveryStatus,
  extraPrice,
  hasMoneyBack,
  isVoided,
  type OrderLine,
  OrderState,
  orderTypeNames,
  placeLabel,
  readable,
  roundToCent,
  servedAs,
  shopCancelText,
  shownOptions,
  showsAsPaid,
  toDate,
} from '#records';
import { linesTotal, platesTotal } from '#records/sale';
import { latestRow, timelineOf, toneOf } from '../../orderstate/timeline';
import type { OrderCard } from './order-feed';

/**
 * The steps count 1, 2, 3 and then 0, so the finished step has to be mapped to the full ring. A
 * step that is not listed gives no quarters.
 */
const quartersByStep: Record<string, number> = { 1: 1, 2: 2, 3: 3, 0: 4 };

/**
 * Option prices are per dish, so they are multiplied by the quantity: -1.5 on a line of two shows
 * as -3.
 */
export function lineView(line: OrderLine) {
  const options = shownOptions(line).map(option => {
    const price = roundToCent(extraPrice(option) * line.quantity);
    return { title: option.title, names: option.nameArr?.join(', ') ?? option.name, price };
  });
  return {
    num: line.num,
    text: `${line.menuname} x${line.quantity}`,
    amount: (line.menuprice + (line.selectedPlate?.price ?? 0)) * line.quantity,
    canceled: !!line.canceled,
    reason: shopCancelText(line),
    options: line.canceled ? [] : options,
    memo: line.canceled ? undefined : line.comment,
  };
}

/** What a card shows, worked out from its order and its delivery. */
export function cardView(card: OrderCard) {
  const { orderinfo, detail, deliveryinfo: job } = card;
  // A voided order can be stored as done too, so the state alone does not prove that the food has
  // left the shop; the shopkey decides.
  const hasLeftShop = detail.state === OrderState.done && !isVoided(detail.shopkey);
  // Without a driver, its guest has fetched it himself, or still may.
  const isDelivery = orderinfo.pickup === 'delivery' && !(hasLeftShop && job?.status === DeliveryStatus.cancelled);
  // One that the shop has voided keeps its lines.
  const isCalledOff = detail.state === OrderState.cancelled || (isDelivery && job?.status === DeliveryStatus.cancelled);
  const active = !!detail.activeitem && !isCalledOff;
  // Without active lines an order counts as cancelled only once a `calcedtotal` of zero or less is
  // stored. A missing total leaves it inactive but not cancelled.
  const cancelled = isCalledOff || (!active && orderinfo.calcedtotal != null && orderinfo.calcedtotal <= 0);
  // A job's state is a string and an order's a number, hence the conversion. A delivery without a
  // job starts at the first step, whatever the order's own state says.
  const step = Number((isDelivery ? job?.state : detail.state) ?? OrderState.new);
  const finished = step === OrderState.done;
  const subtotal = linesTotal(detail.item) + platesTotal(detail.item);
  /** With the fees of a card. */
  const charge = orderinfo.paid === 'app-paid' && orderinfo.charged?.amount;
  const driver = job?.delivery;
  const underWay = !!job && !finished;
  const reached = latestRow(timelineOf(servedAs(card), detail.state, job?.status));

  // The total is the charged amount if there is one, for example 4.87 instead of 4.5 from the
  // lines. Otherwise it is the lines plus the delivery fee, so 4.5 and 5 make 9.5.
  return {
    label: placeLabel(card, { unnamed: ['dinein'] }),
    date: toDate(orderinfo.orderdate),
    typeWord: orderTypeNames[orderinfo.pickup],
    paid: showsAsPaid(orderinfo) && !hasMoneyBack(orderinfo),
    cancelled,
    /** The timeline's row that the order has come to. */
    reached,
    tone: active && reached ? toneOf(reached) : OrderState.cancelled,
    ring: active ? { quarters: quartersByStep[step] ?? 0, blinks: card.isToday && !finished } : undefined,
    refunded: backOnCard(orderinfo),
    total: !cancelled && subtotal ? charge || subtotal + (orderinfo.deliveryfee ?? 0) : undefined,
    delivery:
      isDelivery && active
        ? {
            subtotal,
            fee: orderinfo.deliveryfee,
            driver,
            address: underWay ? job.customer?.address : undefined,
            arrival: underWay && driver ? job.estimatetime?.toDate() : undefined,
          }
        : undefined,
    removable: isDelivery ? job?.status === (driver ? DeliveryStatus.delivered : DeliveryStatus.cancelled) : !active || detail.state <= 0,
    review:
      finished && (orderinfo.shopreviewkey || card.reviewable)
        ? { rated: !!(orderinfo.shopreviewkey || orderinfo.driverreviewkey), stars: starsOf(card) }
        : undefined,
  };
}

/** Nothing where a shop or a driver has stored nonsense: it must not take the customer's other orders off the page. */
export const docketView = (card: OrderCard) =>
  readable([{ id: card.orderkey }], () => ({ ...cardView(card), lines: card.detail.item.map(lineView) })).at(0);

/**
 * A removed review still counts as rated, but has no stars to show.
 */
const starsOf = ({ feedback }: OrderCard) => (feedback === 'removed' ? undefined : feedback?.shopRating);
