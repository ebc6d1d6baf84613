/*
 * Plays the wallets without a real one, with test cards chosen on a local sheet. The chosen card's
 * name serves as the payment method's id, and `confirmCardPayment` later decides by that name how
 * the payment goes. A payment that passes is reported to the functions. `localApplePayment` uses
 * the same sheet, but gives its result in the form of Apple's.
 */
import { Component, Input, type Injector } from '@angular/core';
import { inCents, moneyText, randomKey } from '#records';
import { type TestCard, testCards } from '#records/payment';
import { CloudFunctions } from '../../functions';
import { Shell } from '../../shell/shell';
import { draw } from '../draw';
import type { ApplePayment } from './apple-pay';
import { askOnSheet } from './local-sheet.component';
import type { WalletConfirmation, WalletService, WalletTotal } from './wallet';

const WALLET_EMAIL = 'wallet@example.com';

@Component({
  selector: 'app-local-wallet-button',
  template: '<button type="button" (click)="tapped()">Pay with test wallet</button>',
  styles: `
    button {
      width: 100%;
      height: 50px;
      border-radius: var(--sv-r);
      font: 650 var(--sv-m) var(--ion-font-family);
      color: var(--ion-color-black-contrast);
      background: var(--ion-color-black);
    }
  `,
})
class LocalWalletButton {
  @Input({ required: true }) tapped!: () => void;
}

/**
 * Each button's value is the card's name and its text is what the card does. `moneyText` is given
 * dollars, so 1250 cents go in as 12.5.
 */
const chooseCard = (injector: Injector, { label, cents }: WalletTotal, cards: TestCard[]) =>
  askOnSheet(
    injector,
    label,
    moneyText(cents / 100),
    cards.map(card => [card, testCards[card].does]),
  );

/** Like a real one, it is missing in the shell's web view. */
export function localWallet(injector: Injector): WalletService {
  // The gateway would tell the functions itself.
  const pay = (client_secret: string): Promise<WalletConfirmation> =>
    injector
      .get(CloudFunctions)
      .post('/gatewayEvents', { client_secret })
      .then(
        () => ({ paymentIntent: { status: 'succeeded' } }),
        () => ({ error: { message: 'The gateway cannot be reached.' } }),
      );

  return {
    async mountButton(selector, total, paid) {
      const tapped = async () => {
        const card = await chooseCard(injector, total, ['authorised', 'challenged', 'refused']);
        // After a cancelled sheet `paid` is not called, and the button can be tapped again.
        if (card) paid({ paymentMethod: { id: card, billing_details: { email: WALLET_EMAIL } }, complete: () => undefined });
      };
      return injector.get(Shell).native ? undefined : draw(injector, LocalWalletButton, selector, { tapped });
    },

    async confirmCardPayment(secret, paymentMethod) {
      // The name decides: "refused" fails at once, "challenged" stops at the bank's check, and
      // "authorised" goes on to `pay`. Without a name this is the second call, after a challenge,
      // so the bank's sheet is shown, and cancelling it fails the check.
      if (paymentMethod === 'refused') return { error: { message: 'Your card was declined.' } };
      if (paymentMethod === 'challenged') return { paymentIntent: { status: 'requires_action' } };
      const passed = paymentMethod ?? (await askOnSheet(injector, 'The bank’s check', 'Is this you?', [['approved', 'Approve']]));
      return passed ? pay(secret) : { error: { message: 'The bank’s check failed.' } };
    },
  };
}

export async function localApplePayment(injector: Injector, label: string, amount: number): Promise<ApplePayment> {
  const card = await chooseCard(injector, { label, cents: inCents(amount) }, ['authorised', 'refused', 'cut']);
  // Cancelling has to reject, since callers of `makePaymentRequest` count on that.
  if (!card) throw new Error('The sheet was cancelled.');
  // Encoded because `appleCardOf` decodes it: the card "authorised" comes out there as
  // "pk_authorised".
  return {
    paymentData: btoa(`pk_${card}`),
    paymentMethodDisplayName: `Visa ${testCards[card].number.slice(-4)}`,
    paymentMethodNetwork: 'Visa',
    transactionIdentifier: randomKey(),
  };
}
