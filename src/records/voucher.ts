import { roundToCent } from './money';
import { collectionPath, docIn } from './paths';
import { type StoredTime, toDate } from './stamp';

/** `voucher/{id}`: a paper slip that its shop takes once. */
export interface Voucher {
  /** 13 capitals and digits. */
  code: string;
  shopkey: string;
  shopname?: string;
  type: 'fixed' | 'percent';
  /** Dollars, of a "fixed" voucher. */
  amount?: number | null;
  percentage?: number | null;
  /** The smallest sub-bill that it pays. */
  minUsageAmount?: number | null;
  customText?: string | null;
  issuedDate?: StoredTime;
  /** The last moment of the last valid day. */
  expireDate: StoredTime;
  generatedBy?: { uid: string; name: string };
  printCount?: number;
  /** Staff have ended it early. */
  expired?: boolean;
  forceExpiredDate?: StoredTime;

  used?: boolean;
  usedDate?: StoredTime;
  /** The dollars that it paid. */
  received?: number;
  /** The tender that used it: a till that tries again knows by this that it was its own doing. */
  usageKey?: string;
}

export const vouchersPath = collectionPath<Voucher>('voucher');
export const voucherPath = (id: string) => docIn(vouchersPath, id);

export type VoucherRefusal = 'NOT_EXIST_VOUCHER' | 'USED' | 'SHOPKEY_IS_INCORRECT' | 'EXPIRED';

export const isInDate = ({ expireDate }: Voucher, now: Date) => (toDate(expireDate) ?? now) > now;

/** Why this shop cannot take the voucher, if it cannot. */
export function voucherRefusal(voucher: Voucher | undefined, shopkey: string): VoucherRefusal | undefined {
  if (!voucher) return 'NOT_EXIST_VOUCHER';
  if (voucher.used) return 'USED';
  if (voucher.shopkey !== shopkey) return 'SHOPKEY_IS_INCORRECT';
  return voucher.expired ? 'EXPIRED' : undefined;
}

/** What the voucher pays of a sub-bill of `total`. What a fixed one is worth beyond that is lost. */
export function voucherValue({ type, amount, percentage }: Voucher, total: number) {
  const worth = type === 'percent' ? (total * Number(percentage)) / 100 : Number(amount);
  return roundToCent(Math.max(0, Math.min(worth || 0, total)));
}
