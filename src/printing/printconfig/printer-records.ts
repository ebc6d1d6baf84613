import type { UsbIdentity } from '#platform/printers';
import { type PrinterSetting, randomKey } from '#records';
import type { WriteTarget } from '../bluetooth.service';

/** What a printer is called and how it is reached. */
export type PrinterLink = Pick<PrinterSetting, 'name' | 'type' | 'ip'> & UsbIdentity & Partial<WriteTarget>;

export function newPrinter(link: PrinterLink): PrinterSetting {
  return {
    ...link,
    key: randomKey(),
    receipt: false,
    docket: false,
    maxlength: 48,
    largefont: true,
    categoryprint: true,
    ...(link.type === 'Usb' ? { ip: 'USB', optiontitleprint: false, bothnameprint: false } : { optiontitleprint: true }),
    partialcut: false,
    namecontact: false,
    showapppaid: false,
    noUpdateMsg: false,
    printCooktime: false,
    printOnlyTakeaway: false,
    printOnlyCustomer: false,
  };
}

/** The printer keeps its options, and forgets the USB device it was. */
export function relink(printer: PrinterSetting, link: PrinterLink) {
  delete printer.vendorId;
  delete printer.productId;
  delete printer.serialNumber;
  Object.assign(printer, link);
}

type Entry<Value> = { text: string; value: Value };
const offered = <Value>(when: unknown, text: string, value: Value): Entry<Value>[] => (when ? [{ text, value }] : []);

/** The settings dialogs that make sense for a printer's jobs. */
export function settingsOf({ receipt, docket, sticker }: PrinterSetting, usesOrderCodes: unknown) {
  const kitchen = !docket ? 'Sticker' : sticker && !usesOrderCodes ? 'Docket & Sticker' : 'Docket';
  return [
    ...offered(receipt, 'Receipt', 'openreceiptsetting' as const),
    ...offered(docket || sticker, kitchen, 'opendocketsetting' as const),
    ...offered(docket || sticker, 'Letters & Width', 'openlettersetting' as const),
    ...offered(receipt && usesOrderCodes, 'QR_Code', 'openqrsetting' as const),
  ];
}

export function testPrintsOf({ receipt, docket, sticker }: PrinterSetting) {
  return [
    ...offered(receipt, 'Receipt', 'testreceipt' as const),
    ...offered(docket, receipt ? 'Docket' : 'docket', 'testdocket' as const),
    ...offered(sticker, 'Sticker', 'teststicker' as const),
  ];
}

/** The device's choice after a tap on a printer's label: a second tap clears it, and only a printer that does the job is taken. */
export function choiceAfterTap(choice: string | null, printer: PrinterSetting, job: 'receipt' | 'docket'): string | null {
  if (choice === printer.name) return null;
  return printer[job] ? printer.name : choice;
}
