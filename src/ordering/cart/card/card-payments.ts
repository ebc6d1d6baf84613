import { Injectable } from '@angular/core';
import { CloudFunctions, FailureLog } from '#platform';
import { PaymentPlatform } from '#platform/payments';
import { Messages } from '#ui';
import type { CardCheckout } from '../checkout/card-checkout';
import { CardPayment } from './card-payment';
import { type CardTerms, MAIN_CART } from './card-terms';
import { InterruptedOrder } from './interrupted-order';
import { OpenPayments } from './open-payments';
import { CardFunctionClient } from './card-function-client';
import { StoredCards } from './stored-cards';

/** What all card payments work with. Each cart makes its own `CardPayment` from it. */
@Injectable({ providedIn: 'root' })
export class CardPayments {
  constructor(
    readonly platform: PaymentPlatform,
    readonly functions: CloudFunctions,
    readonly cardFunction: CardFunctionClient,
    readonly open: OpenPayments,
    readonly interrupted: InterruptedOrder,
    readonly storedCards: StoredCards,
    readonly messages: Messages,
    readonly failures: FailureLog,
  ) {}

  of(cart: CardCheckout, terms: CardTerms = MAIN_CART) {
    return new CardPayment(cart, terms, this);
  }
}
