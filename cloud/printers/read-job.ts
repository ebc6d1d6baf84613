/*
 * Turns the bytes of a print job into a list of marks. A Reader walks once through the bytes with
 * a single position: printable stretches become runs in the current style, a feed gathers the
 * waiting runs into a line, and commands either change the state or add a mark. Text therefore
 * shows up in the marks only once a feed follows it. Reading past the end gives zeros or short
 * buffers instead of errors.
 */
import iconv from 'iconv-lite';

export interface Style {
  bold: boolean;
  underline: boolean;
  reverse: boolean;
  /** Times the normal width and height. */
  width: number;
  height: number;
}

export type Run = Style & { text: string };

/** What a printer does, step by step. */
export type Mark =
  | { kind: 'line'; centred: boolean; runs: Run[]; height: number }
  | { kind: 'qrcode'; centred: boolean; text: string; module: number }
  | { kind: 'barcode'; centred: boolean; text: string; module: number; height: number }
  | { kind: 'image'; centred: boolean; width: number; height: number; raster: Buffer }
  | { kind: 'cut'; partial: boolean }
  | { kind: 'beep' }
  | { kind: 'drawer' };

const [LINE_FEED, ESC, FS, GS] = [0x0a, 0x1b, 0x1c, 0x1d];
/** Three bytes can feed 255 lines; a roll has an end. */
const MAX_MARKS = 5000;
/**
 * Shared by all readers; restyle makes a new object, so this one stays as it is.
 */
const PLAIN: Style = { bold: false, underline: false, reverse: false, width: 1, height: 1 };

// prettier-ignore
const CODE_TABLES: Record<number, number> = {
  0: 437, 2: 850, 3: 860, 4: 863, 5: 865, 13: 857, 14: 737, 16: 1252, 17: 866, 18: 852, 19: 858, 21: 874,
  33: 775, 34: 855, 35: 861, 36: 862, 37: 864, 38: 869, 45: 1250, 46: 1251, 47: 1253, 48: 1254, 49: 1255, 50: 1256, 51: 1257, 52: 1258,
};

/**
 * Reads ESC/POS as a printer would that starts in `ownCodePage`, and was made for the letters of `twoByte`. Unknown commands are passed
 * over, and a job may end anywhere.
 */
export const readJob = (bytes: Uint8Array, ownCodePage = 'cp949', twoByte = 'cp949'): Mark[] =>
  new Reader(Buffer.from(bytes), ownCodePage, twoByte).readAll();

/** The job's text, a string for each line feed. */
export const textOf = (...job: Parameters<typeof readJob>): string[] =>
  readJob(...job).flatMap(mark => (mark.kind === 'line' ? [mark.runs.map(run => run.text).join('')] : []));

class Reader {
  private readonly marks: Mark[] = [];
  private position = 0;
  private runs: Run[] = [];
  private style = PLAIN;
  private centred = false;
  private codePage?: string;
  /**
   * Set by separate commands and kept until a later one prints the code; ESC @ leaves both this
   * and the barcode's settings alone.
   */
  private qrcode = { text: '', module: 3 };
  private barcode = { height: 162, module: 3 };

  constructor(
    private readonly bytes: Buffer,
    private readonly ownCodePage: string,
    private readonly twoByte: string,
  ) {}

  readAll() {
    // The limit is checked between commands, so one feed can overshoot it: 4999 marks and a feed
    // of 255 make 5254.
    while (this.position < this.bytes.length && this.marks.length < MAX_MARKS) {
      if (this.bytes[this.position] >= 0x20) {
        this.text();
        continue;
      }
      const control = this.byte();
      // Other control bytes, such as a carriage return, are dropped.
      if (control === LINE_FEED) this.feed(1);
      else if (control === ESC) this.escCommand(this.letter());
      else if (control === GS) this.gsCommand(this.letter());
      else if (control === FS && this.letter() === '&') this.codePage = this.twoByte;
    }
    return this.marks;
  }

  private text() {
    let end = this.position;
    // Past the end the byte is undefined, the comparison is false and the loop stops. The stretch
    // is decoded as a whole, so that two-byte letters stay together.
    while (this.bytes[end] >= 0x20) end++;
    const bytes = this.take(end - this.position);
    this.runs.push({ ...this.style, text: iconv.decode(bytes, this.codePage ?? this.ownCodePage) });
  }

  /**
   * The first line takes the waiting runs and the others are blank: a feed of 3 gives the text and
   * two empty lines. A feed of 0 leaves the text waiting.
   */
  private feed(lines: number) {
    for (let line = 0; line < lines; line++) {
      const height = this.runs.reduce((tallest, run) => Math.max(tallest, run.height), 1);
      this.marks.push({ kind: 'line', centred: this.centred, runs: this.runs, height });
      // A new array, because the mark just added holds the old one.
      this.runs = [];
    }
  }

  private escCommand(letter: string) {
    if (letter === '@') [this.style, this.centred, this.codePage, this.runs] = [PLAIN, false, undefined, []];
    else if (letter === 'a') this.centred = (this.byte() & 3) === 1;
    else if (letter === 'E') this.restyle({ bold: this.flag() });
    else if (letter === '-') this.restyle({ underline: this.flag() });
    else if (letter === 't') this.codePage = `cp${CODE_TABLES[this.byte()] ?? 437}`;
    else if (letter === 'd') this.feed(this.byte());
    else if (letter === 'B') this.signal('beep', 2);
    else if (letter === 'p') this.signal('drawer', 3);
  }

  private gsCommand(letter: string) {
    const { centred } = this;
    if (letter === '!') {
      const size = this.byte();
      // The upper half byte holds the width and the lower the height, each less one: 0x10 is
      // double width at normal height. The masks keep both from 1 to 8.
      this.restyle({ width: ((size >> 4) & 7) + 1, height: (size & 7) + 1 });
    } else if (letter === 'B') this.restyle({ reverse: this.flag() });
    else if (letter === 'V') this.marks.push({ kind: 'cut', partial: this.flag() });
    else if (letter === 'h') this.barcode.height = this.byte();
    else if (letter === 'w') this.barcode.module = this.byte();
    else if (letter === 'k') this.marks.push({ kind: 'barcode', centred, ...this.barcode, text: this.take(this.take(2)[1]).toString() });
    else if (letter === '(' && this.letter() === 'k') this.qrcodeStep(this.take(this.word()));
    else if (letter === 'v') {
      this.take(2);
      // Sizes come in this order, the width in bytes of eight dots: 5 means 40 dots. If the job
      // ends early, the raster is shorter than the height promises.
      const [rowBytes, height] = [this.word(), this.word()];
      this.marks.push({ kind: 'image', centred, width: rowBytes * 8, height, raster: this.take(rowBytes * height) });
    }
  }

  /**
   * The letter is the second byte of the step. The spread at "Q" copies the settings, so later
   * steps don't alter a code already added.
   */
  private qrcodeStep(step: Buffer) {
    const letter = String.fromCharCode(step[1]);
    if (letter === 'C') this.qrcode.module = step[2] ?? 3;
    else if (letter === 'P') this.qrcode.text = step.subarray(3).toString();
    else if (letter === 'Q') this.marks.push({ kind: 'qrcode', centred: this.centred, ...this.qrcode });
  }

  private signal(kind: 'beep' | 'drawer', parameters: number) {
    // Left unread, these bytes could be taken for text or commands.
    this.take(parameters);
    this.marks.push({ kind });
  }

  private restyle(changes: Partial<Style>) {
    this.style = { ...this.style, ...changes };
  }

  private take(count = 0) {
    // The start is evaluated before the position moves on. The position may pass the end, which
    // stops readAll; the result is a view of the job's bytes, not a copy.
    return this.bytes.subarray(this.position, (this.position += count));
  }

  private byte(): number {
    return this.bytes[this.position++] ?? 0;
  }

  private word() {
    // The low byte comes first, so 3 and 0 make 3; the order of the two calls matters.
    return this.byte() + 256 * this.byte();
  }

  private flag() {
    // Only the lowest bit counts, so 1 and the digit "1" are on, 0 and "0" off.
    return (this.byte() & 1) === 1;
  }

  private letter() {
    return String.fromCharCode(this.byte());
  }
}
