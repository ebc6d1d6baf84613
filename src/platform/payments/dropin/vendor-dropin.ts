import AdyenCheckout from '@adyen/adyen-web';
import { Component, type Injector, ViewEncapsulation } from '@angular/core';
import { draw } from '../draw';
import type { Dropin, DropinConfiguration, DropinOptions } from './dropin';

/** Carries the vendor's style sheet, so that it is fetched with the drop-in and not with the first page. */
@Component({ selector: 'app-vendor-dropin-styles', template: '', styleUrl: './vendor-dropin.scss', encapsulation: ViewEncapsulation.None })
class VendorDropinStylesComponent {}

let styled = false;

/** An id that the operator has not set stands in the platform's own list, which the settings would hide. */
function withWalletIds(configuration: DropinConfiguration) {
  const { paymentMethodsConfiguration: methods, paymentMethodsResponse } = configuration;
  const { configuration: ids } = methods.googlepay;
  if (ids.merchantId) return configuration;
  const listed = paymentMethodsResponse.paymentMethods?.find(({ type }) => type === 'googlepay')?.configuration;
  const googlepay = { ...methods.googlepay, configuration: { ...ids, ...listed } };
  return { ...configuration, paymentMethodsConfiguration: { ...methods, googlepay } };
}

export async function vendorDropin(injector: Injector, configuration: DropinConfiguration, options: DropinOptions): Promise<Dropin> {
  if (!styled) draw(injector, VendorDropinStylesComponent, 'body', {});
  styled = true;
  const checkout = await AdyenCheckout(withWalletIds(configuration) as unknown as Parameters<typeof AdyenCheckout>[0]);
  return checkout.create('dropin', options) as unknown as Dropin;
}
