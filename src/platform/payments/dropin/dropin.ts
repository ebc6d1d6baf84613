import type { PaymentAction, PaymentData, PaymentDetails, PaymentMethods } from '#records/payment';

// What the app uses of the payment platform's web drop-in, under the platform's own names.

export interface Dropin {
  /** The open method has all that it needs, such as a new card's number. */
  readonly isValid: boolean;
  mount(selector: string): void;
  unmount(): void;
  /** In its own words, "success" is "Payment Successful", whatever has become of the money. */
  setStatus(...status: ['ready' | 'loading'] | ['success', { message: string }]): void;
  handleAction(action: PaymentAction): void;
  closeActivePaymentMethod(): void;
}

export interface DropinState {
  isValid: boolean;
  data: PaymentData;
}

interface Wallet {
  amount: { value: number; currency: string };
  countryCode: string;
}

export interface DropinConfiguration {
  environment: string;
  clientKey: string;
  analytics: { enabled: boolean };
  locale: string;
  showPayButton: boolean;
  /** Stands on the pay button. */
  amount: Wallet['amount'];
  paymentMethodsResponse: PaymentMethods;
  paymentMethodsConfiguration: {
    card: { hasHolderName: boolean; holderNameRequired: boolean };
    applepay: Wallet & {
      requiredShippingContactFields: string[];
      onAuthorized(accept: () => void, reject: () => void, event: { payment: { shippingContact?: { emailAddress?: string } } }): void;
    };
    googlepay: Wallet & {
      environment: string;
      emailRequired: boolean;
      buttonType: string;
      configuration: { merchantName: string; merchantId: string; gatewayMerchantId: string };
      onAuthorized(payment: { email?: string }): void;
    };
  };
  onSubmit(state: DropinState, dropin: Dropin): void;
  onAdditionalDetails(state: { data: PaymentDetails }, dropin: Dropin): void;
  onError(error: { error?: string; name?: string }): void;
}

export interface DropinOptions {
  showRemovePaymentMethodButton: boolean;
  openFirstPaymentMethod: boolean;
  openFirstStoredPaymentMethod: boolean;
  onDisableStoredPaymentMethod(storedPaymentMethodId: string, resolve: () => void, reject: () => void): void;
  /** It has drawn itself. */
  onReady(): void;
}
