import type { PrinterSetting } from '#records';
import { restaurant, type Seeding } from './seeding';

/** Both of the restaurant's printers are the control page's paper printer. */
export function seedPrinting({ cloud, documents }: Seeding) {
  const common = {
    type: 'Tcp/Ip',
    ip: cloud.paperPrinter.address ?? '127.0.0.1',
    maxlength: 48,
    largefont: true,
    categoryprint: true,
  } as const;
  const printer_setting: PrinterSetting[] = [
    { ...common, name: 'Counter', receipt: true, docket: false, printclerk: 'y', lastmsg: 'Thank you. See you again soon!' },
    { ...common, name: 'Kitchen', receipt: false, docket: true, namecontact: true, showapppaid: true, printCooktime: true, printPax: true },
  ];
  documents.update(`list/${restaurant.key}`, { printer_setting });
}
