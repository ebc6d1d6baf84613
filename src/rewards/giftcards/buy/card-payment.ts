/*
 * Takes the payment for a gift card through a drop-in and follows it until its outcome is known.
 * The drop-in's callbacks go through `whilePaying`, which lets one request run at a time; `send`
 * posts it, and `settle` asks what became of it when no answer came. `handleServerResponse` then
 * has an authorised card issued, passes the bank's check to the drop-in, or reopens the payment
 * step. Each payment is noted on the device before it is sent, so that `tellEarlier` can clear it
 * up after the page was lost.
 */
import { inject } from '@angular/core';
import { deviceKeys } from '#app';
import {
  dropinSettings,
  FAILED,
  loadPaymentMethods,
  NO_METHODS,
  NOT_CONFIRMED,
  NOT_PROCESSED,
  noticeOf,
  showStanding,
  WALLET_EMAIL_MS,
} from '#ordering/cart/card';
import { CloudFunctions, DeviceStorage, FailureLog, type Held, HttpError, pause, serverTime, within } from '#platform';
import { type Dropin, type DropinState, PaymentPlatform } from '#platform/payments';
import { HOUR_MS, inCents, moneyText, randomDigits, uuid } from '#records';
import type { GiftcardCheckout } from '#records/giftcards';
import {
  type CheckoutReply,
  type DetailsRequest,
  isPending,
  type PaymentDetails,
  type PaymentMethods,
  type PaymentResult,
  type SettleRequest,
} from '#records/payment';
import { isPaidDirectly } from '#records/sale';
import { hadTooManyTries, Messages, TOO_MANY_TRIES } from '#ui';
import type { CardIssue } from './card-issue';
import type { CardOrder } from './card-order';
import { initorderdata } from './orderdata';

const CHECKOUT = '/adyCardCheckout';
/**
 * A charge has 30 seconds to answer. After that, each question about it has 8 seconds, with a
 * pause of 2 seconds before the next one.
 */
const CHARGE_PATIENCE_MS = 30_000;
const SETTLE_PATIENCE_MS = 8000;
const ASK_AGAIN_MS = 2000;
const NOT_CHARGED: PaymentResult = { errMsg: 'The payment did not go through. Your card was not charged.' };

/** Takes the payment for a card, and finds out what became of it. */
export class CardPayment {
  private readonly functions = inject(CloudFunctions);
  private readonly platform = inject(PaymentPlatform);
  private readonly failures = inject(FailureLog);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);

  dropin?: Dropin;
  paymethodLoading = false;
  countRetryPayMethod = 0;
  /** A request that may move money is under way. */
  isOnPaying = false;
  /** The connection was lost while paying: nobody knows yet whether the card was charged. */
  isUndecided = false;

  constructor(
    private readonly order: CardOrder,
    private readonly issue: CardIssue,
    private readonly held: Held,
  ) {}

  /**
   * Null unless the shop is paid directly and its terminal settings name a store. The list of
   * methods and the charge both use it, so they agree on the store.
   */
  private get store() {
    const { shopdata } = this.order;
    return (isPaidDirectly(shopdata) && shopdata.EFTPOS?.detail?.storeName) || null;
  }

  private get shopname() {
    return this.order.shopdata.name || 'no shopname';
  }

  /** Mounts a drop-in for this many dollars. */
  async checkWebPaymethod(dollars: number) {
    // The old drop-in goes first, as the new one is mounted in the same element and for its own
    // amount.
    this.unmount();
    this.paymethodLoading = true;
    try {
      const body = { store: this.store ?? undefined };
      const methods = await loadPaymentMethods(this, this.held, () => this.functions.post('/adyGetPayMethod', body));
      this.dropin = methods ? await this.held.latest('loading', this.createDropin(dollars, methods)) : undefined;
      this.dropin?.mount('#giftcard-dropin');
    } catch (error) {
      // An error ends like an empty list of methods: no drop-in, and the alert below.
      console.warn('The drop-in could not be shown.', error);
      this.dropin = undefined;
    }
    this.paymethodLoading = false;
    if (!this.dropin) void this.messages.alert(NO_METHODS);
  }

  /** A payment that waits for the bank's check ends with its drop-in: only that could finish it. */
  unmount() {
    this.held.release('loading');
    this.dropin?.unmount();
    this.dropin = undefined;
  }

  private createDropin(dollars: number, methods: PaymentMethods) {
    // An address learned from the drop-in only fills an empty one; what the buyer has typed is
    // kept.
    const checkout = { shopname: this.shopname, learnEmail: (email = '') => (this.order.emailAddress ||= email) };
    return this.platform.createDropin(
      {
        ...dropinSettings(checkout, dollars, methods),
        onSubmit: state => void (state.isValid && this.whilePaying(() => this.initiatePayment(state, dollars))),
        onAdditionalDetails: ({ data }) => void this.whilePaying(() => this.sendDetails(data)),
        onError: () => {
          void this.messages.alert(NOT_PROCESSED);
          // While a request is under way the drop-in is not made ready again, or it would invite a
          // second payment.
          if (!this.isOnPaying) this.dropin?.setStatus('ready');
        },
      },
      {
        showRemovePaymentMethodButton: false,
        openFirstPaymentMethod: true,
        openFirstStoredPaymentMethod: false,
        onDisableStoredPaymentMethod: () => undefined,
        onReady: () => undefined,
      },
    );
  }

  /** A second press while the first is under way does nothing. */
  private async whilePaying(request: () => Promise<CheckoutReply>) {
    if (this.isOnPaying) return;
    this.isOnPaying = true;
    this.order.process = 'isOnPaying';
    const reply = await this.held.latest('paying', request());
    // Cleared before the reply is handled: a bank's check started there comes back through
    // `onAdditionalDetails`, and would be dropped if the flag were still set.
    this.isOnPaying = false;
    await this.handleServerResponse(reply);
  }

  private async initiatePayment({ data }: DropinState, dollars: number) {
    // Methods other than 'scheme' wait first. The order is read only afterwards, so an address
    // that `learnEmail` fills in meanwhile still gets into the request.
    if (data.paymentMethod.type !== 'scheme') await pause(WALLET_EMAIL_MS);
    const { shopkey, shopdata, emailAddress, dedication } = this.order;
    const giftcard = { uuid: uuid(), code: randomDigits(3), ...dedication };
    // `sendDetails` asks with this uuid, and `sendEGiftCard` later mails the card under it, so
    // both values must be those of the latest attempt.
    Object.assign(this.issue, { giftcardUUID: giftcard.uuid, verificationGiftcardCode: giftcard.code });
    // Saved before the request goes out; a page lost during the charge would otherwise leave no
    // trace for `tellEarlier`.
    this.storage.save(deviceKeys.giftcardInPayment, { id: giftcard.uuid, dollars, time: Date.now() });
    const orderdata = initorderdata(shopkey, shopdata, dollars, dedication);
    // The amount is the one the drop-in was made for, so the buyer is charged what it showed: 12.5
    // dollars go out as 1250 cents.
    const statedata = { ...data, orderdata, amount: inCents(dollars), shopperEmail: data.shopperEmail || emailAddress };
    return this.send(giftcard.uuid, { statedata, orderdata, savedCardRef: null, store: this.store, giftcard });
  }

  private sendDetails(statedata: PaymentDetails) {
    const id = this.issue.giftcardUUID ?? '';
    // The details would let a reader finish the payment, so only their names are logged.
    void this.failures.record('notice', { createdDate: serverTime(), state: { details: Object.keys(statedata.details) } });
    return this.send(id, { id, attempt: id, statedata });
  }

  /** A request that fails is no answer, for the card may have been charged all the same. */
  private async send(id: string, body: GiftcardCheckout | DetailsRequest): Promise<CheckoutReply> {
    const reply = await within(CHARGE_PATIENCE_MS, this.functions.post<CheckoutReply>(CHECKOUT, body)).catch((error: unknown) => {
      // Too many tries count as an answer, so nothing is asked afterwards.
      if (hadTooManyTries(error)) return { resPayment: { errMsg: TOO_MANY_TRIES } };
      // An error response may still carry a `resPayment` in its body, and is then taken as the
      // answer. A timeout or a lost connection gives `undefined` and leads to `settle`.
      return error instanceof HttpError ? (error.body as CheckoutReply | undefined) : undefined;
    });
    return reply?.resPayment ? reply : this.settle({ id, attempt: id, settle: true });
  }

  /** Asks until it is known what became of the payment: a buyer who is told of a failure would pay for a second card. */
  private async settle(question: SettleRequest): Promise<CheckoutReply> {
    const ask = () => within(SETTLE_PATIENCE_MS, this.functions.post<CheckoutReply>(CHECKOUT, question)).catch(() => undefined);
    // The first question is asked quietly. The buyer is alerted only if that one fails as well.
    let reply = await ask();
    if (!reply) {
      this.isUndecided = true;
      const notice = this.messages.alert(NOT_CONFIRMED);
      // Only a reply ends the loop. Until then `whilePaying` keeps `isOnPaying` set, so no second
      // payment can start from this drop-in.
      while (!reply) {
        await this.held.wait('settling', ASK_AGAIN_MS);
        reply = await ask();
      }
      notice.dismiss();
      this.isUndecided = false;
    }
    // A reply without a `resPayment` means that no payment came of the request.
    return reply.resPayment ? reply : { resPayment: NOT_CHARGED };
  }

  /** Whoever has lost the page while paying does not know that the card is bought, and would pay for a second one. */
  async tellEarlier() {
    const earlier = await this.storage.get(deviceKeys.giftcardInPayment);
    // A note older than `HOUR_MS` is not asked about.
    if (!earlier || Date.now() - earlier.time > HOUR_MS) return;
    const { id, dollars } = earlier;
    const { resPayment: res } = await this.held.latest('earlier', this.settle({ id, attempt: id, settle: true }));
    // A pending payment keeps its note, so the buyer's next visit asks again.
    if (!isPending(res)) this.storage.save(deviceKeys.giftcardInPayment, null);
    const card = `Your gift card of ${moneyText(dollars)}`;
    const bought = { header: 'Purchase successful', message: `${card} is paid, and is mailed to its recipient.` };
    const waiting = { header: 'Pending', message: `${card} is mailed to its recipient as soon as the bank agrees.` };
    const notice = res?.resultCode === 'Authorised' ? bought : isPending(res) ? waiting : noticeOf(res);
    if (notice) void this.messages.alert(notice);
  }

  private async handleServerResponse({ resPayment: res, shopperRef }: CheckoutReply) {
    // The note also stays while the bank's check is open, because the payment can still go through
    // after the page is lost.
    if (!isPending(res) && !res?.action) this.storage.save(deviceKeys.giftcardInPayment, null);
    if (res?.resultCode === 'Authorised') {
      // Set before the call, since `sendEGiftCard` reads it for the card's `paymentInfo`.
      this.issue.shopperRef = shopperRef;
      return this.issue.sendEGiftCard();
    }
    // A pending payment stays at 'isOnPaying', so the buyer is not led back to paying.
    if (!isPending(res)) this.order.process = 'pay';
    if (res?.action) return this.dropin?.handleAction(res.action);

    showStanding(this.dropin, res);
    const notice = noticeOf(res);
    if (notice) void this.messages.alert(notice);
    // Only the general failure is logged; other notices, such as a refusal with its own text, are
    // just shown.
    if (notice === FAILED) void this.failures.record('opError', { res, createdDate: serverTime(), shopname: this.shopname });
  }
}
