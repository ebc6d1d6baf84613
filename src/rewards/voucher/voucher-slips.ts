/*
 * Prints vouchers one after another, with a pause between slips.
 */
import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { pause } from '#platform';
import { PrinterService } from '#printing';
import type { Voucher } from '#records';

/** Time to take each slip out of the printer. */
const BETWEEN_SLIPS_MS = 2500;

@Injectable({ providedIn: 'root' })
export class VoucherSlips {
  private readonly gv = inject(GlobalVarService);
  private readonly printfunc = inject(PrinterService);

  async print(vouchers: Voucher[]) {
    for (const [at, voucher] of vouchers.entries()) {
      // The first index is 0, so a single slip is not delayed and three slips take two pauses, 5
      // seconds.
      if (at) await pause(BETWEEN_SLIPS_MS);
      // Spread last, so the voucher's own values replace these defaults.
      this.printfunc.printVoucher(this.gv.printer_setting, { shopname: '', issuedDate: new Date(), ...voucher });
    }
  }
}
