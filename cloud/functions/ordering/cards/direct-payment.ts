import { type Bill, billPath, inCents, type OrderInfo, type PayoutEvent, type Shop, type SubBill, uuid, type Written } from '#records';
import { isPaidDirectly, type OrderDraft, USUAL_FEE_RATE } from '#records/sale';
import { serverTime, type Writer } from '../../documents';
import type { Card, Payee } from '../../outside';
import { appPaymentEvent, feeCentsOf, payoutEventPath } from '../../payouts';
import type { Goods } from './ledger';

// A shop that is paid into its own account counts an online payment by its bill, any other shop by its order.
// Reports add both up, so only these payments may have a bill.

interface DirectPayment {
  id: string;
  order: OrderDraft;
  bill: SubBill;
  shop: Shop;
  card: Card;
  pspReference: string;
  now: Date;
}

/** The shop's own account, if the payment goes there. The platform pays drivers, so the money of a delivery comes to it in any case. */
export async function payeeOf(shop: Shop, { order, giftcard }: Goods, cents: number): Promise<Payee | undefined> {
  const isDirect = order ? isPaidDirectly(shop) && order.orderdata.orderinfo.pickup !== 'delivery' : giftcard.toMerchant;
  const rates = order ? ratesOf(order.orderdata) : { appFeeRate: giftcard.appFeeRate };
  return isDirect ? shopsAccount(shop, await feeCentsOf({ cents, ...rates })) : undefined;
}

export const shopsAccount = ({ EFTPOS }: Shop, feeCents: number): Payee => ({
  store: EFTPOS?.detail?.storeName ?? '',
  account: EFTPOS?.detail?.balanceAccID ?? undefined,
  feeCents,
});

export const directPaymentMarks = ({ store, account }: Payee, pspRef: string): Partial<OrderInfo> => ({
  toMerchant: true,
  pspRef,
  piid: [pspRef, store, account].join('##'),
});

export function bookDirectPayment(batch: Writer, payment: DirectPayment) {
  batch.set(billPath(uuid()), billOf(payment));
  batch.set(payoutEventPath(payment.order.detail.shopkey, payment.pspReference), payoutEventOf(payment));
}

function billOf({ id, order, bill, pspReference, now }: DirectPayment): Written<Bill> {
  const { orderinfo, detail } = order;
  const orders = { orderkeyArr: [id], ordernoArr: [orderinfo.orderno], stateArr: [detail.state] };
  const payResponse = { result: 'APPROVED', baseAmount: bill.total, transactionReference: pspReference };
  const sums = { totalamount: orderinfo.ordertotal, calcedtotal: orderinfo.ordertotal };
  return {
    shopkey: detail.shopkey,
    onlinepay: true,
    createdDate: serverTime(),
    ...orders,
    tbldata: [{ ...order, orderinfo: { ...orderinfo, orderdate: now }, orderkey: id, ...orders, ...sums, timenow: now }],
    data: [{ ...bill, paid: [{ type: 'AppPaid', received: bill.total, payResponse }] }],
  };
}

const ratesOf = ({ orderinfo: { appFeeRate, customerFeeRate, addProcessingFee } }: OrderDraft) => ({
  appFeeRate,
  customerFeeRate: addProcessingFee ? (customerFeeRate ?? USUAL_FEE_RATE) : 0,
});

const payoutEventOf = ({ id, order, bill, card, pspReference, now }: DirectPayment): PayoutEvent =>
  appPaymentEvent({ pspReference, reference: id, cents: inCents(bill.total), card, ...ratesOf(order) }, now);
