import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { type CardOpener, stripeModal } from '#ordering/cart';
import { CloudFunctions, type Held, HttpError, within } from '#platform';
import { appleCardOf, ApplePay, type CardSource } from '#platform/payments';
import { twoDigits } from '#records';
import { Dialogs, Messages, type Notice } from '#ui';
import type { OrderForm } from './order-form';

const PATIENCE_MS = 30_000;

/** Announces the guest's card. It is charged when the shop confirms the order. */
export class Paying implements CardOpener {
  private readonly gv = inject(GlobalVarService);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly applePay = inject(ApplePay);

  /** The order for which the functions hold a card, and the total agreed to. */
  private announced?: { id: string; total: number };

  constructor(
    private readonly form: OrderForm,
    private readonly held: Held,
  ) {}

  /** True once the functions hold a card for the cart as it is. One that they hold already is not asked for again. */
  async pay(): Promise<boolean> {
    if (!this.isAnnounced()) await (this.form.payment === 'applepay' ? this.payWithApplePay() : this.showstripe());
    return this.isAnnounced();
  }

  private isAnnounced() {
    const { entry } = this.form;
    const order = entry && this.form.draftOf(entry);
    return !!order && this.announced?.id === order.id && this.announced.total === order.total;
  }

  showstripe() {
    return this.dialogs.open(this.held, stripeModal, { p: this, username: this.form.name });
  }

  payWithToken({ id, card }: CardSource, loading: Notice) {
    const expired = `${twoDigits(card.exp_month)}/${card.exp_year}`;
    return this.announce({ token: id, brand: card.brand, last4: card.last4, expired }, loading);
  }

  async payWithApplePay() {
    const { applePay, form } = this;
    if (!form.entry) return;
    if (!(await applePay.canMakePayments())) return this.tell('Apple Pay unavailable', 'Failed to lauch apple pay.');

    const { items, surchargeAmount } = form.caltotal(form.entry);
    if (items <= 0) return this.tell('Request error', 'Something went wrong with yoru request.');
    const approved = await applePay.makePaymentRequest('SERVORA', items + surchargeAmount).catch(() => undefined);
    let failure: [string, string] = ['Apple Pay cancelled', 'Disconnected with Apple Pay.'];
    try {
      if (approved && (await this.announce(appleCardOf(approved), this.messages.loading('Processing..'))))
        return await applePay.completeLastTransaction('success');
      if (approved) failure = ['Payment failed (ErrCode#3)', 'Something went wrong with card infomation.'];
    } catch (error) {
      console.warn('The Apple Pay token could not be sent.', error);
      failure = ['Apple Pay failed', 'Something went wrong with Apple Pay.'];
    }
    await applePay.completeLastTransaction('failure');
    this.tell(...failure);
  }

  private async announce(card: object, loading: Notice): Promise<boolean> {
    const { gv, form } = this;
    const order = form.entry && form.draftOf(form.entry);
    const payer = { uid: gv.user?.uid ?? null, name: form.name, email: gv.user?.email ?? null, phone: form.contact };
    const sending = this.functions.post('/pintent', { ...card, ...payer, orderkey: order?.id, amount: order?.total }, { relay: true });
    let reason = 'Faile to complete the payment. Timeout.';
    const accepted = await within(PATIENCE_MS, sending).catch(error => {
      console.warn('The card was not announced.', error);
      // Another card or a larger order helps, and no other try.
      if (error instanceof HttpError && error.status === 400) reason = error.message;
    });
    loading.dismiss();
    if (accepted) this.announced = order;
    else this.tell('Payment failed (ErrCode#5)', reason);
    return !!accepted;
  }

  private tell(subHeader: string, message: string) {
    void this.messages.alert({ subHeader, message, buttons: ['Ok'] });
  }
}
