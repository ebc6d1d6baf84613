/*
 * Works out a receipt's bill from one docket: the surcharge first, then the processing fee and
 * refund of an online payment. Charges gather in `adjusttotal`, and `total` adds up what is there
 * at the moment of the call, so the order of the steps decides what the fee is reckoned on.
 */
import { type BillAdjust, inCents, type SubBill, sumOf } from '#records';
import { activeLines } from '#records/lines';
import { USUAL_FEE_RATE } from '#records/sale';
import type { Docket } from './day';

const charge = (name: string, rate: number | '', amount: number): BillAdjust => ({
  ...{ title: 'addlcharge', name, rate, type: rate ? '%' : '$', amount },
  ...{ inherit: '', auto: true },
});

/** What the receipt of a single order shows. It is never stored. */
export function receiptBill({ orderinfo, detail, calcedtotal: subtotal }: Docket): SubBill {
  const { paid, surcharge, addProcessingFee, customerFeeRate, refundamount } = orderinfo;
  const isPaidOnline = paid === 'app-paid';
  const item = activeLines(detail.item);
  const adjusttotal: BillAdjust[] = [];
  const total = () => adjusttotal.reduce((sum, { amount }) => sum + amount, subtotal);

  if (surcharge) {
    const exempt = (detail.shopcatelist ?? []).flatMap(({ name, nosurcharge }) => (nosurcharge ? [name] : []));
    // Cancelled lines count here, though the receipt does not list them.
    const base = sumOf(detail.item, line => (exempt.includes(line.category ?? '') ? 0 : line.total));
    // For a base of 20 at 10 percent: 2000 cents give 200, so 2.00. A base of 0, with all exempt,
    // falls back to the subtotal.
    adjusttotal.push(charge('Surcharge', surcharge, Math.round((inCents(base || subtotal) * surcharge) / 100) / 100));
  }
  if (!isPaidOnline) return { item, subtotal, total: total(), adjusttotal };

  // Reckoned on the total with the surcharge, and not rounded, which is why the refund below is
  // compared in cents.
  if (addProcessingFee) adjusttotal.push(charge('Processing fee', '', (total() * (customerFeeRate || USUAL_FEE_RATE)) / 100));
  const refund = refundamount ? { refunded: refundamount, fullRefunded: inCents(refundamount) === inCents(total()) } : {};
  return { item, subtotal, total: total(), adjusttotal, paid: [{ type: 'APP-PAID(Card)', received: total(), ...refund }] };
}
