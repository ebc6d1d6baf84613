import { inject, Injectable } from '@angular/core';
import { pause } from '#platform';
import type { PrinterSetting } from '#records';
import type { OrderPrinter } from '../order-printer';
import { retryPauseMs } from './settings';

/** Most printers serve one connection at a time, so one that has answered is not asked again for every order. */
const TRUSTED_MS = 5 * 60_000;

/** Keeps a device that is away from the shop, such as the owner's at home, from claiming dockets that it cannot print. */
@Injectable({ providedIn: 'root' })
export class PrinterReach {
  private readonly pauseMs = inject(retryPauseMs);
  private reachedAt = -Infinity;

  /** Settles at once on a device that reaches a network printer; on any other when those have had time to claim. */
  async waitIfOutOfReach(printfunc: OrderPrinter, printers: PrinterSetting[]) {
    const networked = printers.filter(({ type }) => type === 'Tcp/Ip');
    if (!networked.length || Date.now() - this.reachedAt < TRUSTED_MS) return;
    const answers = networked.map(async printer => (await printfunc.reaches(printer)) || Promise.reject(new Error('No answer.')));
    await Promise.any(answers).then(
      () => (this.reachedAt = Date.now()),
      () => pause(this.pauseMs),
    );
  }
}
