import type { CodePage } from './code-pages';
import { INITIALISE } from './initialise';
import { type Picture, rasterOf } from './picture';

const ESC = 0x1b;
const GS = 0x1d;
const LINE_FEED = 0x0a;

/** Width in the upper four bits, height in the lower, each as its factor less one. */
const SIZES = { normal: 0, tall: 1, large: 17, triple: 34, sixfold: 85 };
export type LetterSize = keyof typeof SIZES;

const twoBytes = (value: number) => [value & 0xff, value >> 8];

/** Builds the ESC/POS commands of one job, beginning with "initialise". */
export class EscPosEncoder {
  private readonly parts: Iterable<number>[] = [INITIALISE];

  constructor(protected readonly page: CodePage) {}

  raw(bytes: Iterable<number>) {
    this.parts.push(bytes);
    return this;
  }

  /** Tells the printer which code page the text is in. */
  codepage() {
    return this.raw(this.page.select);
  }

  align(side: 'left' | 'center') {
    return this.raw([ESC, 0x61, side === 'center' ? 1 : 0]);
  }

  bold(on = true) {
    return this.raw([ESC, 0x45, Number(on)]);
  }

  underline(on = true) {
    return this.raw([ESC, 0x2d, Number(on)]);
  }

  /** White on black. */
  reverse(on = true) {
    return this.raw([GS, 0x42, Number(on)]);
  }

  /** By name, or as the command's own byte. */
  size(size: LetterSize | number) {
    return this.raw([GS, 0x21, typeof size === 'number' ? size : SIZES[size]]);
  }

  /** The text and a line feed. No text can become a command. */
  line(text?: string | number | null) {
    return this.raw(this.page.encode(this.page.printable(String(text ?? '')))).raw([LINE_FEED]);
  }

  feed(lines: number) {
    return this.raw([ESC, 0x64, lines]);
  }

  qrcode(text: string) {
    const [model1, moduleSize, mediumCorrection] = [0x31, 8, 0x31];
    const step = (...bytes: number[]) => [GS, 0x28, 0x6b, ...twoBytes(bytes.length + 1), 0x31, ...bytes];
    return this.raw(step(0x41, model1, 0))
      .raw(step(0x43, moduleSize))
      .raw(step(0x45, mediumCorrection))
      .raw(step(0x50, 0x30, ...new TextEncoder().encode(text)))
      .raw(step(0x51, 0x30));
  }

  /** CODE 93, `height` dots high. */
  barcode(text: string, height: number) {
    const [moduleWidth, code93] = [2, 72];
    const data = new TextEncoder().encode(text.replace(/[^ -~]/g, '').slice(0, 255));
    return this.raw([GS, 0x68, height, GS, 0x77, moduleWidth, GS, 0x6b, code93, data.length]).raw(data);
  }

  image(picture: Picture) {
    return this.raw([GS, 0x76, 0x30, 0, ...twoBytes(picture.width / 8), ...twoBytes(picture.height)]).raw(rasterOf(picture));
  }

  buzzer() {
    const [times, length] = [2, 2];
    return this.raw([ESC, 0x42, times, length]);
  }

  /** Opens the cash drawer. */
  pulse() {
    const [firstDrawer, on, off] = [0x30, 50, 250];
    return this.raw([ESC, 0x70, firstDrawer, on, off]);
  }

  cut(kind: 'full' | 'partial') {
    return this.raw([GS, 0x56, kind === 'partial' ? 1 : 0]);
  }

  encode(): Uint8Array {
    return Uint8Array.from(this.parts.flatMap(part => [...part]));
  }
}
