import { backOnCard, type BillAdjust, categoriesOf, inCents, isOfCategory, roundToCent, type Shop, type SubBill, sumOf } from '#records';
import { chargedBill, plateLine } from '#records/charged-bill';
import { activeLines } from '#records/lines';
import { linesTotal, platesTotal, USUAL_FEE_RATE } from '#records/sale';
import type { Docket } from '../day';

/** What the receipt of a single order shows. It is never stored. The shop tells what its categories are called now. */
export function receiptBill(docket: Docket, shop: Shop = {}): SubBill {
  const { orderinfo, detail, calcedtotal: subtotal } = docket;
  if (orderinfo.paid === 'app-paid') return cardReceipt(docket);

  const dishes = activeLines(detail.item);
  const item = orderinfo.pickup === 'pickup' ? [...dishes, ...dishes.flatMap(plateLine)] : dishes;
  const { surcharge: rate } = orderinfo;
  if (!rate) return { item, subtotal, total: subtotal, adjusttotal: [] };

  const exempt = (detail.shopcatelist ?? []).flatMap(({ name, nosurcharge }) => (nosurcharge ? [name] : []));
  const base = sumOf(item, line => (isOfCategory(line, exempt, categoriesOf(shop)) ? 0 : line.total));
  const amount = Math.round((inCents(base || subtotal) * rate) / 100) / 100;
  const surcharge: BillAdjust = { title: 'addlcharge', name: 'Surcharge', rate, type: '%', amount, inherit: '', auto: true };
  return { item, subtotal, total: subtotal + amount, adjusttotal: [surcharge] };
}

/** The card has paid for the dishes that were cancelled since, too: what went back for them is a refund. */
function cardReceipt({ orderinfo, detail }: Docket): SubBill {
  const item = detail.item.map(line => ({ ...line, canceled: undefined }));
  const received = orderinfo.charged?.amount ?? chargeOf(orderinfo, linesTotal(item) + platesTotal(item));
  const refunded = backOnCard(orderinfo);
  const refund = refunded ? { refunded, fullRefunded: inCents(refunded) === inCents(received) } : {};
  return { ...chargedBill({ orderinfo, detail: { ...detail, item } }, received), paid: [{ type: 'APP-PAID(Card)', received, ...refund }] };
}

/** Older orders do not say what was charged. */
function chargeOf({ surcharge, addProcessingFee, customerFeeRate, deliveryfee }: Docket['orderinfo'], goods: number) {
  const feeRate = addProcessingFee ? customerFeeRate || USUAL_FEE_RATE : 0;
  return roundToCent(goods * (1 + (surcharge ?? 0) / 100) * (1 + feeRate / 100) + (deliveryfee ?? 0));
}
