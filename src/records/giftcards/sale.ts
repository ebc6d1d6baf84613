import type { GiftCard, GiftCardLogEntry } from '../giftcard';
import type { PaymentData } from '../payment';
import type { Shop } from '../shop';
import type { StoredTime } from '../stamp';

// What the screens of e-gift cards and their functions say to each other.

export const USUAL_MESSAGE = 'Wishing you a day filled with joy, laughter, and everything you love most. Enjoy your special day!';
export const LONGEST_NAME = 100;
export const LONGEST_MESSAGE = 1000;

/** What the buyer has typed. */
export interface Dedication {
  purchaserEmail: string;
  recipientEmailAddress: string;
  recipientName?: string;
  message?: string;
  senderName?: string;
}

/** The same with words for what was left out. */
export const wordsOf = ({ recipientName, message, senderName }: Partial<Dedication>) => ({
  recipientName: recipientName || 'Customer',
  message: message || USUAL_MESSAGE,
  senderName: senderName || 'SERVORA',
});

/** Dollars; 0 when the shop has set none, or something that is no amount. */
export function minimumOf({ giftcard }: Pick<Shop, 'giftcard'>): number {
  const minimum = Number(giftcard?.minPurchaseAmount);
  return minimum > 0 && Number.isFinite(minimum) ? minimum : 0;
}

/** An e-gift card but for its number and its dates. It is good at its shop and, while that shares its cards, at the partners. */
export function soldCard(shopkey: string, shop: Shop, dollars: number, dedication: Dedication) {
  const { purchaserEmail, recipientEmailAddress } = dedication;
  const { recipientName, message, senderName } = wordsOf(dedication);
  const { sharing, shopkeys = [], shopnames = [] } = shop.giftcard ?? {};
  const partners = sharing ? shopkeys.map((key, at) => ({ key, name: shopnames[at] ?? '' })).filter(({ key }) => key !== shopkey) : [];
  return {
    isActivated: true,
    userActivated: true,
    isAppPurchase: true,
    deactivatedDetail: null,
    name: '',
    phoneNumber: '',
    amount: String(dollars),
    initAmount: String(dollars),
    shopkeys: [shopkey, ...partners.map(({ key }) => key)],
    shopnames: [shop.name ?? '', ...partners.map(({ name }) => name)],
    shopname: shop.name ?? '',
    shopAddress: shop.address ?? '',
    purchaserEmail,
    recipientEmail: recipientEmailAddress,
    sender: { senderName, email: purchaserEmail },
    recipient: { recipientName, message, recipientEmailAddress },
  } satisfies Partial<GiftCard>;
}

/** The body of a checkout that buys a gift card. `giftcard` holds all that is needed to send it when the buyer has gone. */
export interface GiftcardCheckout {
  statedata: PaymentData & { orderdata: object; amount: number };
  orderdata: object;
  savedCardRef: null;
  store: string | null;
  giftcard: Dedication & { uuid: string; code: string };
}

/** What a card's mail says, and the body of `sendEGiftcard` and `resendEGiftcard`. These take what is money from their own books. */
export function giftMailOf(
  giftcard: GiftCard,
  amount: string | number | undefined,
  [issuedDate, expireDate]: [string, string],
  to?: string,
) {
  const { barcodeNumber, cvv, recipient, sender, shopname, shopAddress, shopnames: sharingList } = giftcard;
  const recipientEmailAddress = to ?? recipient?.recipientEmailAddress ?? '';
  const words = wordsOf({ ...recipient, ...sender });
  return {
    recipientEmailAddress,
    ...words,
    barcodeNumber,
    cvv,
    amount,
    shopname,
    shopAddress,
    issuedDate,
    expireDate,
    sharingList,
    giftcard,
  };
}

export type GiftMail = ReturnType<typeof giftMailOf>;

/** Our own function never answers "firestore_fail_retry": a device may not store a card. */
export interface SendReply {
  code?: 'authorized' | 'firestore_fail_retry' | 'fail';
}

/** A line of the log as a card's holder sees it. */
export type StatementLine = Pick<GiftCardLogEntry, 'shopName' | 'status' | 'topUpAmount' | 'topupAmount' | 'giftcardPaid'> & {
  createdDate?: StoredTime;
};

/** The same for staff, with who has loaded the card or given a payment back. */
export type HistoryLine = StatementLine & Pick<GiftCardLogEntry, 'user'>;
