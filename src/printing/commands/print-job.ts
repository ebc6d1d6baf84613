import type { PrinterSetting } from '#records';
import { blanks, lineLengthOf, strleftandright } from '../line-layout';
import type { Text } from '../printables';
import { codePage, UTF8 } from './code-pages';
import { EscPosEncoder } from './esc-pos-encoder';

/** One document for one printer: its commands, laid out to that printer's line length. */
export class PrintJob extends EscPosEncoder {
  /** USB printers take UTF-8 text, and no codes or pictures. */
  readonly usb: boolean;
  readonly linelength: number;

  constructor(readonly printer: PrinterSetting) {
    const usb = printer.type === 'Usb';
    super(usb ? UTF8 : codePage(printer.codepage));
    this.usb = usb;
    this.linelength = lineLengthOf(printer);
  }

  /** Some characters take several columns: for one that it lacks, the printer gets its parts. */
  printable(text: string) {
    return this.page.printable(text);
  }

  lacks(text: Text) {
    return this.page.lacks(String(text ?? ''));
  }

  /** One text at the left edge, one at the right. */
  columns(left: string, right = '') {
    return this.line(strleftandright(this.printable(left), this.printable(right), this.linelength));
  }

  rule(length = this.linelength) {
    return this.underline().line(blanks(length)).underline(false);
  }

  /** Feeds the last line past the knife, and cuts. */
  end(lines: number, cut: 'full' | 'partial' = 'full') {
    return (this.usb ? this.feed(lines) : this.line('\n'.repeat(lines))).cut(cut);
  }

  /** Dockets and stickers may stay hanging on the roll. */
  endForKitchen(lines: number) {
    return this.end(lines, this.printer.partialcut ? 'partial' : 'full');
  }
}
