import { Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, Database, type Doc, FailureLog, serverTime } from '#platform';
import {
  amountText,
  type Changes,
  type Condition,
  docIn,
  type GiftCard,
  type GiftCardLogEntry,
  giftcardLogPath,
  giftcardPath,
  giftcardsPath,
  inCents,
  moneyText,
  type PaidEntry,
  type StoredTime,
  sumOf,
  toDate,
  type Written,
} from '#records';
import { type GiftMail, isExpired, type StatementLine, stateOf } from '#records/giftcards';

/** What `validBarcode` fails with. */
export type BarcodeRefusal = { error: 'BARCODE_IS_NOT_EXIST' | 'SHOPKEY_ERROR' } | { error: 'EXPIRED'; isExist: true; doc: Doc<GiftCard> };

/** The card no longer holds what was to be paid with it. */
export class InsufficientBalance extends Error {
  constructor(readonly balance: string) {
    super(`The gift card holds only ${moneyText(balance)}.`);
  }
}

/** Since it was checked, the card was activated, deactivated or deleted on another device. */
export class CardChanged extends Error {}

/** Money that staff put on a card. Repeated with the same `id` and `at`, it adds nothing more. */
export interface Loading {
  id: string;
  at: Date;
  /** Whole dollars, as typed. */
  amount: string;
  name: string;
  phoneNumber: string;
}

type NewEntry = Written<GiftCardLogEntry>;

/** Gift cards, their balances and their logs. Taking and giving back money needs the server. */
@Injectable({ providedIn: 'root' })
export class GiftcardService {
  constructor(
    private readonly gv: GlobalVarService,
    private readonly db: Database,
    private readonly functions: CloudFunctions,
    private readonly logs: FailureLog,
  ) {}

  /** Finds a card that the signed-in user's shop may take. Fails with a `BarcodeRefusal`. */
  async validBarcode(barcodeNumber: string, cvv: string): Promise<{ isExist: true; doc: Doc<GiftCard> }> {
    const refuse = (refusal: BarcodeRefusal) => Promise.reject(refusal);
    const doc = await this.find({ barcodeNumber, cvv }).catch(() => undefined);
    if (!doc) return refuse({ error: 'BARCODE_IS_NOT_EXIST' });
    if (this.isExpired(doc.data.activatedAt)) return refuse({ isExist: true, doc, error: 'EXPIRED' });

    const shopkey = this.gv.user?.shopkey;
    return shopkey && doc.data.shopkeys?.includes(shopkey) ? { isExist: true, doc } : refuse({ error: 'SHOPKEY_ERROR' });
  }

  /** Of a card that the user's shop does not take, only the id is told. */
  async getGiftcardByUUID(uuid: string): Promise<(Partial<GiftCard> & { id: string }) | null> {
    const doc = await this.find({ uuid });
    return doc ? { ...doc.data, id: doc.id } : null;
  }

  /** For a card's holder, whichever shops take it; null when there is no such card. */
  readStatement(barcodeNumber: string, cvv: string) {
    return this.functions.call<(GiftCard & { id: string; log: StatementLine[] }) | null>('readGiftcard', { barcodeNumber, cvv });
  }

  /** For a card's buyer; null when the invoice's code is another. */
  readAsBuyer(uuid: string, code: string) {
    return this.functions.call<(GiftCard & { id: string }) | null>('readGiftcard', { uuid, code });
  }

  /** Whether the mail went out. */
  async resend(mail: GiftMail): Promise<boolean> {
    const reply = await this.functions.call<{ code?: string } | null>('resendEGiftcard', mail).catch(() => undefined);
    return reply?.code === 'send_mail_success';
  }

  isExpired(activatedAt: StoredTime | null | undefined) {
    return isExpired(activatedAt, new Date());
  }

  updateBarcode(id: string, fields: Changes<GiftCard>) {
    return this.db.update(giftcardPath(id), fields);
  }

  userActivateGiftcard(id: string, fields: Changes<GiftCard>) {
    return this.updateBarcode(id, fields);
  }

  /** Sets the balance, whatever it was. To take money from a card, use `pay`. */
  async updateAmount(id: string, amount: string) {
    await this.db.update(giftcardPath(id), { amount });
    this.logBalance(id, amount);
  }

  async savePaidLog(id: string, entry: NewEntry): Promise<string> {
    return (await this.db.add(giftcardLogPath(id), entry)).id;
  }

  async getGiftcardPaidLog(id: string) {
    const entries = await this.db.list({ collection: giftcardLogPath(id), orderBy: [['createdDate', 'desc']] });
    return entries.length ? { isExist: true as const, data: entries.map(({ data }) => data) } : { isExist: false as const, data: null };
  }

  /**
   * Takes `giftcardPaid` from the card's present balance and logs it, as one step; fails with `InsufficientBalance`.
   * Repeated under the same `paidLogId` (from `db.newId()`), it takes nothing more.
   */
  async pay(id: string, paidLogId: string, entry: NewEntry & { giftcardPaid: string }) {
    const entryPath = docIn(giftcardLogPath(id), paidLogId);
    const balance = await this.db.transaction(async transaction => {
      if (await transaction.get(entryPath)) return undefined;
      const { amount: held = '0' } = (await transaction.get(giftcardPath(id))) ?? {};
      const left = inCents(Number(held)) - inCents(Number(entry.giftcardPaid));
      if (!(left >= 0)) throw new InsufficientBalance(held);

      const amount = amountText(left / 100);
      transaction.update(giftcardPath(id), { amount });
      transaction.set(entryPath, { ...entry, status: 'paid' });
      return amount;
    });
    if (balance !== undefined) this.logBalance(id, balance);
  }

  /** Gives an unissued card its first amount, and tells the amount that it got. Fails with `CardChanged`. */
  activate(id: string, loading: Loading): Promise<string> {
    return this.db.transaction(async transaction => {
      const card = await transaction.get(giftcardPath(id));
      const isRepeated = card?.activatedBy === this.gv.user?.uid && toDate(card?.activatedAt)?.getTime() === loading.at.getTime();
      if (isRepeated) return card?.initAmount ?? loading.amount;
      if (!card || stateOf(card, new Date()) !== 'unissued') throw new CardChanged();

      transaction.update(giftcardPath(id), { ...this.marksOf(loading), amount: loading.amount, initAmount: loading.amount });
      return loading.amount;
    });
  }

  /** Adds to the card's present balance and logs it, as one step, and tells what was added. Fails with `CardChanged`. */
  topUp(id: string, loading: Loading): Promise<string> {
    const entryPath = docIn(giftcardLogPath(id), loading.id);
    return this.db.transaction(async transaction => {
      const logged = await transaction.get(entryPath);
      if (logged) return logged.topUpAmount ?? loading.amount;
      const card = await transaction.get(giftcardPath(id));
      if (!card || stateOf(card, new Date()) !== 'active') throw new CardChanged();

      const raised = (stored = '0') => String(sumOf([stored, loading.amount], Number));
      const { shopkey, shopname } = this.gv.user ?? {};
      transaction.update(giftcardPath(id), { ...this.marksOf(loading), amount: raised(card.amount), initAmount: raised(card.initAmount) });
      transaction.set(entryPath, {
        shopkey: shopkey ?? '',
        shopName: shopname ?? null,
        createdDate: loading.at,
        topUpAmount: loading.amount,
      });
      return loading.amount;
    });
  }

  /** Gives a payment back to its card, once, however often it is asked. */
  async doRefundGiftcard({ id, paidLogId, status, refund }: Pick<PaidEntry, 'id' | 'paidLogId' | 'status' | 'refund'>) {
    if (!id || !paidLogId || status === 'cancel') return;
    const entryPath = docIn(giftcardLogPath(id), paidLogId);
    await this.db.transaction(async transaction => {
      const entry = await transaction.get(entryPath);
      if (!entry && status === 'unpaid') return;
      if (!entry) throw new Error('The gift card has no record of this payment.');
      if (entry.status === 'cancel') return;

      const isGivenBack = entry.status === 'refund';
      if (!isGivenBack) {
        const card = await transaction.get(giftcardPath(id));
        transaction.update(giftcardPath(id), { amount: amountText(Number(card?.amount ?? 0) + Number(entry.giftcardPaid ?? 0)) });
      }
      transaction.update(entryPath, { status: refund && !isGivenBack ? 'refund' : 'cancel', cancelledDate: new Date() });
    });
  }

  private marksOf({ at, name, phoneNumber }: Loading) {
    return { isActivated: true, activatedAt: at, activatedBy: this.gv.user?.uid, name, phoneNumber };
  }

  /** A shop searches its own cards. Any other card is found by the cloud, which counts the misses. */
  private async find(fields: Partial<GiftCard>): Promise<Doc<GiftCard> | undefined> {
    const own = await this.findAmongOwn(fields);
    if (own) return own;
    const found = await this.functions.call<(GiftCard & { id: string }) | null>('readGiftcard', fields);
    if (!found) return undefined;
    const { id, ...data } = found;
    return { id, data };
  }

  private async findAmongOwn(fields: Partial<GiftCard>): Promise<Doc<GiftCard> | undefined> {
    const shopkey = this.gv.user?.shopkey;
    if (!shopkey) return undefined;
    const sought = Object.entries(fields).map(([field, value]) => [field, '==', value] as Condition<GiftCard>);
    return (await this.db.list({ collection: giftcardsPath, where: [['shopkeys', 'array-contains', shopkey], ...sought], limit: 1 }))[0];
  }

  private logBalance(giftcardId: string, amount: string) {
    const { user } = this.gv;
    const who = { shopname: user?.shopname ?? null, user: user?.name ?? null, userUid: user?.uid };
    void this.logs.record('gcLog', { type: 'paid', createdDate: serverTime(), ...who, amount, giftcardId });
  }
}
