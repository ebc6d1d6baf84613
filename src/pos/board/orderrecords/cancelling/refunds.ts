import { inject } from '@angular/core';
import { CloudFunctions } from '#platform';
import { cancelSummary, fullRefund, mostRefundable } from '#pos/entry/cancel';
import type { Docket } from '#pos/orders';
import { type Order, type OrderLine, randomKey, typedAmount } from '#records';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import { insist } from './insist';

/** Giving back an online payment. The function notes each refund on the order. */
export class Refunds extends BoardPart {
  private readonly affunction = inject(CloudFunctions);

  constructor(private readonly day: BoardDay) {
    super();
  }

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
    if (amount && amount <= most) return this.apppartlyrefund(order, answer.values.reason.trim(), amount);

    if (amount) this.screen.presentToast('The refund amount exceed to refundable amount. Please check the refund amount.', 3500);
    else this.screen.presentToast('Please fill in correct amount.');
    return this.cancelapppaidpartly(order);
  }

  async apppartlyrefund(order: Docket, reason: string, amount: number) {
    if (!order.orderinfo.piid) return void this.messages.alert({ message: 'App-Paid refund failed. No payment data found.' });
    const refunded = await this.refund(order, { amount, reason, refundkey: randomKey() });
    if (refunded) this.screen.presentToast(`$${refunded.amount} Refunded App-Paid to customer.`);
  }

  /** For an order that has been cancelled with these lines. */
  async refundRest(order: Order, lines: OrderLine[]) {
    if (await this.refund(order, { amount: fullRefund(order), reason: cancelSummary(lines) }))
      this.screen.presentToast('Refunded App-Paid to customer.');
  }

  private refund({ orderinfo: { piid, orderno, toMerchant } }: Order, request: { amount: number; reason: string; refundkey?: string }) {
    if (toMerchant) {
      const message = "This payment went into the shop's own account. Please refund it on its bill, in the payment history.";
      return void this.messages.alert({ header: `#${orderno} is not refunded yet`, message, backdropDismiss: false });
    }
    const ask = async () => {
      const reply = await this.affunction.call<{ status: string; amount: number }>('refundpay', { piid, ...request });
      if (reply.status !== 'succeeded') throw new Error(`The refund ended as "${reply.status}".`);
      return reply;
    };
    return insist(this.db, this.messages, ask, {
      header: `Refund of #${orderno} not confirmed`,
      message: 'The customer may not have got the money back. "Try again" never refunds twice.',
    });
  }
}
