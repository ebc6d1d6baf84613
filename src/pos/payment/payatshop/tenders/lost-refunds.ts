// A refund through the payment server is in the functions' books, also when its till went down before it had the answer.
import { within } from '#platform';
import { inCents, moneyText, type PaidEntry, referenceOf, sumOf } from '#records';
import type { PayatshopPage } from '../payatshop.page';
import { fullRefundOf, refundKeysOn } from '../rules/refund';
import { paymentsOf } from '../rules/restore';
import { placeOf, storeRefund } from './refunding';

/** Staff who want to refund do not wait longer than this. The functions refuse what is too much in any case. */
const LOOK_UP_MS = 3000;

/** Books what has gone back to the guest without the bill knowing. Never fails. */
export async function recoverRefunds(page: PayatshopPage, entries = paymentsOf(page.splitbill)) {
  const isOnServer = ({ payResponse, tip, fullRefunded }: PaidEntry) =>
    !tip && !fullRefunded && (page.onlinepay || payResponse?.eftPOSType === 'servora');
  if (page.db.offline) return;
  for (const entry of entries.filter(isOnServer)) await recover(page, entry);
}

async function recover(page: PayatshopPage, payment: PaidEntry) {
  const reference = referenceOf(payment);
  if (!reference) return;
  const made = await within(LOOK_UP_MS, page.paymentServer.refundsOf(page.docket.detail.shopkey, reference)).catch(() => []);

  for (const { name, cents } of made) {
    const { at, index } = placeOf(page.splitbill, payment);
    if (at < 0 || page.hasLeft || page.onCheckout) return;
    const { paid = [] } = page.splitbill[at];
    const entry = paid[index];
    // Older records have no key, so only the sums tell whether one is missing.
    const isMissing = inCents(entry.refunded ?? 0) + cents <= sumOf(made, one => one.cents) && !refundKeysOn(page.splitbill).includes(name);
    const amount = Math.min(cents / 100, fullRefundOf(paid, index));
    if (!isMissing || !amount) continue;

    const { eftPOSType, cardType, elidedPan } = entry.payResponse!;
    const record = { result: 'APPROVED', transactionAmount: amount, payType: entry.type, eftPOSType, cardType, elidedPan, refundKey: name };
    page.presentToast(`A refund of ${moneyText(amount)} was made earlier, and is on the bill now.`, 5000);
    await storeRefund(page, entry, { amount, record, reason: null });
  }
}
