import type { Keyed } from './edited-list';
export type PrinterTransport = 'Tcp/Ip' | 'Bluetooth' | 'Usb';

/** An element of the shop's `printer_setting`. Jobs visit the printers in the list's order. */
export interface PrinterSetting extends Keyed {
  /** Also how devices and menu items refer to it; not forced to be unique. */
  name: string;
  type: PrinterTransport;
  /** An IPv4 address with an optional port (9100), a Bluetooth device id, or "USB". */
  ip: string;
  /** The USB device. */
  vendorId?: number;
  productId?: number;
  serialNumber?: string | null;
  /** The Bluetooth service and its writable characteristic. */
  service?: string;
  characteristic?: string;

  /** Takes receipts, slips, reports and the cash drawer's pulse. */
  receipt?: boolean;
  docket?: boolean;
  sticker?: boolean;
  /** On any one printer: automatic confirmation prints a number slip for takeaway orders. */
  ordernumber?: boolean;

  /** Characters to a line, 30 to 70; text once edited. */
  maxlength?: number | string;
  /** Printed at the foot of receipts. */
  lastmsg?: string;
  printclerk?: 'y' | null;
  /** Lines show their total with options, and options no price. */
  showPriceSimple?: 'y' | null;
  /** "cp949" when empty. */
  codepage?: string | null;
  /** Replaces the text under the code on order-code slips. */
  customqrmsg?: string;
  /** The drawer opens with the raw pulse. */
  olddrawer?: boolean;

  largefont?: boolean;
  /** The character-size byte for item lines, in place of `largefont`. */
  customfont?: number | string;
  /** The category's name wherever it changes; with `lineInsteadOfCategory`, a rule. */
  categoryprint?: boolean;
  lineInsteadOfCategory?: boolean;
  /** The menu name under the kitchen name. */
  bothnameprint?: boolean;
  optiontitleprint?: boolean;
  partialcut?: boolean;
  /** The customer's name and number. */
  namecontact?: boolean;
  showapppaid?: boolean;
  /** Changed lines get "*" for "UPDATED - ", and cancelled lines are left off. */
  noUpdateMsg?: boolean;
  printCooktime?: boolean;
  printOnlyTakeaway?: boolean;
  printOnlyCustomer?: boolean;
  printPax?: boolean;
  /** The short number at the top of a docket, not at its foot. */
  shortnoTopside?: boolean;
  /** Categories left off its dockets and stickers, in any letter case. */
  exceptPrintCategory?: string[];
}

/** What dockets have room for in a line of large letters, in which notes are printed. */
const LARGE_LETTERS = 24;

/** In letters of normal width. A printer gets the parts of what it lacks, and all beyond ASCII may be wide. */
const widthOf = (text: string) => text.normalize('NFKC').replace(/\P{ASCII}/gu, 'xx').length;

/** The lines that people's words take on a docket. A line break alone takes one. */
export const linesOnPaper = (texts: readonly (string | number | null | undefined)[]) =>
  texts
    .flatMap(text => (text ? String(text).split('\n') : []))
    .reduce((lines, row) => lines + Math.max(1, Math.ceil(widthOf(row) / LARGE_LETTERS)), 0);
