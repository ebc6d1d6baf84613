/*
 * Takes a card payment through Apple Pay and reshapes the result for the functions. `ApplePay`
 * shows the plug-in's sheet in a native build, and a local one elsewhere. Both give an
 * `ApplePayment`, which `appleCardOf` turns into the card that is sent on. The sheet is told the
 * outcome afterwards, through `completeLastTransaction`.
 */
import { inject, Injectable, Injector } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Cloud } from '../../cloud';
import { Shell } from '../../shell/shell';

interface ApplePayRequest {
  items: { label: string; amount: number }[];
  merchantIdentifier: string;
  currencyCode: string;
  countryCode: string;
  shippingMethods: never[];
  billingAddressRequirement: string[];
  shippingAddressRequirement: string;
  shippingType: string;
  merchantCapabilities: string[];
  supportedNetworks: string[];
}

export interface ApplePayment {
  /** Base 64. */
  paymentData: string;
  /** "Visa 1111" */
  paymentMethodDisplayName: string;
  paymentMethodNetwork: string;
  transactionIdentifier: string;
}

/** An approved payment as the functions take it. */
export function appleCardOf(approved: ApplePayment) {
  // `atob` undoes the Base 64 of the payment data; the other fields are passed on under new names.
  const token = {
    pk_token: atob(approved.paymentData),
    pk_token_instrument_name: approved.paymentMethodDisplayName,
    pk_token_payment_network: approved.paymentMethodNetwork,
    pk_token_transaction_id: approved.transactionIdentifier,
  };
  // Relies on one space between brand and digits: "Visa 1111" gives the brand "Visa" and the last
  // four "1111".
  const [brand, last4] = approved.paymentMethodDisplayName.split(' ');
  return { type: 'applepay', token, brand, last4, expired: null };
}

interface ApplePayPlugin {
  canMakePayments(): Promise<unknown>;
  makePaymentRequest(request: ApplePayRequest): Promise<ApplePayment>;
  completeLastTransaction(outcome: { status: 'success' | 'failure' }): Promise<void>;
}

/** Apple Pay in the shell of an iPhone or iPad. */
@Injectable({ providedIn: 'root' })
export class ApplePay {
  private readonly injector = inject(Injector);
  private readonly shell = inject(Shell);
  private readonly merchantIdentifier = inject(Cloud).settings.payments.applePayMerchant;
  /**
   * Undefined in a browser, and the methods below take that as the sign to do without the plug-in.
   */
  private readonly plugin = Capacitor.isNativePlatform() ? registerPlugin<ApplePayPlugin>('ApplePay') : undefined;

  get isOffered() {
    return this.shell.native && this.shell.platform === 'ios';
  }

  /**
   * The plug-in answers by resolving or rejecting, so the value it resolves with is ignored.
   * Without a plug-in, being offered is enough.
   */
  async canMakePayments(): Promise<boolean> {
    return (
      this.isOffered &&
      (!this.plugin ||
        this.plugin.canMakePayments().then(
          () => true,
          () => false,
        ))
    );
  }

  /** Shows the sheet. Fails when the guest cancels it. */
  async makePaymentRequest(label: string, amount: number): Promise<ApplePayment> {
    if (!this.plugin) return (await import('./local-wallet')).localApplePayment(this.injector, label, amount);
    // `amount` is in dollars, not cents: the local sheet is given the same number and converts it
    // with `inCents`.
    return this.plugin.makePaymentRequest({
      items: [{ label, amount }],
      merchantIdentifier: this.merchantIdentifier,
      currencyCode: 'AUD',
      countryCode: 'AU',
      shippingMethods: [],
      billingAddressRequirement: ['name', 'email', 'phone'],
      shippingAddressRequirement: 'none',
      shippingType: 'shipping',
      merchantCapabilities: ['3ds', 'debit', 'credit'],
      supportedNetworks: ['visa', 'masterCard', 'amex'],
    });
  }

  /** Never fails: a sheet that has gone needs no answer. */
  async completeLastTransaction(status: 'success' | 'failure') {
    // Without a plug-in the whole chain is skipped, `catch` included.
    await this.plugin?.completeLastTransaction({ status }).catch(() => undefined);
  }
}
