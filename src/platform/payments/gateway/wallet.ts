import { inject, Injectable, Injector, NgZone } from '@angular/core';
import { Cloud } from '../../cloud';
import type { Release } from '../../held';

/** What a wallet's sheet shows. */
export interface WalletTotal {
  label: string;
  cents: number;
}

/** The guest has chosen a card in the wallet, whose sheet waits to be completed. */
export interface WalletPayment {
  paymentMethod: { id: string; billing_details?: { email?: string | null } };
  complete(status: 'success' | 'fail'): void;
}

export interface WalletConfirmation {
  paymentIntent?: { status: string };
  error?: { message?: string };
}

export interface WalletService {
  /** Gives nothing when the browser cannot pay. */
  mountButton(selector: string, total: WalletTotal, pay: (payment: WalletPayment) => void): Promise<Release | undefined>;
  /** With a payment method it leaves a further step, the bank's check, undone. With the secret alone it does that step. */
  confirmCardPayment(secret: string, paymentMethod?: string): Promise<WalletConfirmation>;
}

/** The card gateway's button for the browser's wallet. Its code is fetched on first use. */
@Injectable({ providedIn: 'root' })
export class Wallet implements WalletService {
  private readonly injector = inject(Injector);
  private readonly zone = inject(NgZone);
  private readonly settings = inject(Cloud).settings.payments;
  private service?: WalletService;

  async mountButton(selector: string, total: WalletTotal, pay: (payment: WalletPayment) => void) {
    return (await this.load()).mountButton(selector, total, payment => this.zone.run(() => pay(payment)));
  }

  async confirmCardPayment(secret: string, paymentMethod?: string) {
    return (await this.load()).confirmCardPayment(secret, paymentMethod);
  }

  private async load() {
    return (this.service ??=
      this.settings.gateway === 'local'
        ? (await import('./local-wallet')).localWallet(this.injector)
        : await (await import('./vendor-gateway')).vendorWallet(this.settings));
  }
}
