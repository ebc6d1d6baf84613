import { inject, Injectable, Injector } from '@angular/core';
import { Cloud } from '../../cloud';
import type { Dropin, DropinConfiguration, DropinOptions } from './dropin';

/** Makes drop-ins. Their code is fetched when the first is asked for, which fails without a connection. */
@Injectable({ providedIn: 'root', useFactory: platformOfTheSettings })
export abstract class PaymentPlatform {
  abstract createDropin(configuration: DropinConfiguration, options: DropinOptions): Promise<Dropin>;
}

function platformOfTheSettings(): PaymentPlatform {
  const injector = inject(Injector);
  return inject(Cloud).settings.payments.dropin === 'local'
    ? { createDropin: async (...settings) => (await import('./local-dropin.component')).localDropin(injector, ...settings) }
    : { createDropin: async (...settings) => (await import('./vendor-dropin')).vendorDropin(injector, ...settings) };
}
