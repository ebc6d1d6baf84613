// Money goes back the way it came, and the bill is written at once: what it does not know of could be refunded again.
import { cashinoutPath, docIn, inCents, type PaidEntry, randomKey, referenceOf, type RefundRecord, type SubBill } from '#records';
import { cashOutsOf } from '#records/bills';
import { tellFailure } from '#ui';
import type { PayatshopPage } from '../payatshop.page';
import { fullRefundOf, type Refund, refundFieldsWith, refundFieldsWithout, refundKeysOn, withoutTender, withRefund } from '../rules/refund';
import { tellAfterRefund } from './dialogs';
import { cancelPointsOf } from './points';
import { refundOnline, refundOnTyro, reverseOnTerminal } from './refund-ways';
import { giveBack, mayBeCharged, tendersOf } from './settling';

/** Without an amount, all that is left of the payment and its tip. */
export async function refundPayment(page: PayatshopPage, index: number, wanted?: number) {
  const { refundReason: reason } = page;
  const { paid = [] } = page.bill;
  const entry = paid[index];
  const most = entry ? fullRefundOf(paid, index) : 0;
  const amount = wanted ?? most;
  if (amount <= 0 || inCents(amount) > inCents(most) || page.onCheckout) return;

  const book = (record: RefundRecord) => storeRefund(page, entry, { amount, record: { refundKey: randomKey(), ...record }, reason });
  const own: RefundRecord = { result: 'APPROVED', transactionAmount: amount, payType: entry.type, ...(entry.tip && { tip: true }) };
  const { payResponse } = entry;
  const isByHand = !page.onlinepay && !payResponse?.eftPOSType;
  try {
    if (page.onlinepay) await refundOnline(page, entry, amount, refundKey => book({ ...own, refundKey }));
    else if (payResponse?.eftPOSType === 'servora') await reverseOnTerminal(page, payResponse, amount, book);
    else if (payResponse?.eftPOSType === 'tyro') await refundOnTyro(page, amount, book);
    else if (entry.type === 'Cash') await book({ ...own, cashinoutRef: page.db.newId() });
    else if (entry.type !== 'GiftCard' || (await page.refundGiftcard({ ...entry, refund: true }))) await book(own);
  } catch (error) {
    console.warn('A refund went wrong.', error);
    const words = isByHand
      ? { header: 'Calculate Error', message: 'Encountered an error during the refund calculate.' }
      : { header: 'Transaction Error', message: 'EFTPOS encountered an error during the transaction.' };
    void page.messages.alert({ ...words, backdropDismiss: false });
  }
}

/** Books a refund once, with its cash-out record and its points, and gives its sub-bill's place. */
export async function storeRefund(page: PayatshopPage, entry: PaidEntry, refund: Refund) {
  const { refundKey, cashinoutRef } = refund.record;
  const isBooked = () => refundKeysOn(page.splitbill).some(key => key === refundKey);
  if (isBooked()) return placeOf(page.splitbill, entry).at;

  const at = page.refundfrombill(entry, refund);
  await Promise.all([page.keepPayments(), cashinoutRef && payOut(page, cashinoutRef, refund.amount)]);
  // Storing takes it off again when another till was a moment faster.
  if (isBooked()) void cancelPointsOf(page, page.splitbill[at], entry, refund.amount);
  else if (cashinoutRef) await takeBackCashOut(page, cashinoutRef);
  return at;
}

/** Books on the payment wherever it stands by now, and gives its sub-bill's place. */
export function bookRefund(page: PayatshopPage, entry: PaidEntry, refund: Refund) {
  const { at, index } = placeOf(page.splitbill, entry);
  page.setBill(at, withRefund(page.splitbill[at], index, refund));
  const { orderinfo } = page.docket;
  Object.assign(orderinfo, refundFieldsWith(orderinfo, refund));
  page.checkpaid();
  return at;
}

/** "Reverse & Cancel": takes a payment off the bill, with all that came of it. */
export async function reversePayment(page: PayatshopPage, chosen: number) {
  const entry = page.bill.paid?.[chosen];
  if (!entry || page.onCheckout) return;
  const isCharged = entry.type === 'GiftCard' && mayBeCharged(page, entry);
  if (entry.type === 'GiftCard' && !(await page.refundGiftcard({ ...entry, refund: false }))) return;

  const { at, index } = placeOf(page.splitbill, entry);
  if (at < 0) return;
  page.setBill(at, withoutTender(page.splitbill[at], index));
  const { orderinfo } = page.docket;
  if (orderinfo.refundcount) Object.assign(orderinfo, refundFieldsWithout(orderinfo, entry));
  page.checkpaid();
  if (entry.type === 'Voucher' && (page.storedBill || page.presentedTenders.has(entry.usageKey ?? '')))
    page.presentToast(`The voucher ${entry.code} is marked as used, and cannot be taken again.`, 5000);

  // Where other records have changed, the bill must not wait for "Done".
  await Promise.all([
    (entry.refunded || isCharged) && page.keepPayments(),
    takeBackCashOuts(page, [{ ...page.splitbill[at], paid: [entry] }]),
  ]);
}

/** Of payments that are dropped. What the stored bill holds goes when that is written: it may keep them for another till's sake. */
export function takeBackCashOuts(page: PayatshopPage, bills: SubBill[]) {
  const stored = cashOutsOf(page.storedBill?.data ?? []);
  const own = new Set(cashOutsOf(bills).filter(id => !stored.includes(id)));
  return Promise.all([...own].map(id => takeBackCashOut(page, id)));
}

/** Before a reset. A stored bill goes on holding its gift cards' money until it is stored anew; any other may never be stored. */
export function releaseGiftcards(page: PayatshopPage) {
  const entries = tendersOf(page.splitbill, 'GiftCard');
  page.refundGiftcardArr.push(...entries.filter(entry => mayBeCharged(page, entry)));
  if (!page.storedBill) for (const entry of entries) void page.refundGiftcard(entry);
}

/** Gives a gift card its money back. False when that could not be done; staff have been told. */
export async function returnToGiftcard(page: PayatshopPage, entry: PaidEntry) {
  try {
    if (mayBeCharged(page, entry)) await page.messages.while(giveBack(page, entry), 'Processing...');
    // A till that went down while it was charging the card may have left this tender in a saved bill.
    else giveBack(page, entry).catch(() => undefined);
    return true;
  } catch (error) {
    tellFailure(page.messages, 'The gift card did not get its money back.', error);
    return false;
  }
}

export function placeOf(bills: SubBill[], entry: PaidEntry) {
  const keyOf = (one: PaidEntry) => (one.tip ? undefined : (referenceOf(one) ?? one.paidLogId));
  const placeBy = (isIt: (other: PaidEntry) => boolean) => {
    const at = bills.findIndex(bill => bill.paid?.some(isIt));
    return { at, index: bills[at]?.paid?.findIndex(isIt) ?? -1 };
  };
  const same = placeBy(other => other === entry);
  return same.at >= 0 ? same : placeBy(other => !!keyOf(entry) && keyOf(other) === keyOf(entry));
}

const cashOutPath = (page: PayatshopPage, id: string) => docIn(cashinoutPath(page.docket.detail.shopkey), id);

const payOut = (page: PayatshopPage, id: string, cashout: number) =>
  page.db
    .set(cashOutPath(page, id), { createdDate: page.db.now(), cashout, reason: `Refund ${page.docket.orderinfo.orderno ?? ''}` })
    .catch(error => tellAfterRefund(page, 'it was not noted as cash out', error));

const takeBackCashOut = (page: PayatshopPage, id: string) =>
  page.db.delete(cashOutPath(page, id)).catch(error => tellFailure(page.messages, 'The cash-out record was not removed.', error));
