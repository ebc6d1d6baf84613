/*
 * Returns online payments, in part or in full, through the 'refundpay' function. Both kinds pass
 * through the private refund, which turns away payments held in the shop's own account and lets
 * insist repeat the rest until they succeed, are refused or staff give up. arePossible puts the
 * same function a trial question, meant to be asked before an order is cancelled.
 */
import { inject } from '@angular/core';
import { CloudFunctions, errorCode, within } from '#platform';
import { cancelSummary, fullRefund, mostRefundable } from '#pos/entry/cancel';
import type { Docket } from '#pos/orders';
import { type Order, type OrderLine, randomKey, typedAmount } from '#records';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import { insist, isRefusal, PATIENCE_MS } from './insist';

/** Giving back an online payment. The function notes each refund on the order. */
export class Refunds extends BoardPart {
  private readonly affunction = inject(CloudFunctions);

  constructor(private readonly day: BoardDay) {
    super();
  }

  /**
   * Asks again by calling itself after a wrong amount, so the limit is read afresh from the newest
   * order each time. Closing the form ends it.
   */
  async cancelapppaidpartly(order: Docket): Promise<void> {
    const most = mostRefundable(this.day.newest(order));
    const answer = await this.screen.ask('cancel', () =>
      this.messages.form({
        header: 'Refund Partly',
        message: `Max refundable amount:$${most}`,
        fields: {
          reason: { label: 'Enter partly cancel reason', placeholder: 'Enter partly cancel reason', attributes: { maxlength: 300 } },
          amount: { type: 'number', label: 'Enter refund amount (number only)', placeholder: 'Enter refund amount' },
        },
        buttons: ['Close', 'Done'],
      }),
    );
    if (!answer) return;
    const amount = typedAmount(answer.values.amount);
    // With a limit of 25, an amount of 25 is sent, 30 is reported as too much, and 0 counts as not
    // filled in.
    if (amount && amount <= most) return this.apppartlyrefund(order, answer.values.reason.trim(), amount);

    if (amount) this.screen.presentToast('The refund amount exceed to refundable amount. Please check the refund amount.', 3500);
    else this.screen.presentToast('Please fill in correct amount.');
    return this.cancelapppaidpartly(order);
  }

  async apppartlyrefund(order: Docket, reason: string, amount: number) {
    if (!order.orderinfo.piid) return void this.messages.alert({ message: 'App-Paid refund failed. No payment data found.' });
    // The key is made once, outside the repeated request, so each "Try again" sends the same one
    // and belongs to the same refund. A second refund entered by staff gets a new key.
    const refunded = await this.refund(order, { amount, reason, refundkey: randomKey() });
    // No result means the refund was refused, given up or turned away, and staff have already been
    // told.
    if (refunded) this.screen.presentToast(`$${refunded.amount} Refunded App-Paid to customer.`);
  }

  /**
   * Asks before the order is cancelled whether its payment would go back, and says why not. Where nobody can be asked, the order is cancelled,
   * and its refund asked for until it succeeds.
   */
  async arePossible({ orderinfo: { piid, orderno, paid, toMerchant } }: Order) {
    // These cases are answered without asking: no app payment, money in the shop's own account, or
    // no connection.
    if (paid !== 'app-paid' || toMerchant || this.db.offline) return true;
    try {
      // isQuestion marks the call as a check, and no amount is sent.
      const ask = () => within(PATIENCE_MS, this.affunction.call('refundpay', { piid, isQuestion: true }));
      await this.messages.while(ask, 'Processing', { spinner: 'circles' });
      return true;
    } catch (error) {
      // Failures lean towards yes: a timeout or lost connection lets the cancellation go on, while
      // a refusal such as 'functions/permission-denied' shows its message and answers false.
      console.warn('The refund would fail.', error);
      // A payment that nobody knows cannot go back, but its order must not stand for that.
      if (!isRefusal(error) || errorCode(error) === 'functions/not-found') return true;
      const { message } = error as Error;
      await this.messages.alert({ header: `#${orderno} was not cancelled`, message, cssClass: 'red', buttons: ['Close'] });
      return false;
    }
  }

  /** For an order that has been cancelled with these lines. */
  async refundRest(order: Order, lines: OrderLine[]) {
    // The success message depends on a reply, so a refund that was given up does not claim to have
    // gone through.
    if (await this.refund(order, { amount: fullRefund(order), reason: cancelSummary(lines) }))
      this.screen.presentToast('Refunded App-Paid to customer.');
  }

  /**
   * Answers the reply on success and undefined otherwise. For toMerchant it shows where to refund
   * by hand and sends nothing.
   */
  private refund({ orderinfo: { piid, orderno, toMerchant } }: Order, request: { amount: number; reason: string; refundkey?: string }) {
    if (toMerchant) {
      const message = "This payment went into the shop's own account. Please refund it on its bill, in the payment history.";
      return void this.messages.alert({ header: `#${orderno} is not refunded yet`, message, backdropDismiss: false });
    }
    const ask = async () => {
      const reply = await this.affunction.call<{ status: string; amount: number }>('refundpay', { piid, ...request });
      // A reply can arrive without the money having moved. Throwing turns it into a failure, so
      // that insist asks staff whether to try again.
      if (reply.status !== 'succeeded') throw new Error(`The refund ended as "${reply.status}".`);
      return reply;
    };
    return insist(this.db, this.messages, ask, {
      header: `Refund of #${orderno} not confirmed`,
      message: 'The customer may not have got the money back. "Try again" never refunds twice.',
    });
  }
}
