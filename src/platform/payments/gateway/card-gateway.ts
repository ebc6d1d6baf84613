import { inject, Injectable, Injector } from '@angular/core';
import { Cloud } from '../../cloud';

/** Stands for a card at the gateway. */
export interface CardSource {
  id: string;
  card: { brand: string; last4: string; exp_month: number; exp_year: number };
}

/** The gateway's card field, as long as it is on the screen. */
export interface CardEntry {
  createSource(): Promise<{ source?: CardSource; error?: { message: string } }>;
  destroy(): void;
}

/** The card gateway. Its code is fetched when the first field is asked for, which fails without a connection. */
@Injectable({ providedIn: 'root', useFactory: gatewayOfTheSettings })
export abstract class CardGateway {
  /** At every change of the field, `complain` is told what is wrong with it, or nothing. */
  abstract mountCardField(selector: string, complain: (message?: string) => void): Promise<CardEntry>;
}

function gatewayOfTheSettings(): CardGateway {
  const injector = inject(Injector);
  const settings = inject(Cloud).settings.payments;
  return settings.gateway === 'local'
    ? { mountCardField: async (...field) => (await import('./local-gateway')).localCardField(injector, ...field) }
    : { mountCardField: async (...field) => (await import('./vendor-gateway')).vendorCardField(settings, ...field) };
}
