/*
 * Connects the card field and the wallet button to Stripe's script. Both entry points load the
 * script first, then make a gateway object with the publishable key and return functions that keep
 * hold of it. Card details stay in the gateway's field, and the caller receives just a source or
 * an error. For the wallet, a payment request carries the total and reports the chosen card to the
 * caller.
 */
import type { Environment } from '../../environment';
import { loadScript } from '../load-script';
import type { CardEntry, CardSource } from './card-gateway';
import type { WalletConfirmation, WalletPayment, WalletService } from './wallet';

interface Field {
  mount(selector: string): void;
  on(event: 'change', listener: (change: { error?: { message: string } }) => void): void;
  destroy(): void;
}

interface WalletRequest {
  canMakePayment(): Promise<object | null>;
  on(event: 'paymentmethod', listener: (payment: WalletPayment) => void): void;
}

/** What the gateway's script defines. */
declare const Stripe: (publishableKey: string) => {
  elements(): { create(kind: 'card' | 'paymentRequestButton', options: { style: object; paymentRequest?: WalletRequest }): Field };
  paymentRequest(options: object): WalletRequest;
  confirmCardPayment(secret: string, data?: { payment_method: string }, options?: { handleActions: boolean }): Promise<WalletConfirmation>;
  createPaymentMethod(data: { type: 'card'; card: Field }): Promise<{ paymentMethod?: CardSource; error?: { message: string } }>;
};

/** The field is a frame of the gateway's, which the theme does not reach. */
const style = { base: { fontSize: '16px' }, invalid: { color: '#cf2a1a' } };

export async function vendorCardField(
  { gatewayScript, gatewayKey }: Environment['payments'],
  selector: string,
  complain: (message?: string) => void,
): Promise<CardEntry> {
  // `Stripe` is a global that the script defines, so calling it before this has ended would throw.
  await loadScript(gatewayScript);
  const gateway = Stripe(gatewayKey);
  const field = gateway.elements().create('card', { style });
  field.mount(selector);
  // A change without an error passes undefined, which clears the earlier complaint.
  field.on('change', ({ error }) => complain(error?.message));
  return {
    async createSource() {
      // The gateway's payment method is handed on under the name `source`. The error is returned
      // rather than thrown, so callers have to look at it.
      const { paymentMethod: source, error } = await gateway.createPaymentMethod({ type: 'card', card: field });
      return { source, error };
    },
    destroy: () => field.destroy(),
  };
}

export async function vendorWallet({ gatewayScript, gatewayKey }: Environment['payments']): Promise<WalletService> {
  await loadScript(gatewayScript);
  const gateway = Stripe(gatewayKey);
  return {
    async mountButton(selector, { label, cents }, pay) {
      const payer = { requestPayerName: false, requestPayerEmail: false };
      // The gateway counts in the smallest unit, so `cents` goes in unconverted: 1250 is $12.50.
      const paymentRequest = gateway.paymentRequest({ country: 'AU', currency: 'aud', total: { label, amount: cents }, ...payer });
      // Has to be awaited before the button is made: null means that there is no wallet to pay
      // with, and then nothing is mounted.
      if (!(await paymentRequest.canMakePayment())) return undefined;
      const button = gateway
        .elements()
        .create('paymentRequestButton', { paymentRequest, style: { paymentRequestButton: { height: '50px' } } });
      // Listening starts before the button can be tapped, so no payment is missed.
      paymentRequest.on('paymentmethod', pay);
      button.mount(selector);
      return () => button.destroy();
    },
    // `handleActions: false` keeps the gateway from opening the bank's check while the wallet's
    // sheet still waits to be completed.
    confirmCardPayment: (secret, payment_method) =>
      payment_method
        ? gateway.confirmCardPayment(secret, { payment_method }, { handleActions: false })
        : gateway.confirmCardPayment(secret),
  };
}
