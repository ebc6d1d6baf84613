// Gift cards and vouchers as tenders. `settling.ts` charges them.
import { inCents, type PaidEntry, randomKey, voucherValue } from '#records';
import { paidOn, withTenders } from '#records/bills';
import type { PayatshopPage } from '../payatshop.page';
import { giftcardPayModal, voucherPayModal } from './dialogs';
import { tendersOf } from './settling';

const refuse = (page: PayatshopPage, header: string, message: string) => void page.messages.alert({ header, message });

/**
 * Reads `page.bill` afresh, so an entry lands on the bill as it stands after the dialog, not on a
 * copy taken before it. `checkpaid` must come second, as it has to see the new entry.
 */
function take(page: PayatshopPage, entry: PaidEntry) {
  page.bill = withTenders(page.bill, entry);
  page.checkpaid();
}

export async function askForGiftcard(page: PayatshopPage) {
  // These values only fill the dialog. They are read before the wait, and `take` does not use
  // them.
  const { bill, splitbill, refundGiftcardArr } = page;
  if (page.requirePrice) return page.requirePriceWarning();
  if (tendersOf([bill], 'GiftCard').length) return refuse(page, 'Gift Card Error', 'You can only use one gift card per payment.');

  const { data } = await page.dialogs.open(page.held, giftcardPayModal, {
    total: bill.total,
    paid: paidOn(bill),
    splitbill,
    refundGiftcardArr,
  });
  if (!data) return;
  // `paidLogId` is made here and stays with the entry: a later refund of this card uses it as its
  // refund key. `status` and `paidLogId` come after the spread, so card data cannot replace them.
  const { docId, paidPrice, ...card } = data;
  take(page, { type: 'GiftCard', id: docId, received: Number(paidPrice), ...card, status: 'unpaid', paidLogId: page.db.newId() });
}

export async function askForVoucher(page: PayatshopPage) {
  if (page.requirePrice) return page.requirePriceWarning();
  if (tendersOf([page.bill], 'Voucher').length)
    return refuse(page, 'Voucher Already Used', 'The voucher has already been used.\nThe voucher can only be used once per payment.');

  const voucher = (await page.dialogs.open(page.held, voucherPayModal, {})).data?.voucher;
  if (!voucher) return;
  const { id, code, type, percentage, minUsageAmount } = voucher;
  const { total } = page.bill;
  // Compared in cents, and the minimum itself is enough: with a minimum of 50, a total of 50.00
  // passes and 49.99 is refused. A minimum of 0 or none skips the check.
  if (minUsageAmount && inCents(total) < inCents(minUsageAmount))
    return refuse(page, 'Minimum Spend Required', `This voucher cannot be used for purchases below $${minUsageAmount}.`);
  // Across the splits only the same code is refused. Another voucher may pay another split.
  if (tendersOf(page.splitbill, 'Voucher').some(entry => entry.code === code))
    return refuse(page, 'Voucher Already Used', 'The voucher has already been used in another split.');

  // The worth is fixed from the total at this moment. The percentage is kept only for a voucher of
  // type `percent`.
  const worth = { received: voucherValue(voucher, total), percentage: type === 'percent' ? percentage : null };
  take(page, { type: 'Voucher', id, code, barcodeNumber: code, ...worth, status: 'unpaid', usageKey: randomKey() });
}
