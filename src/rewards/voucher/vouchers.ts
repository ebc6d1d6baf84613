import { addDays, isInDate, sumOf, type Voucher } from '#records';

export type ListedVoucher = Voucher & { id: string };
export type VoucherState = 'available' | 'expired' | 'redeemed';

/** No I, O, 0 or 1, which look alike on a slip. There are 32, so a random byte favours none. */
const ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
/** What fits on a slip in the title's large type. */
export const TITLE_WIDTH = 14;

export const generateRandomString = (length: number) =>
  Array.from(crypto.getRandomValues(new Uint8Array(length)), byte => ALPHABET[byte % ALPHABET.length]).join('');

export function foldTitle(title: string) {
  const pieces = title.replace(/[\r\n]/g, '').match(new RegExp(`.{1,${TITLE_WIDTH}}`, 'gu')) ?? [];
  return pieces
    .map(piece => piece.trimStart())
    .join('\n')
    .trim();
}

/** The last second of a day, or of one that many days later. */
export function endOfDay(day: Date, daysLater = 0) {
  const end = addDays(day, daysLater);
  end.setHours(23, 59, 59, 0);
  return end;
}

export const isExpired = (voucher: Voucher, now: Date) => !!voucher.expired || !isInDate(voucher, now);

export const stateOf = (voucher: Voucher, now: Date): VoucherState =>
  voucher.used ? 'redeemed' : isExpired(voucher, now) ? 'expired' : 'available';

/** A redeemed voucher whose date has passed is in two lists. Those that were expired here come first in theirs. */
export function listsOf(vouchers: ListedVoucher[], now: Date, expiredHere: string[] = []) {
  return {
    unusedVouchers: vouchers.filter(voucher => stateOf(voucher, now) === 'available'),
    expiredVouchers: vouchers
      .filter(voucher => isExpired(voucher, now))
      .sort((a, b) => expiredHere.indexOf(b.id) - expiredHere.indexOf(a.id)),
    usedVouchers: vouchers.filter(({ used }) => used),
  };
}

export const summaryOf = ({ unusedVouchers, usedVouchers }: ReturnType<typeof listsOf>) => ({
  totalAvailableCount: unusedVouchers.length,
  totalPercentageCount: unusedVouchers.filter(({ percentage }) => percentage).length,
  unusedAmount: sumOf(unusedVouchers, ({ amount }) => amount ?? 0),
  usedAmount: sumOf(usedVouchers, ({ amount }) => amount ?? 0),
});
