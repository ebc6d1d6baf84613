import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { PrinterService, receiptHeading } from '#printing';
import { type BillDocket, type PrinterSetting, type Shop, type SubBill, twoDigits } from '#records';

/** " - 02" on the second part of a split bill. */
export const partSuffix = (bills: SubBill[], at: number) => (bills.length > 1 ? ` - ${twoDigits(at + 1)}` : '');

export type PrintedDocket = Pick<BillDocket, 'orderinfo' | 'detail' | 'ordernoArr' | 'timenow'>;

interface PrintedPart {
  shop: Shop;
  printers: PrinterSetting[];
  docket: PrintedDocket;
  bills: SubBill[];
  /** The place of the part among the `bills`. */
  at: number;
  label?: string | null;
  terminalReceipt?: string | null;
}

/** Prints what guests get of their bill, on the receipt printer that this device has chosen. */
@Injectable({ providedIn: 'root' })
export class ReceiptPrinting {
  private readonly gv = inject(GlobalVarService);
  private readonly printfunc = inject(PrinterService);

  print({ shop, printers, docket, bills, at, label, terminalReceipt }: PrintedPart) {
    const { gv, printfunc } = this;
    const { pickup, customerorder, name, shortno } = docket.orderinfo;
    const terminal = gv.eftPOS ? (gv.eftPOS === 'servora' ? gv.adsetting : gv.tyrosetting) : null;
    printfunc.printreceipt(
      printers,
      bills[at],
      ...receiptHeading(shop, docket, partSuffix(bills, at)),
      shortno,
      gv.user?.name,
      gv.receiptPrintSelected,
      pickup === 'pickup' && customerorder == null ? name : null,
      bills[at].refundedFromTotal ? '[REFUNDED]' : label,
      terminal?.integratedReceipt,
      terminalReceipt,
    );
  }
}
