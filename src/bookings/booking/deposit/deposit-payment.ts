import { inject } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import {
  CloudFunctions,
  Database,
  DeviceStorage,
  errorCode,
  errorText,
  FailureLog,
  type Held,
  keepWatchingDoc,
  serverTime,
  within,
} from '#platform';
import { appleCardOf, ApplePay, type CardSource, Wallet, type WalletPayment } from '#platform/payments';
import { type Booking, bookingPath, HOUR_MS, type KeyedBooking, numberMark, roleAt, twoDigits } from '#records';
import { type SavedCard, savedCardPath } from '#records/account';
import { type Deposit, type DepositAnswer, partySize, type WalletAnswer } from '#records/bookings';
import { Dialogs, hadTooManyTries, modal, type Notice, TOO_MANY_TRIES } from '#ui';
import { bookingMessages } from '../../messages';

/** A finished booking under the id that it will have. The functions charge once for each id, and write the booking themselves. */
export interface DepositOrder {
  key: string;
  booking: Booking;
  price: Deposit;
  /** Gives the booking as it is stored: after a lost answer that of an earlier try, under that one's key. */
  paid(stored: KeyedBooking): void;
  /** The shop asks for another deposit by now. */
  outdated(): void;
}

const CHARGE_PATIENCE_MS = 60_000;
const BOOKING_PATIENCE_MS = 8000;
/** Of these the function says why, before any money moves. Called a timeout, they would be tried again and again. */
const REFUSALS: unknown[] = ['functions/permission-denied', 'functions/resource-exhausted', 'functions/failed-precondition'];

const MAY_BE_PAID =
  'Your card may have been charged all the same: your booking then appears here by itself. If you try again here with the same mobile number, you pay only once.';

const reasonOf = (error: unknown) => (hadTooManyTries(error) ? TOO_MANY_TRIES : errorText(error));

/** The cart's card form. Nothing of the cart is fetched before a guest pays. */
export const stripeModal = modal(() => import('#ordering/cart').then(cart => cart.stripeModal.load()), {
  cssClass: 'auto-height entercard',
});

/**
 * The ways to pay a booking's deposit: by a new card, a saved one, Apple Pay or the browser's wallet. The functions charge it.
 * The device notes that it is in payment, until one of these is known:
 * - paid: the functions have written the booking, which is then shown as it is stored;
 * - declined or refused: nothing was charged, and the guest is told why;
 * - changed: nothing was charged either, as the shop asks for another amount by now;
 * - unanswered: it may be paid. The booking shows by itself if it arrives, and a new try by the same guest goes under the same id.
 */
export class DepositPayment {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly storage = inject(DeviceStorage);
  private readonly failures = inject(FailureLog);
  private readonly wallet = inject(Wallet);
  private readonly applePay = inject(ApplePay);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = bookingMessages();

  /** "later" is for staff, who may skip the deposit. */
  payment: 'newcard' | 'existcard' | 'applepay' | 'later' = 'newcard';
  card?: SavedCard;
  readonly paytype = this.applePay.isOffered ? 'apple' : undefined;
  private onpay = false;

  constructor(private readonly held: Held) {}

  /**
   * Finds the saved card. Gives the booking of a payment that a reload or a closed tab has interrupted, if it goes through.
   * Only to who has signed in: anybody else may be the next guest of the device, and has it back once he types the same number.
   */
  async prepare(shopkey: string): Promise<KeyedBooking | undefined> {
    const { user } = this.gv;
    const uid = user?.uid;
    // Staff book for a guest, and many a till is signed in as the owner.
    const isOthers = (user && roleAt(shopkey, user)) || (await this.storage.get(deviceKeys.isShared));
    this.card = uid && !isOthers ? await this.db.get(savedCardPath(uid)).catch(() => undefined) : undefined;
    if (this.card && this.payment === 'newcard') this.payment = 'existcard';
    const begun = uid ? await this.interrupted(shopkey) : undefined;
    return begun && this.written(begun.key, 'interrupted').catch(() => undefined);
  }

  pay(fixed: DepositOrder): Promise<unknown> {
    return this.oneAtATime(async () => {
      const order = await this.resumed(fixed);
      if (order !== fixed && (await this.isBooked(order))) return undefined;
      if (this.payment === 'applepay') return this.payWithApplePay(order);
      return this.payment === 'existcard' ? this.paySavedCard(order) : this.showstripe(order);
    });
  }

  /** The order under the key of a payment that the same guest has begun elsewhere, and whose end this device does not know. */
  private async resumed(order: DepositOrder): Promise<DepositOrder> {
    const { shopkey, contact } = order.booking;
    const begun = await this.interrupted(shopkey);
    const isTheirs = begun?.guest !== undefined && begun.guest === numberMark(contact) && begun.key !== order.key;
    return isTheirs ? { ...order, key: begun.key } : order;
  }

  private async interrupted(shopkey: string) {
    const begun = await this.storage.get(deviceKeys.bookingInPayment);
    const isRecent = !!begun && begun.shopkey === shopkey && begun.uid === this.gv.user?.uid && Date.now() - begun.time < HOUR_MS;
    return isRecent ? begun : undefined;
  }

  private async isBooked(order: DepositOrder) {
    const reading = this.db.get(bookingPath(order.key), { serverOnly: true });
    const stored = await within(BOOKING_PATIENCE_MS, reading).catch(() => undefined);
    if (stored) this.storage.save(deviceKeys.bookingInPayment, null);
    if (stored) order.paid({ ...stored, key: order.key });
    return !!stored;
  }

  private async oneAtATime(pay: () => Promise<unknown>) {
    if (this.onpay) return;
    this.onpay = true;
    await pay().finally(() => (this.onpay = false));
  }

  private showstripe(order: DepositOrder) {
    const p = { payWithToken: (source: CardSource, loading: Notice) => this.payWithToken(order, source, loading) };
    return this.dialogs.open(this.held, stripeModal, { p, username: this.gv.user?.name ?? null });
  }

  private async payWithToken(order: DepositOrder, { id, card }: CardSource, loading: Notice) {
    const expired = `${twoDigits(card.exp_month)}/${card.exp_year}`;
    return !!(await this.directpay(order, { type: 'token', token: id, brand: card.brand, last4: card.last4, expired }, loading));
  }

  private paySavedCard(order: DepositOrder) {
    return this.directpay(order, { type: 'token', cid: this.card?.cid, pmid: this.card?.pmid });
  }

  private async payWithApplePay(order: DepositOrder) {
    if (!(await this.applePay.canMakePayments())) return this.tell('Apple Pay unavailable', 'Failed to lauch apple pay.');
    const failure = await this.payInSheet(order).catch(error => {
      console.warn('The Apple Pay token could not be sent.', error);
      return ['Apple Pay failed', 'Something went wrong with Apple Pay.'];
    });
    await this.applePay.completeLastTransaction(failure ? 'failure' : 'success');
    if (failure?.length) this.tell(failure[0], failure[1]);
  }

  /** Gives what to tell the guest when the deposit was not paid; no words where he has been told that nobody knows yet. */
  private async payInSheet(order: DepositOrder): Promise<string[] | undefined> {
    const request = this.applePay.makePaymentRequest(`${order.booking.shopname} Deposit`, order.price.charge / 100);
    const approved = await request.catch(() => undefined);
    if (!approved) return ['Apple Pay cancelled', 'Disconnected with Apple Pay.'];
    const card = await request.then(appleCardOf).catch(() => undefined);
    if (!card) return ['Request error', 'Something went wrong with yoru request.'];
    const paid = await this.payWithAppleToken(order, card);
    if (paid === undefined) return [];
    return paid ? undefined : ['Payment failed #3', 'Something went wrong with card infomation.'];
  }

  private payWithAppleToken(order: DepositOrder, card: ReturnType<typeof appleCardOf>) {
    return this.directpay(order, card);
  }

  /** `fixOrder` tells the guest itself when the form is not complete. */
  payWithWallet(event: WalletPayment, fixOrder: () => DepositOrder | undefined): Promise<unknown> {
    return this.oneAtATime(async () => {
      const fixed = fixOrder();
      if (!fixed) return event.complete('fail');
      const order = await this.resumed(fixed);
      const { booking, price } = order;
      const email = booking.email || event.paymentMethod.billing_details?.email || '';
      const desc = `${booking.shopname} Deposit (${partySize(booking)} person)`;
      const request = { amount: price.charge / 100, currency: 'aud', desc, email: email || null };
      // The wallet's sheet is closed once, by what was known first.
      let isOpen = true;
      const complete: WalletPayment['complete'] = status => {
        if (isOpen) event.complete(status);
        isOpen = false;
      };
      try {
        await this.confirmInWallet({ ...order, booking: { ...booking, email } }, request, { paymentMethod: event.paymentMethod, complete });
      } catch (error) {
        complete('fail');
        this.messages.toast(`An error occurred during the payment process: ${reasonOf(error)}`, { duration: 5000 });
        void this.failures.record('error', {
          createdDate: serverTime(),
          function: 'checkWebPaymethod',
          page: 'booking',
          data: { ...request, email, payment_method: event.paymentMethod.id },
          error: errorText(error),
        });
      }
    });
  }

  private async confirmInWallet(order: DepositOrder, request: object, { paymentMethod, complete }: WalletPayment) {
    const answer = await this.call<WalletAnswer>('bookdirectPay', request, order);
    const failure = (type: string, message: string) => {
      void this.failures.record('payerror', {
        type,
        client: this.gv.clientinfo ?? 'null',
        shop: order.booking.shopname,
        item: [{ name: 'Booking Deposit' }],
        clientTime: new Date(),
        desc: null,
        rst: answer.result ?? '-',
      });
      return new Error(message);
    };
    if (answer.result === 'changed') {
      complete('fail');
      return this.tellChanged(order);
    }
    // Otherwise an earlier try has paid already.
    if (answer.result !== 'success') {
      if (!answer.client_secret) throw failure('no client_secret', 'Client Secret is missing');
      const first = await this.wallet.confirmCardPayment(answer.client_secret, paymentMethod.id);
      if (first.error) throw failure('confirmResult err1', 'Payment confirmation failed');
      complete('success');
      if (first.paymentIntent?.status === 'requires_action' && (await this.wallet.confirmCardPayment(answer.client_secret)).error) {
        await this.messages.toast('Please use different pay method.').closed;
        throw failure('confirmResult Require Action err', 'Payment failed');
      }
    }
    complete('success');
    await this.messages.while(this.finish(order), 'Processing..');
  }

  // The charge

  /** Gives whether the deposit is paid, if that is known, and tells the guest when it is not. */
  private async directpay(
    order: DepositOrder,
    method: object,
    loading: Notice = this.messages.loading('Processing..'),
  ): Promise<boolean | undefined> {
    const { name, email, contact: phone } = order.booking;
    const amount = order.price.charge / 100;
    const request = { ...method, chargefor: 'booking', amount, uid: this.gv.user?.uid ?? null, name, email, phone };
    let refusal: string | undefined;
    const answer = await this.call<DepositAnswer>('directpay', request, order).catch(error => {
      console.warn('The deposit was not taken.', error);
      if (REFUSALS.includes(errorCode(error))) refusal = reasonOf(error);
    });
    if (answer?.result === 'success') await this.finish(order);
    loading.dismiss();

    if (answer?.result === 'success') return true;
    if (answer?.result === 'changed') this.tellChanged(order);
    else if (answer?.result === 'failed')
      this.tell('Payment failed', 'Your card reject to pay. Please check your card balance or try later.');
    else if (refusal) {
      // No card changes that. The form does, and a phone's screen is full of the card.
      this.dialogs.dismiss(this.held, stripeModal);
      this.tell('Payment failed', `${refusal} Nothing was charged.`);
    } else {
      this.tellUnanswered(order);
      return undefined;
    }
    return false;
  }

  private async call<Answer extends DepositAnswer | WalletAnswer>(name: string, request: object, { key, booking }: DepositOrder) {
    this.held.release('late');
    const guest = numberMark(booking.contact);
    this.storage.save(deviceKeys.bookingInPayment, { shopkey: booking.shopkey, key, uid: this.gv.user?.uid, guest, time: Date.now() });
    const answer = await within(CHARGE_PATIENCE_MS, this.functions.call<Answer>(name, { ...request, bookingkey: key, booking }));
    // Another tab would book under the same id, and only one of the two bookings be made.
    if (answer.result === 'failed' || answer.result === 'changed') this.storage.save(deviceKeys.bookingInPayment, null);
    return answer;
  }

  /** What is stored counts: after a lost answer it is the booking of the first try. It is paid for even if it cannot be read now. */
  private async finish(order: DepositOrder) {
    const { key, booking, price } = order;
    order.paid(await this.written(key, 'booking').catch(() => ({ ...booking, key, depositamount: price.deposit / 100 })));
  }

  /** The booking that the functions write once it is paid for. */
  private async written(key: string, watch: string): Promise<KeyedBooking> {
    const written = new Promise<Booking>(resolve =>
      this.held.open(watch, () => keepWatchingDoc(this.db, bookingPath(key), { next: stored => stored && resolve(stored) })),
    );
    const booking = await within(BOOKING_PATIENCE_MS, written).finally(() => this.held.release(watch));
    this.storage.save(deviceKeys.bookingInPayment, null);
    return { ...booking, key };
  }

  private tellUnanswered({ key, paid }: DepositOrder) {
    const failure = this.messages.alert({
      header: 'Payment failed #5',
      message: `Failed to complete the payment. Timeout. ${MAY_BE_PAID}`,
      buttons: ['Ok'],
    });
    const arrived = (stored: Booking) => {
      this.held.release('late');
      failure.dismiss();
      this.dialogs.dismiss(this.held, stripeModal);
      this.storage.save(deviceKeys.bookingInPayment, null);
      paid({ ...stored, key });
    };
    this.held.open('late', () => keepWatchingDoc(this.db, bookingPath(key), { next: stored => stored && arrived(stored) }));
  }

  private tellChanged(order: DepositOrder) {
    this.dialogs.dismiss(this.held, stripeModal);
    order.outdated();
    this.tell('The deposit has changed', 'Nothing was charged. Please look at the new amount and try again.');
  }

  private tell(header: string, message: string) {
    void this.messages.alert({ header, message, buttons: ['Ok'] });
  }
}
