import { type Bill, billPath, inCents, type OrderInfo, type PayoutEvent, type Shop, type SubBill, uuid, type Written } from '#records';
import { type OrderDraft, USUAL_FEE_RATE } from '#records/sale';
import { serverTime, type Writer } from '../../documents';
import type { Card } from '../../outside';
import { appPaymentEvent, payoutEventPath } from '../../payouts';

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

export function directPaymentMarks({ EFTPOS }: Shop, pspRef: string): Partial<OrderInfo> {
  return { toMerchant: true, pspRef, piid: [pspRef, EFTPOS?.detail?.storeName, EFTPOS?.detail?.balanceAccID].join('##') };
}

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

function payoutEventOf({ id, order: { orderinfo }, bill, card, pspReference, now }: DirectPayment): PayoutEvent {
  const customerFeeRate = orderinfo.addProcessingFee ? (orderinfo.customerFeeRate ?? USUAL_FEE_RATE) : 0;
  return appPaymentEvent(
    { pspReference, reference: id, cents: inCents(bill.total), card, appFeeRate: orderinfo.appFeeRate, customerFeeRate },
    now,
  );
}
