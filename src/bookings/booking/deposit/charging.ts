import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, Database, errorCode, errorText, type Held, keepWatchingDoc, type StorageKey, TabStorage, within } from '#platform';
import { type Booking, bookingPath } from '#records';
import type { Deposit, DepositAnswer } from '#records/bookings';
import { Dialogs, modal, type Notice } from '#ui';
import { bookingMessages } from '../../messages';

/** A finished booking under the id that it will have. The functions charge once for each id, and write the booking themselves. */
export interface DepositOrder {
  key: string;
  booking: Booking;
  price: Deposit;
  paid(stored: Booking): void;
  /** The shop asks for another deposit by now. */
  outdated(): void;
}

const CHARGE_PATIENCE_MS = 60_000;
const BOOKING_PATIENCE_MS = 8000;
/** Of these the function says why, before any money moves. Called a timeout, they would be tried again and again. */
const REFUSALS: unknown[] = ['functions/permission-denied', 'functions/resource-exhausted'];
const IN_PAYMENT: StorageKey<{ shopkey: string; key: string; uid?: string }> = { name: 'bookingInPayment' };

/** The cart's card form. Nothing of the cart is fetched before a guest pays. */
export const stripeModal = modal(() => import('#ordering/cart').then(cart => cart.stripeModal.load()), {
  cssClass: 'auto-height entercard',
});

/**
 * Has the functions charge a deposit. The tab notes that it is in payment, until one of these is known:
 * - paid: the functions have written the booking, which is then shown as it is stored;
 * - declined or refused: nothing was charged, and the guest is told why;
 * - changed: nothing was charged either, as the shop asks for another amount by now;
 * - unanswered: it may be paid. The booking shows by itself if it arrives, and a new try goes under the same id.
 */
export class Charging {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly tab = inject(TabStorage);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = bookingMessages();

  constructor(private readonly held: Held) {}

  /** The payment that a reload of this tab has interrupted, with its booking if it goes through. */
  async interrupted(shopkey: string): Promise<{ key: string; booking: Promise<Booking | undefined> } | undefined> {
    const interrupted = await this.tab.get(IN_PAYMENT);
    if (interrupted?.shopkey !== shopkey || interrupted.uid !== this.gv.user?.uid) return undefined;
    return { key: interrupted.key, booking: this.written(interrupted.key, 'interrupted').catch(() => undefined) };
  }

  /** Gives whether the deposit is paid, and tells the guest when it is not. */
  async directpay(order: DepositOrder, method: object, loading: Notice = this.messages.loading('Processing..')): Promise<boolean> {
    const { name, email, contact: phone } = order.booking;
    const amount = order.price.charge / 100;
    const request = { ...method, chargefor: 'booking', amount, uid: this.gv.user?.uid ?? null, name, email, phone };
    let refusal: string | undefined;
    const answer = await this.call<DepositAnswer>('directpay', request, order).catch(error => {
      console.warn('The deposit was not taken.', error);
      if (REFUSALS.includes(errorCode(error))) refusal = errorText(error);
    });
    if (answer?.result === 'success') await this.finish(order);
    loading.dismiss();

    if (answer?.result === 'success') return true;
    if (answer?.result === 'changed') this.tellChanged(order);
    else if (answer?.result === 'failed')
      this.tell('Payment failed', 'Your card reject to pay. Please check your card balance or try later.');
    else if (refusal) this.tell('Payment failed', `${refusal} Nothing was charged.`);
    else this.tellUnanswered(order);
    return false;
  }

  call<Answer>(name: string, request: object, { key, booking }: DepositOrder) {
    this.held.release('late');
    this.tab.save(IN_PAYMENT, { shopkey: booking.shopkey, key, uid: this.gv.user?.uid });
    return within(CHARGE_PATIENCE_MS, this.functions.call<Answer>(name, { ...request, bookingkey: key, booking }));
  }

  /** What is stored counts: after a lost answer it is the booking of the first try. It is paid for even if it cannot be read now. */
  async finish(order: DepositOrder) {
    const stored = await this.written(order.key, 'booking').catch(() => ({ ...order.booking, depositamount: order.price.deposit / 100 }));
    order.paid(stored);
  }

  /** The booking that the functions write once it is paid for. */
  private async written(key: string, watch: string): Promise<Booking> {
    const written = new Promise<Booking>(resolve =>
      this.held.open(watch, () => keepWatchingDoc(this.db, bookingPath(key), { next: stored => stored && resolve(stored) })),
    );
    const booking = await within(BOOKING_PATIENCE_MS, written).finally(() => this.held.release(watch));
    await this.tab.remove(IN_PAYMENT);
    return booking;
  }

  private tellUnanswered({ key, paid }: DepositOrder) {
    const failure = this.messages.alert({
      header: 'Payment failed #5',
      message: 'Failed to complete the payment. Timeout.',
      buttons: ['Ok'],
    });
    const arrived = (stored: Booking) => {
      this.held.release('late');
      failure.dismiss();
      this.dialogs.dismiss(this.held, stripeModal);
      void this.tab.remove(IN_PAYMENT);
      paid(stored);
    };
    this.held.open('late', () => keepWatchingDoc(this.db, bookingPath(key), { next: stored => stored && arrived(stored) }));
  }

  tellChanged(order: DepositOrder) {
    this.dialogs.dismiss(this.held, stripeModal);
    order.outdated();
    this.tell('The deposit has changed', 'Nothing was charged. Please look at the new amount and try again.');
  }

  tell(header: string, message: string) {
    void this.messages.alert({ header, message, buttons: ['Ok'] });
  }
}
