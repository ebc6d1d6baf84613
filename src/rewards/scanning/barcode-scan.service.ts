import { inject, Injectable } from '@angular/core';
import { Shell } from '#platform';

/** The second is for whoever expected the other kind of barcode. */
export type ScanFailure = 'BARCODE_FORMAT_ERROR' | 'BARCODE_TYPE_ERROR';

type BarcodeScanResult =
  | { cancelled: true; type: null; barcode: null }
  | { cancelled: false; type: 'Gift Card'; barcode: { number: string; cvv: string } }
  | { cancelled: false; type: 'Voucher'; barcode: { number: string; cvv: null } };

const unreadable = () => Promise.reject({ error: 'BARCODE_FORMAT_ERROR' satisfies ScanFailure });

/** Reads gift cards and vouchers with the camera, and tells them apart by the kind of their barcode. */
@Injectable({ providedIn: 'root' })
export class BarcodeScanService {
  private readonly shell = inject(Shell);

  get hasCamera() {
    return this.shell.native;
  }

  /** Fails with the `error` "BARCODE_FORMAT_ERROR", also when the camera cannot be used. */
  async scanCode(): Promise<BarcodeScanResult> {
    const scanned = await this.shell.scanner.scan('Place a barcode inside the scan area').catch(unreadable);
    if (!scanned) return { cancelled: true, type: null, barcode: null };
    if (scanned.format === 'CODE_93') return { cancelled: false, type: 'Voucher', barcode: { number: scanned.text, cvv: null } };
    const [, number, cvv] = (scanned.format === 'CODE_128' && /^(.+)\s(.+)$/.exec(scanned.text)) || [];
    return number ? { cancelled: false, type: 'Gift Card', barcode: { number, cvv } } : unreadable();
  }
}
