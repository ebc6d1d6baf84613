import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, errorText, FailureLog, type Held, serverTime } from '#platform';
import { appleCardOf, ApplePay, type CardSource, Wallet, type WalletPayment } from '#platform/payments';
import { twoDigits } from '#records';
import { type SavedCard, savedCardPath } from '#records/account';
import { partySize, type WalletAnswer } from '#records/bookings';
import { Dialogs, type Notice } from '#ui';
import { bookingMessages } from '../../messages';
import { type Charging, type DepositOrder, stripeModal } from './charging';

/** The ways to pay a booking's deposit: by a new card, a saved one, Apple Pay or the browser's wallet. */
export class DepositPayment {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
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

  constructor(
    private readonly charging: Charging,
    private readonly held: Held,
  ) {}

  /** Finds the saved card. Gives the payment that a reload of this tab has interrupted, with its booking if it goes through. */
  async prepare(shopkey: string) {
    const uid = this.gv.user?.uid;
    this.card = uid ? await this.db.get(savedCardPath(uid)).catch(() => undefined) : undefined;
    if (this.card && this.payment === 'newcard') this.payment = 'existcard';
    return this.charging.interrupted(shopkey);
  }

  pay(order: DepositOrder): Promise<unknown> {
    return this.oneAtATime(() => {
      if (this.payment === 'applepay') return this.payWithApplePay(order);
      return this.payment === 'existcard' ? this.paySavedCard(order) : this.showstripe(order);
    });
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

  private payWithToken(order: DepositOrder, { id, card }: CardSource, loading: Notice) {
    const expired = `${twoDigits(card.exp_month)}/${card.exp_year}`;
    return this.charging.directpay(order, { type: 'token', token: id, brand: card.brand, last4: card.last4, expired }, loading);
  }

  private paySavedCard(order: DepositOrder) {
    return this.charging.directpay(order, { type: 'token', cid: this.card?.cid, pmid: this.card?.pmid });
  }

  private async payWithApplePay(order: DepositOrder) {
    if (!(await this.applePay.canMakePayments())) return this.charging.tell('Apple Pay unavailable', 'Failed to lauch apple pay.');
    const failure = await this.payInSheet(order).catch(error => {
      console.warn('The Apple Pay token could not be sent.', error);
      return ['Apple Pay failed', 'Something went wrong with Apple Pay.'];
    });
    await this.applePay.completeLastTransaction(failure ? 'failure' : 'success');
    if (failure) this.charging.tell(failure[0], failure[1]);
  }

  /** Gives what to tell the guest when the deposit was not paid. */
  private async payInSheet(order: DepositOrder): Promise<string[] | undefined> {
    const request = this.applePay.makePaymentRequest(`${order.booking.shopname} Deposit`, order.price.charge / 100);
    const approved = await request.catch(() => undefined);
    if (!approved) return ['Apple Pay cancelled', 'Disconnected with Apple Pay.'];
    const card = await request.then(appleCardOf).catch(() => undefined);
    if (!card) return ['Request error', 'Something went wrong with yoru request.'];
    return (await this.payWithAppleToken(order, card)) ? undefined : ['Payment failed #3', 'Something went wrong with card infomation.'];
  }

  private payWithAppleToken(order: DepositOrder, card: ReturnType<typeof appleCardOf>) {
    return this.charging.directpay(order, card);
  }

  /** `fixOrder` tells the guest itself when the form is not complete. */
  payWithWallet(event: WalletPayment, fixOrder: () => DepositOrder | undefined): Promise<unknown> {
    return this.oneAtATime(async () => {
      const order = fixOrder();
      if (!order) return event.complete('fail');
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
        this.messages.toast(`An error occurred during the payment process: ${errorText(error)}`, { duration: 5000 });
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
    const answer = await this.charging.call<WalletAnswer>('bookdirectPay', request, order);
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
      return this.charging.tellChanged(order);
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
    await this.messages.while(this.charging.finish(order), 'Processing..');
  }
}
