import { inject, Injectable, Injector } from '@angular/core';
import { Cloud } from '../../cloud';
import { loadScript } from '../load-script';
import type { EftposClient, PosProductInfo } from './eftpos-client';

/** What the vendor's script defines. */
declare const TYRO: { IClient: new (apiKey: string, product: PosProductInfo) => EftposClient };

/** The way to an EFTPOS terminal. The client's code is fetched when it is first asked for, which fails without a connection. */
@Injectable({ providedIn: 'root', useFactory: eftposOfTheSettings })
export abstract class Eftpos {
  abstract createClient(apiKey: string, product: PosProductInfo): Promise<EftposClient>;
}

function eftposOfTheSettings(): Eftpos {
  const injector = inject(Injector);
  const { eftpos, eftposScript } = inject(Cloud).settings.payments;
  return eftpos === 'local'
    ? { createClient: async () => (await import('./local-terminal.component')).localTerminal(injector) }
    : { createClient: (apiKey, product) => loadScript(eftposScript).then(() => new TYRO.IClient(apiKey, product)) };
}
