import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, type Doc, within } from '#platform';
import { type GiftCard, type PaidEntry, type StoredTime } from '#records';
import {
  type GiftcardLoading,
  type GiftcardPayment,
  type GiftMail,
  type HistoryLine,
  isExpired,
  type PaymentRefusal,
  type PresentedCard,
  type StatementLine,
} from '#records/giftcards';

/** Why `validBarcode` turns a card down. */
export type BarcodeRefusal = { error: 'BARCODE_IS_NOT_EXIST' | 'SHOPKEY_ERROR' } | { error: 'EXPIRED'; isExist: true; doc: Doc<GiftCard> };

/** A look at a card can be repeated, so a line that has died must not hold its screen for long. */
const ANSWER_MS = 15_000;
/** Thousands of cards. */
const LIST_MS = 30_000;

export class GiftcardRefused extends Error {
  constructor(readonly refusal: PaymentRefusal) {
    super('The gift card did not pay.');
  }
}

/** Since it was checked, the card was activated, deactivated or deleted on another device. */
export class CardChanged extends Error {}

/** Money that staff put on a card. Repeated with the same `logId` and `at`, it adds nothing more. */
export type Loading = Omit<GiftcardLoading, 'id' | 'shopkey' | 'isTopUp'>;

type Tender = Pick<PaidEntry, 'id' | 'paidLogId' | 'status' | 'refund'>;

/** Gift cards, their balances and their logs. Whatever moves money needs the server. */
@Injectable({ providedIn: 'root' })
export class GiftcardService {
  private readonly gv = inject(GlobalVarService);
  private readonly functions = inject(CloudFunctions);

  /** Finds a card that the signed-in user's shop may take. Fails with a `BarcodeRefusal`, or with another error when the card could not be looked up. */
  async validBarcode(barcodeNumber: string, cvv: string): Promise<{ isExist: true; doc: Doc<PresentedCard> }> {
    const refuse = (refusal: BarcodeRefusal) => Promise.reject(refusal);
    const doc = await this.find({ barcodeNumber, cvv });
    if (!doc) return refuse({ error: 'BARCODE_IS_NOT_EXIST' });
    if (this.isExpired(doc.data.activatedAt)) return refuse({ isExist: true, doc, error: 'EXPIRED' });

    const shopkey = this.gv.user?.shopkey;
    return shopkey && doc.data.shopkeys?.includes(shopkey) ? { isExist: true, doc } : refuse({ error: 'SHOPKEY_ERROR' });
  }

  /** No more is told than that there is such a card. */
  async getGiftcardByUUID(uuid: string): Promise<(Partial<GiftCard> & { id: string }) | null> {
    const doc = await this.find({ uuid });
    return doc ? { ...doc.data, id: doc.id } : null;
  }

  /** The cards that the user's shop takes. Only the platform's staff get the CVVs. */
  list() {
    return within(LIST_MS, this.functions.call<(GiftCard & { id: string })[]>('shopGiftcards', { shopkey: this.gv.user?.shopkey }));
  }

  /** For a card's holder, whichever shops take it; null when there is no such card. */
  readStatement(barcodeNumber: string, cvv: string) {
    return this.read<{ log: StatementLine[] }>({ barcodeNumber, cvv });
  }

  /** For a card's buyer; null when the invoice's code is another. */
  readAsBuyer(uuid: string, code: string) {
    return this.read({ uuid, code });
  }

  /** Whether the mail went out. */
  async resend(mail: GiftMail): Promise<boolean> {
    const reply = await this.functions.call<{ code?: string } | null>('resendEGiftcard', mail).catch(() => undefined);
    return reply?.code === 'send_mail_success';
  }

  isExpired(activatedAt: StoredTime | null | undefined) {
    return isExpired(activatedAt, new Date());
  }

  updateBarcode(id: string, status: Pick<GiftCard, 'isActivated' | 'deactivatedDetail'>) {
    return within(ANSWER_MS, this.functions.call('setGiftcardStatus', { ...status, id, shopkey: this.gv.user?.shopkey }));
  }

  async getGiftcardPaidLog(id: string) {
    const data = await within(ANSWER_MS, this.functions.call<HistoryLine[]>('giftcardHistory', { id, shopkey: this.gv.user?.shopkey }));
    return data.length ? { isExist: true as const, data } : { isExist: false as const, data: null };
  }

  /** Takes an amount from the card's present balance; fails with `GiftcardRefused`. Repeated under the same `paidLogId`, it takes nothing more. */
  async pay(payment: GiftcardPayment) {
    const refusal = await this.functions.call<PaymentRefusal | null>('payGiftcard', payment);
    if (refusal) throw new GiftcardRefused(refusal);
  }

  /** Gives an unissued card its first amount, and tells the amount that it got. Fails with `CardChanged`. */
  activate(id: string, loading: Loading): Promise<string> {
    return this.load({ ...loading, id, isTopUp: false });
  }

  /** Adds to the card's present balance, and tells what was added. Fails with `CardChanged`. */
  topUp(id: string, loading: Loading): Promise<string> {
    return this.load({ ...loading, id, isTopUp: true });
  }

  /**
   * Gives a payment back to its card, once, however often it is asked. One on a bill that this device has not stored stands
   * when another has stored the bill of these orders with it. With `isInCash` its card gets nothing, also later.
   */
  async doRefundGiftcard({ id, paidLogId, status, refund }: Tender, unstoredOrders: string[] = [], isInCash = false) {
    if (!id || !paidLogId || status === 'cancel') return;
    const payment = { id, paidLogId, shopkey: this.gv.user?.shopkey, unstoredOrders };
    const isKnown = await this.functions.call<boolean>('refundGiftcard', { ...payment, isRefund: !!refund, isInCash });
    if (!isKnown && status !== 'unpaid') throw new Error('The gift card has no record of this payment.');
  }

  private async load(loading: Omit<GiftcardLoading, 'shopkey'>): Promise<string> {
    const amount = await this.functions.call<string | null>('loadGiftcard', { ...loading, shopkey: this.gv.user?.shopkey });
    if (amount === null) throw new CardChanged();
    return amount;
  }

  /** By the cloud, which counts the misses. */
  private async find(fields: Partial<GiftCard>): Promise<Doc<PresentedCard> | undefined> {
    const found = await this.read(fields);
    if (!found) return undefined;
    const { id, ...data } = found;
    return { id, data };
  }

  private read<More = unknown>(sought: object) {
    return within(ANSWER_MS, this.functions.call<(GiftCard & { id: string } & More) | null>('readGiftcard', sought));
  }
}
