import { Injectable } from '@angular/core';
import { CloudFunctions, FailureLog } from '#platform';
import { PaymentPlatform } from '#platform/payments';
import { Messages } from '#ui';
import { InterruptedOrder } from './interrupted-order';
import { OpenPayments } from './open-payments';
import { CardFunctionClient } from './card-function-client';
import { StoredCards } from './stored-cards';

/** What all card payments work with. */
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
}
