// What the platform owes shops and drivers for money that the card gateway has taken. Amounts are dollars.
import type { Doc } from '#platform';
import {
  type Booking,
  type DeliveryJob,
  DeliveryStatus,
  earningOf,
  type GcLogEntry,
  type Order,
  type OrderInfo,
  OrderState,
  type PaidMark,
  roundToCent,
  type Shop,
  sumOf,
  toDate,
} from '#records';

/** The platform's shares. */
export const RATE = { delivery: 0.2, card: 0.023, deposit: 0.015 };
const FEE_PER_CARD = 0.3;
/** For a cancellation, and for each refund. */
export const REFUND_FEE = 1.75;
/** Percent. */
export const USUAL_APP_RATE = 5;
/** Older orders have true. */
export const PAID_ONLINE = ['app-paid', true as never] as PaidMark[];

export type OrderRecord = ReturnType<typeof orderRecord>;

export interface ShopEntry extends ReturnType<typeof shopEntry> {
  /** On its way, for the invoice's address. */
  shopdata?: Promise<Shop | undefined>;
}

export type DriverEntry = ReturnType<typeof getDriverlist>[number];

export const cardFees = (amount: number, payments = 1) => RATE.card * amount + FEE_PER_CARD * payments;

export const chargedTip = (tip: { amount: number; paid?: boolean | null } | undefined) => (tip?.paid && tip.amount > 0 ? tip.amount : 0);

export function feeOn(amount: number, { pickup, addProcessingFee, customerFeeRate, appFeeRate, storeSideFee }: OrderInfo): number {
  const rate = appFeeRate || USUAL_APP_RATE;
  if (pickup === 'delivery') return RATE.delivery * amount;
  if (addProcessingFee) return customerFeeRate ? (amount * (rate - customerFeeRate)) / 100 : 0;
  return storeSideFee ? (amount * rate) / 100 : cardFees(amount);
}

/**
 * The shop's staff can write most of an order until it is paid, and its state after that, so what the functions have booked comes first.
 * A cancelled order therefore counts as sold until its card has got the money back.
 */
export function orderRecord({ id, data: { orderinfo, detail } }: Doc<Order>) {
  const { charged } = orderinfo;
  const isCancelled = detail.state === OrderState.cancelled && (!charged || !!orderinfo.refunded);
  const isTipOnly = !orderinfo.paid || orderinfo.paid === 'paid';
  const subtotal = sumOf([orderinfo.ordertotal, orderinfo.platetotal], Number);
  // Free dishes are ordered by card without a payment.
  const isTaken = !!orderinfo.paid && PAID_ONLINE.includes(orderinfo.paid) && !!(subtotal || orderinfo.piid);
  const priced = (subtotal * (100 + (Number(detail.surcharge) || 0))) / 100;
  const ordertotal = Math.min(priced, charged?.amount ?? priced);
  const fee = isCancelled ? REFUND_FEE : feeOn(ordertotal, orderinfo);
  const givenBack = charged?.refunded ?? (orderinfo.refunded ? ordertotal : 0);
  return {
    orderkey: id,
    orderinfo,
    detail,
    date: toDate(orderinfo.orderdate),
    isCancelled,
    /** The gateway has taken its tip and nothing else. */
    isTipOnly,
    /** The gateway has charged a card for the order, and not only for its tip. */
    isTaken,
    /** A refund that counts on its own: what is less by it is negative. */
    isRefund: false,
    /** Within the fee: what the driver has earned with a delivery that the shop has given back. */
    driverfee: 0,
    /** Lines and plates; `ordertotal` has the surcharge too. */
    subtotal,
    ordertotal,
    /** What the gateway has not taken bears no fee and no refund. */
    transactionfee: isTaken ? roundToCent(fee + REFUND_FEE * Math.max(Number(orderinfo.refundcount) || 0, 0)) : 0,
    refundfee: isTaken && !isCancelled ? Math.max(Number(orderinfo.refundamount) || 0, givenBack) : 0,
    /** 0 until the tip has been charged. */
    tipamount: chargedTip(orderinfo.shoptip),
  };
}

/** A gift card that was sold online has no order, but is paid out as one. */
export function giftcardOrder({ id, data: { createdDate, data } }: Doc<GcLogEntry>): Doc<Order> {
  const { shopkey, shopname, amount, orderno = '' } = data;
  const item = [{ menukey: '', menuname: 'Gift Card', category: 'Giftcard', menuprice: amount, quantity: 1, total: amount }];
  return {
    id,
    data: {
      orderinfo: { orderno, orderdate: createdDate, ordertotal: amount, pickup: 'pickup', paid: 'app-paid' },
      detail: { shopkey, shopname, state: OrderState.done, tableName: 'Online', item },
    },
  };
}

/** Each order once, without those whose money went straight to the shop and those that still wait for a driver. */
export const orderRecords = (orders: Doc<Order>[]) =>
  [...new Map(orders.map(order => [order.id, order])).values()]
    .filter(({ data: { orderinfo, detail } }) => !orderinfo.toMerchant && typeof detail?.state === 'number')
    .filter(({ data }) => data.detail.state !== OrderState.awaitingDriver)
    .map(orderRecord);

function totalsOf(records: OrderRecord[]) {
  const paidOnline = records.filter(({ isCancelled, orderinfo }) => !isCancelled && orderinfo.paid === 'app-paid');
  return {
    total: sumOf(paidOnline, record => record.ordertotal),
    refund: sumOf(records, record => record.refundfee),
    fee: sumOf(records, record => record.transactionfee),
  };
}

export function shopEntry(shopkey: string, shopname = '', records: OrderRecord[] = [], depositList: Booking[] = []) {
  const { total, refund, fee } = totalsOf(records);
  const paid = (...types: string[]) => records.filter(({ isTipOnly, orderinfo }) => !isTipOnly && types.includes(orderinfo.pickup));
  const [deliveryRecords, takeawayRecords] = [paid('delivery'), paid('pickup', 'dinein').reverse()];
  const [delivery, takeaway] = [totalsOf(deliveryRecords), totalsOf(takeawayRecords)];
  const tipped = records.filter(record => record.tipamount);
  const depositamount = sumOf(depositList, booking => booking.depositamount ?? 0);
  return {
    shopkey,
    shopname,
    depositList,
    depositamount,
    /** It stands for a shop's payments at the payment platform, and has no figures of its own. */
    isBare: !records.length && !depositList.length,
    count: records.filter(record => !record.isRefund).length,
    /** Paid online, deposits included. */
    total: total + depositamount,
    totalRefund: refund,
    totalTransactionFee: fee + RATE.deposit * depositamount,
    deliveryRecords,
    deliverytotal: delivery.total,
    deliveryTotalRefund: delivery.refund,
    deliveryTotalTransactionFee: delivery.fee,
    /** Dine-in too; newest first. */
    takeawayRecords,
    takeawaytotal: takeaway.total,
    takeawayTotalRefund: takeaway.refund,
    takeawayTotalTransactionFee: takeaway.fee,
    /** Orders of which only the tip is paid. */
    tipRecords: tipped.filter(record => record.isTipOnly),
    tiptotal: sumOf(tipped, record => record.tipamount),
    tipcount: tipped.length,
  };
}

function grouped<Item>(items: Item[], keyOf: (item: Item) => string | undefined) {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    if (key) (groups.get(key) ?? groups.set(key, []).get(key))?.push(item);
  }
  return groups;
}

/** The shop that has sold most comes first, and last those that have only deposits. */
export function getShoplist(records: OrderRecord[], bookings: Booking[]): ShopEntry[] {
  const deposits = grouped(bookings, booking => (booking.depositamount ? booking.shopkey : undefined));
  const orders = grouped(records, record => record.detail.shopkey);
  const selling = [...orders].map(([shopkey, own]) => shopEntry(shopkey, own[0].detail.shopname ?? '', own, deposits.get(shopkey)));
  const others = [...deposits].filter(([shopkey]) => !orders.has(shopkey));
  return [
    ...selling.sort((one, other) => other.total - other.depositamount - (one.total - one.depositamount)),
    ...others.map(([shopkey, own]) => shopEntry(shopkey, own[0].shopname, [], own)),
  ];
}

export const payableTo = ({ total, totalRefund, totalTransactionFee }: ShopEntry) => total - totalRefund - totalTransactionFee;

/** Whoever has accepted a job has earned nothing yet. */
export const payableFor = (job: DeliveryJob) => (job.status === DeliveryStatus.delivered ? earningOf(job) : 0);

export const getDriverlist = (jobs: DeliveryJob[]) =>
  [...grouped(jobs, job => (job.paid && PAID_ONLINE.includes(job.paid) ? job.delivery?.uid : undefined))].map(([driveruid, results]) => ({
    driveruid,
    drivername: results[0].delivery?.name ?? '',
    total: sumOf(results, payableFor),
    results,
  }));

function calculateItemTotals(records: OrderRecord[]) {
  const taken = records.filter(({ isCancelled, isTaken }) => isTaken && !isCancelled);
  const sold = (isDelivery: boolean) =>
    sumOf(taken, record => ((record.orderinfo.pickup === 'delivery') === isDelivery ? record.subtotal : 0));
  return { delivered: sold(true), others: sold(false) };
}

/** The platform's own results, by its usual shares. */
export function calculateOrderEarning(records: OrderRecord[], shoplist: ShopEntry[], driverlist: DriverEntry[]) {
  const { delivered, others } = calculateItemTotals(records);
  const servoraEarning = delivered + others + sumOf(shoplist, entry => entry.depositamount);
  const payoutToShop = (1 - RATE.delivery) * delivered + (1 - RATE.card) * others;
  const payoutToDriver = sumOf(driverlist, entry => entry.total);
  const servoraFee = RATE.card * delivered;
  const servoraResults = servoraEarning - payoutToShop - payoutToDriver - servoraFee;
  return { servoraEarning, payoutToShop, payoutToDriver, servoraFee, servoraResults };
}
