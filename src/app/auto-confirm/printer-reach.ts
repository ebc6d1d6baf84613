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
    if (Date.now() - this.reachedAt < TRUSTED_MS || (await this.reachesAny(printfunc, networked))) return;
    await pause(this.pauseMs);
  }

  /** At this moment. What hangs on the device's own cable or Bluetooth link is always within reach. */
  async reachesAny(printfunc: OrderPrinter, printers: PrinterSetting[]): Promise<boolean> {
    if (!printers.length || printers.some(({ type }) => type !== 'Tcp/Ip')) return true;
    const answers = printers.map(async printer => (await printfunc.reaches(printer)) || Promise.reject(new Error('No answer.')));
    const isWithinReach = await Promise.any(answers).catch(() => false);
    if (isWithinReach) this.reachedAt = Date.now();
    return isWithinReach;
  }
}
