import { collectionPath, docIn } from './paths';
import type { Stamp, StoredTime } from './stamp';

/** `giftcard/{id}` */
export interface GiftCard {
  barcodeNumber: string;
  cvv: string;
  /** The shops that take it. */
  shopkeys?: string[];
  shopnames?: string[];
  createdAt?: StoredTime;
  /** The balance in dollars: "37.50", "37.5" or "0100". An unissued card has none. */
  amount?: string;
  /** All that was ever loaded. */
  initAmount?: string;
  /** Names the card in the address of its balance page. */
  uuid?: string;
  isActivated?: boolean;
  activatedAt?: StoredTime | null;
  activatedBy?: string;
  /** Why it was deactivated. */
  deactivatedDetail?: string | null;
  /** Its holder has confirmed it. */
  userActivated?: boolean;
  name?: string | null;
  phoneNumber?: string | null;

  /** It was bought online, and has the fields below. */
  isAppPurchase?: boolean;
  /** Somebody has looked its balance up, or was sent it again, and relies on it. */
  isSeen?: boolean;
  /** Stands in the buyer's invoice; with the `uuid` it lets them have the card sent again. */
  verificationCode?: string;
  purchaserEmail?: string;
  recipientEmail?: string;
  sender?: { senderName: string; email: string };
  recipient?: { recipientName: string; message: string; recipientEmailAddress: string };
  /** Of the shop that sold it. */
  shopname?: string;
  shopAddress?: string;
  /** Finds the payment at the payment platform. */
  paymentInfo?: string;
}

/** The shop's map `giftcard`, which the platform's staff set. It counts for cards that are sold online from then on. */
export interface GiftcardSettings {
  sharing?: boolean;
  /** The partner shops, and their names in the same order. */
  shopkeys?: string[];
  shopnames?: string[];
  /** Dollars as typed, or 0. */
  minPurchaseAmount?: string | number;
}

export const giftcardsPath = collectionPath<GiftCard>('giftcard');
export const giftcardPath = (id: string) => docIn(giftcardsPath, id);

/** `giftcard/{id}/log/{id}`: a payment or a top-up. Amounts are dollars. */
export interface GiftCardLogEntry {
  shopkey: string;
  shopName?: string | null;
  createdDate: Stamp;
  topUpAmount?: string;
  /** Who has loaded it, or given the payment back. */
  user?: string | null;
  userUid?: string;
  /** The same in older entries. */
  topupAmount?: string;
  giftcardPaid?: string;
  barcodeNumber?: string;
  /** In older entries only. */
  orderkeyArr?: string[];
  ordernoArr?: string[];
  /** Any but "paid" has been given back. */
  status?: 'paid' | 'refund' | 'cancel';
  /** Staff have given it back, as nobody could pay with the card. */
  isInCash?: boolean;
  cancelledDate?: Stamp;
}

export const giftcardLogPath = (id: string) => collectionPath<GiftCardLogEntry>('giftcard', id, 'log');

/** `gcLog/{id}`, written by functions and never changed: an online sale. */
export interface GcLogEntry {
  type: 'purchase';
  createdDate: Stamp;
  /** `amount` is in dollars. A developer's trial has no `pspReference`. */
  data: { giftcardId: string; shopkey: string; shopname: string; amount: number; orderno?: string; pspReference?: string };
  /** The platform has taken the money, and owes it to the shop with that week's payout. */
  isOwedToShop: boolean;
}

export const gcLogPath = collectionPath<GcLogEntry>('gcLog');

/** The other kind of entry in `gcLog`: the balance that a payment has left. */
export interface GcBalance {
  type: 'paid';
  createdDate: Stamp;
  amount: string;
  giftcardId: string;
  /** Of the person at the till. */
  shopname: string | null;
  user: string | null;
  userUid?: string;
}

export const gcBalancesPath = collectionPath<GcBalance>('gcLog');
