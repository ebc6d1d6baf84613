/*
 * Gives the restaurant two printer settings that share one connection and differ in what they
 * print.
 */
import type { PrinterSetting } from '#records';
import { restaurant, type Seeding } from './seeding';

/** One printer for receipts and one for dockets; both are the control page's paper printer. */
export function paperPrinters({ cloud }: Seeding): PrinterSetting[] {
  // Without an address for the paper printer, both settings fall back to the loopback address, so
  // `ip` is filled in either way.
  const common = {
    type: 'Tcp/Ip',
    ip: cloud.paperPrinter.address ?? '127.0.0.1',
    maxlength: 48,
    largefont: true,
    categoryprint: true,
  } as const;
  return [
    { ...common, name: 'Counter', receipt: true, docket: false, printclerk: 'y', lastmsg: 'Thank you. See you again soon!' },
    { ...common, name: 'Kitchen', receipt: false, docket: true, namecontact: true, showapppaid: true, printCooktime: true, printPax: true },
  ];
}

export function seedPrinting(seeding: Seeding) {
  seeding.documents.update(`list/${restaurant.key}`, { printer_setting: paperPrinters(seeding) });
}
