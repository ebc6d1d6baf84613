/*
 * Takes a voucher code by scan or by typing and closes the dialog with the voucher found for the
 * user's shop. Both ways end in `check`, which runs one lookup at a time and, when the voucher is
 * refused, shows why and leaves the dialog open for another try.
 */
import { Component, inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { BarcodeScanService, ScanChoiceComponent } from '#rewards/scanning';
import { Dialogs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { voucherAlerts } from './refusals';
import { type FoundVoucher, VoucherRefused, VoucherService } from './voucher.service';

/** Finds a voucher that this shop may take. It is used only when the bill is stored. */
@Component({
  selector: 'app-voucher-pay',
  imports: [UiModule, ScanChoiceComponent],
  templateUrl: './voucher-pay.component.html',
  styles: `
    @use '../tender-dialog';
  `,
})
export class VoucherPayComponent {
  /**
   * For the type checker alone; `declare` creates no field at run time.
   */
  declare readonly closesWith: { voucher: FoundVoucher };

  private readonly gv = inject(GlobalVarService);
  private readonly scanService = inject(BarcodeScanService);
  private readonly voucherService = inject(VoucherService);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  isTypeIn = false;
  isChecking = false;
  code = '';

  async scanVoucher() {
    // A failed scan becomes undefined and is reported as a format error. A readable code of
    // another kind is a type error, and a cancelled scan says nothing.
    const scanned = await this.scanService.scanCode().catch(() => undefined);
    if (scanned?.type === 'Voucher') await this.check(scanned.barcode.number);
    else if (!scanned?.cancelled) void this.messages.alert(voucherAlerts[scanned ? 'BARCODE_TYPE_ERROR' : 'BARCODE_FORMAT_ERROR']);
  }

  toTypeIn() {
    this.isTypeIn = true;
  }

  /** A slip has a blank between the characters, which a pasted code may bring along. */
  sanitizeCode() {
    // Blanks go before the cut to 14, or they would use up places of the code: "ab 12" becomes
    // "AB12".
    return (this.code = this.code.replace(/\s/g, '').slice(0, 14).toUpperCase());
  }

  async verifyCode() {
    this.sanitizeCode();
    if (this.code) await this.check(this.code);
  }

  dismiss() {
    return this.dialogs.close(this);
  }

  private async check(code: string) {
    if (this.isChecking) return;
    this.isChecking = true;
    try {
      const { doc } = await this.voucherService.validVoucher(code, this.gv.user?.shopkey ?? '');
      // Awaited inside the `try`, so that `isChecking` stays set until the dialog has closed.
      await this.dialogs.close(this, { voucher: doc });
    } catch (error) {
      // Only a refusal has its own wording; other errors, such as a failed query, say nothing
      // about the voucher itself.
      if (error instanceof VoucherRefused) void this.messages.alert(voucherAlerts[error.error]);
      else tellFailure(this.messages, 'The voucher could not be checked.', error);
    } finally {
      this.isChecking = false;
    }
  }
}
