import { inject, Injectable } from '@angular/core';
import { CloudFunctions, Database, HttpError, within } from '#platform';
import { orderPath } from '#records';
import type { OrderRefusal } from '#records/sale';
import type { CheckoutReply, CheckoutRequest, DetailsRequest, SettleRequest } from '#records/payment';
import { refusalIn } from '../checkout/refusal';
import type { OpenPayment } from './open-payment';

/** After this long without an answer, the payment is asked after. */
const CHARGE_PATIENCE_MS = 30_000;
const SETTLE_PATIENCE_MS = 8000;
/** No request is on its way for longer. */
const IN_FLIGHT_MS = 120_000;

/** With neither a reply nor a refusal, nobody knows whether money has moved. */
export interface PaymentOutcome {
  reply?: CheckoutReply;
  refusal?: OrderRefusal;
  /** There is no order so far, but the request may still arrive. */
  provisional?: boolean;
}

/** Talks to the card function. A request that fails is no answer, for the card may have been charged all the same. Nothing here fails. */
@Injectable({ providedIn: 'root' })
export class CardFunctionClient {
  private readonly functions = inject(CloudFunctions);
  private readonly db = inject(Database);

  async send(payment: OpenPayment, body: CheckoutRequest | DetailsRequest): Promise<PaymentOutcome> {
    let reply: CheckoutReply | undefined;
    try {
      reply = await within(CHARGE_PATIENCE_MS, this.functions.post<CheckoutReply>(payment.path, body));
    } catch (error) {
      const refusal = refusalIn(error);
      if (refusal) return { refusal };
      if (error instanceof HttpError) reply = error.body as CheckoutReply | undefined;
    }
    return reply?.resPayment ? { reply } : this.settle(payment);
  }

  /** Finds out what became of a payment, and calls it off if it has not charged yet. */
  async settle(payment: OpenPayment): Promise<PaymentOutcome> {
    const question: SettleRequest = { id: payment.request.id, attempt: payment.attempt, settle: true };
    const reply = await within(SETTLE_PATIENCE_MS, this.functions.post<CheckoutReply>(payment.path, question)).catch(() => undefined);
    return reply ? { reply } : this.lookForOrder(payment).catch(() => ({}));
  }

  private async lookForOrder({ request: { id }, startedAt, told }: OpenPayment): Promise<PaymentOutcome> {
    const order = await within(SETTLE_PATIENCE_MS, this.db.get(orderPath(id), { serverOnly: true }));
    if (order) {
      const { shortno, paid } = order.orderinfo;
      return { reply: { id, shortno, resPayment: paid === 'app-paid' ? { resultCode: 'Authorised' } : undefined } };
    }
    if (told === 'pending') return { reply: { resPayment: { resultCode: 'Pending' } } };
    return { reply: {}, provisional: Date.now() - startedAt < IN_FLIGHT_MS };
  }
}
