import { collectionPath, docIn } from './paths';
import type { Stamp, StoredTime } from './stamp';

/** `giftcard/{id}` */
export interface Giftcard {
  barcodeNumber: string;
  cvv: string;
  /** The shops that take it. */
  shopkeys?: string[];
  /** The balance in dollars: "37.50". */
  amount: string;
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
}

export const giftcardsPath = collectionPath<Giftcard>('giftcard');
export const giftcardPath = (id: string) => docIn(giftcardsPath, id);

/** `giftcard/{id}/log/{id}`: a payment or a top-up. Amounts are dollars. */
export interface GiftcardLogEntry {
  shopkey: string;
  shopName?: string | null;
  createdDate: Stamp;
  topUpAmount?: string;
  giftcardPaid?: string;
  barcodeNumber?: string;
  orderkeyArr?: string[];
  ordernoArr?: string[];
  /** Any but "paid" has been given back. */
  status?: 'paid' | 'refund' | 'cancel';
  cancelledDate?: Stamp;
}

export const giftcardLogPath = (id: string) => collectionPath<GiftcardLogEntry>('giftcard', id, 'log');
