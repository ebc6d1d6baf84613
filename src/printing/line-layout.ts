import type { PrinterSetting } from '#records';

const DEFAULT_LINE_LENGTH = 48;

/** Characters in a printed line. Records hold the number or its digits. */
export function lineLengthOf({ maxlength }: Pick<PrinterSetting, 'maxlength'>, otherwise = DEFAULT_LINE_LENGTH): number {
  const length = Math.trunc(Number(maxlength));
  return length > 0 ? length : otherwise;
}

/** The columns that a text takes on paper: two for everything beyond ASCII, as Korean letters do. */
export function countUtf8Bytes(text: string): number {
  return text.split('').reduce((columns, unit) => columns + (unit.charCodeAt(0) < 128 ? 1 : 2), 0);
}

/** `right` ends in the last column, of a later line if the two do not fit into one. */
export function strleftandright(left: string, right: string, lineLength = DEFAULT_LINE_LENGTH): string {
  return left + blanks(lineLength - ((columnsFilled(left, lineLength) + countUtf8Bytes(right)) % lineLength)) + right;
}

/** A wide letter does not fit into a line's last column: the printer leaves that empty and puts it on the next line. */
function columnsFilled(text: string, lineLength: number): number {
  return text.split('').reduce((filled, unit) => {
    const columns = countUtf8Bytes(unit);
    return filled + columns + (columns === 2 && filled % lineLength === lineLength - 1 ? 1 : 0);
  }, 0);
}

/** A text with its line breaks between words, where the printer would break inside one. */
export const wrapped = (text: string, lineLength: number) => text.replace(new RegExp(`(.{1,${lineLength}})(?: |$)`, 'g'), '$1\n').trimEnd();

/** The text in lines of so many columns, broken between words where there are any. Each further line begins with `lead`. */
export function hanging(text: string, columns: number, lead: string): string {
  const rows = text.split('\n');
  for (let at = 0; at < rows.length; at++) {
    const row = rows[at];
    let end = 0;
    for (let filled = 0; end < row.length; end++) {
      filled += countUtf8Bytes(row[end]);
      if (filled > columns) break;
    }
    const blank = end < row.length ? row.lastIndexOf(' ', end) : -1;
    // Each row must take something of the text, however narrow the paper is.
    const cut = blank > lead.length ? blank : Math.max(end, lead.length + 1);
    if (cut < row.length) rows.splice(at, 1, row.slice(0, cut), lead + row.slice(cut).trimStart());
  }
  return rows.join('\n');
}

export const blanks = (count: number) => ' '.repeat(count);
