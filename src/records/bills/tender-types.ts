import type { PaidEntry, TenderType } from '../bill';
import type { Takings } from '../takings';

interface TenderKind {
  /** In the payment history. */
  label: string;
  icon: string;
  /** Where it counts in the sales report. Null: nowhere, since no money comes in. */
  takings: Takings | null;
  /** What the till does with a refund, unless a terminal or the payment server makes it: notes cash that goes out, loads the gift card, or only books it. */
  refund: 'cash out' | 'gift card' | 'booked';
  /** Charged only when its bill is stored. Until then, the guest has parted with nothing. */
  isPrepaid: boolean;
}

/** All that differs between the ways to pay, in the order in which the payment history lists them. */
export const tenderTypes = {
  Cash: { label: 'Cash', icon: 'cash', takings: 'todayCash', refund: 'cash out', isPrepaid: false },
  Card: { label: 'Card', icon: 'card', takings: 'todayCredit', refund: 'booked', isPrepaid: false },
  AppPaid: { label: 'App-Paid', icon: 'globe', takings: 'todayOnline', refund: 'booked', isPrepaid: false },
  GiftCard: { label: 'GiftCard', icon: 'gift', takings: 'todayGiftCard', refund: 'gift card', isPrepaid: true },
  Voucher: { label: 'Voucher', icon: 'ticket', takings: null, refund: 'booked', isPrepaid: true },
} as const satisfies Record<TenderType, TenderKind>;

const OLDER_TYPES: Partial<Record<string, TenderType>> = { cash: 'Cash', card: 'Card', giftcard: 'GiftCard' };

/** Older bills have some types in small letters. */
export const typeToday = (stored: PaidEntry['type']) => OLDER_TYPES[stored] ?? stored;

/** Undefined for what is none, as anything may be stored. */
export const kindOf = ({ type }: Pick<PaidEntry, 'type'>) =>
  (tenderTypes as Partial<Record<PaidEntry['type'], TenderKind>>)[typeToday(type)];
