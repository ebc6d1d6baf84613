import { environment } from '#platform';
import type { DropinConfiguration } from '#platform/payments';
import { inCents } from '#records';
import { CURRENCY, type PaymentMethods } from '#records/payment';

/** A wallet tells the customer's e-mail address just after it has submitted. */
export const WALLET_EMAIL_MS = 500;

/** Apple Pay works only on a secure page of a registered domain, so neither on plain HTTP nor in the shell. */
function usableMethods(methods: PaymentMethods, protocol: string | undefined): PaymentMethods {
  if (protocol === 'https:') return methods;
  return { ...methods, paymentMethods: methods.paymentMethods?.filter(({ type }) => type === 'scheme' || type === 'googlepay') };
}

/** `learnEmail` is told the payer's address when a wallet knows it. */
export interface DropinCheckout {
  shopname: string;
  learnEmail(email: string | undefined): void;
}

/** All of the drop-in's configuration but the callbacks that carry a payment on. */
export function dropinSettings(
  checkout: DropinCheckout,
  total: number,
  methods: PaymentMethods,
): Omit<DropinConfiguration, 'onSubmit' | 'onAdditionalDetails' | 'onError'> {
  const { dropinEnvironment, clientKey, walletEnvironment, walletMerchantId, merchantAccount } = environment.payments;
  const amount = { value: inCents(total), currency: CURRENCY };
  const wallet = { amount, countryCode: 'AU' };
  return {
    environment: dropinEnvironment,
    clientKey,
    analytics: { enabled: false },
    locale: 'en_AU',
    showPayButton: true,
    amount,
    paymentMethodsResponse: usableMethods(methods, globalThis.location?.protocol),
    paymentMethodsConfiguration: {
      card: { hasHolderName: false, holderNameRequired: false },
      applepay: {
        ...wallet,
        requiredShippingContactFields: ['email'],
        onAuthorized(accept, _reject, { payment }) {
          checkout.learnEmail(payment.shippingContact?.emailAddress);
          accept();
        },
      },
      googlepay: {
        ...wallet,
        environment: walletEnvironment,
        emailRequired: true,
        buttonType: 'pay',
        configuration: { merchantName: checkout.shopname, merchantId: walletMerchantId, gatewayMerchantId: merchantAccount },
        onAuthorized: ({ email }) => checkout.learnEmail(email),
      },
    },
  };
}
