// Gift cards and vouchers stand on the bill at once, but are charged only when it is stored.
import { EXPIRED, GiftcardRefused } from '#rewards/giftcards';
import { within } from '#platform';
import { moneyText, type PaidEntry, type SubBill } from '#records';
import type { GiftcardPayment, PaymentRefusal } from '#records/giftcards';
import { type AlertOptions, tellFailure } from '#ui';
import type { GiftcardReturned } from '../../charged-giftcards';
import { deactivated, NO_AMOUNT } from '../../giftcard-pay/refusals';
import { voucherAlerts } from '../../voucher-pay/refusals';
import { VoucherRefused } from '../../voucher-pay/voucher.service';
import type { PayatshopPage } from '../payatshop.page';

/** What a gift card's log says of the sale. */
export type PaidOrders = Pick<GiftcardPayment, 'orderkeyArr' | 'ordernoArr' | 'shopkey'>;

const SERVER_PATIENCE_MS = 15_000;

export const tendersOf = (bills: SubBill[], type: PaidEntry['type']) =>
  bills.flatMap(bill => bill.paid ?? []).filter(entry => entry.type === type);

/** False when the bill must not be stored; staff have been told why. Each step can be repeated without charging twice. */
export async function settle(page: PayatshopPage, sale: PaidOrders): Promise<boolean> {
  try {
    for (const entry of page.refundGiftcardArr) await giveBack(page, entry);
    for (const entry of tendersOf(page.splitbill, 'GiftCard'))
      if (entry.status === 'unpaid' && !entry.refund && !(await charge(page, entry, sale))) return false;
    // Last, because a voucher cannot be given back.
    return await useVouchers(page);
  } catch (error) {
    tellFailure(page.messages, 'The gift card or voucher was not settled.', error);
    return false;
  }
}

/**
 * Returns a payment to its card. Of one whose charge got no answer, only the card's log knows whether there is anything to return.
 * Tills share the tenders of a bill that is saved on the server, and another may have completed it: then the payment stands.
 */
export async function giveBack(page: PayatshopPage, entry: PaidEntry) {
  const unstoredOrders = page.storedBill ? [] : page.docket.orderkeyArr;
  await onServer(page, () => page.giftcardService.doRefundGiftcard(entry, unstoredOrders));
  page.refundGiftcardArr = page.refundGiftcardArr.filter(queued => queued !== entry);
}

export const mayBeCharged = (page: PayatshopPage, { status, paidLogId }: PaidEntry) =>
  !!paidLogId && (status === 'paid' || page.presentedTenders.has(paidLogId));

async function charge(page: PayatshopPage, entry: PaidEntry, sale: PaidOrders) {
  const { id = '', received, paidLogId = page.db.newId() } = entry;
  const presented = { ...entry, paidLogId };
  replace(page, other => other === entry, presented);
  page.presentedTenders.add(paidLogId);
  const isThis = (other: PaidEntry) => other.paidLogId === paidLogId;
  try {
    await onServer(page, () => page.giftcardService.pay({ ...sale, id, paidLogId, giftcardPaid: String(received) }));
    replace(page, isThis, { ...presented, status: 'paid' });
    return true;
  } catch (error) {
    if (!(error instanceof GiftcardRefused)) throw error;
    return takeOff(page, isThis, whyRefused(error.refusal));
  }
}

function whyRefused({ isActivated, deactivatedDetail, expired, balance }: PaymentRefusal): AlertOptions {
  if (!isActivated) return deactivated(deactivatedDetail);
  if (expired) return EXPIRED;
  return Number(balance) > 0 ? { ...NO_AMOUNT, message: `The gift card holds only ${moneyText(balance)}.` } : NO_AMOUNT;
}

/** A bill that counted it as paid would be short of that money. */
export const dropReturned = (page: PayatshopPage, { paidLogId }: GiftcardReturned) =>
  takeOff(page, entry => entry.paidLogId === paidLogId, {
    header: 'Gift Card Removed',
    message: 'This gift card was taken off the bill on another device, and has its money back.',
  });

async function useVouchers(page: PayatshopPage) {
  // Those of a stored bill were used when it was stored.
  const usages = tendersOf(page.paidbefore ? [] : page.splitbill, 'Voucher').flatMap(({ id, received, usageKey }) =>
    id && !page.presentedTenders.has(usageKey ?? id) ? { id, received, usageKey } : [],
  );
  try {
    if (usages.length) await onServer(page, () => page.voucherService.updateUsage(usages));
    for (const { id, usageKey } of usages) page.presentedTenders.add(usageKey ?? id);
    return true;
  } catch (error) {
    if (!(error instanceof VoucherRefused)) throw error;
    return takeOff(page, ({ type, id }) => type === 'Voucher' && id === error.id, voucherAlerts[error.error]);
  }
}

function takeOff(page: PayatshopPage, isRefused: (entry: PaidEntry) => boolean, why: AlertOptions) {
  const at = page.splitbill.findIndex(bill => bill.paid?.some(isRefused));
  replace(page, isRefused);
  page.checkpaid();
  if (at >= 0) page.switchBill(at);
  void page.messages.alert(why);
  return false;
}

function replace(page: PayatshopPage, isMeant: (entry: PaidEntry) => boolean, ...by: PaidEntry[]) {
  page.splitbill = page.splitbill.map(bill =>
    bill.paid?.some(isMeant) ? { ...bill, paid: bill.paid.flatMap(entry => (isMeant(entry) ? by : entry)) } : bill,
  );
}

async function onServer(page: PayatshopPage, work: () => Promise<void>) {
  if (page.db.offline) throw Object.assign(new Error('There is no connection.'), { code: 'unavailable' });
  await within(SERVER_PATIENCE_MS, work());
}
