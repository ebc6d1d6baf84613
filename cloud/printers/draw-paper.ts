import bwip from 'bwip-js/node';
import type { Mark, Run } from './read-job';

/** In dots, as on a thermal printer. */
const CELL = { width: 12, height: 24 };
const LINE_GAP = 6;
const MARGIN = 24;
/** A job that would unroll the whole roll is shown up to here. */
const MAX_HEIGHT = 30_000;

/** A strip of the paper; `svg` draws it with its upper left corner at 0, 0. */
interface Strip {
  width: number;
  height: number;
  centred: boolean;
  svg: string;
}

/** The marks as an SVG picture of a roll that is `columns` characters wide. */
export function drawPaper(marks: Mark[], columns: number): string {
  const width = columns * CELL.width;
  let top = MARGIN;
  let drawn = '';
  for (const mark of marks) {
    if (top > MAX_HEIGHT) break;
    for (const strip of stripsOf(mark, columns)) {
      const left = strip.centred ? Math.max(0, Math.floor((width - strip.width) / 2)) : 0;
      if (strip.svg) drawn += `<g transform="translate(${MARGIN + left} ${top})">${strip.svg}</g>`;
      top += strip.height;
    }
  }
  const size = `width="${width + 2 * MARGIN}" height="${top}"`;
  const font = `font-family="'DejaVu Sans Mono', Menlo, Consolas, monospace" font-size="20"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${width + 2 * MARGIN} ${top}" ${font} xml:space="preserve"><rect ${size} fill="#fff"/>${drawn}</svg>`;
}

function stripsOf(mark: Mark, columns: number): Strip[] {
  switch (mark.kind) {
    case 'line':
      return wrap(mark.runs, columns).map(runs => ({ ...textStrip(runs), centred: mark.centred }));
    case 'qrcode':
    case 'barcode':
      return [{ ...codeStrip(mark), centred: mark.centred }];
    case 'image':
      return [{ ...mark, svg: dots(mark.raster.length * 8, mark.width, dot => mark.raster[dot >> 3] & (0x80 >> (dot & 7))) }];
    case 'cut':
      return [cutStrip(mark.partial, columns * CELL.width)];
    default:
      return [];
  }
}

/** Korean, Chinese and Japanese letters take two columns. */
const columnsOf = (character: string) => (character >= '\u2e80' ? 2 : 1);

/** A printer breaks a line at the character that no longer fits, whatever word it is in. Gives one run a character. */
function wrap(runs: Run[], columns: number): Run[][] {
  const rows: Run[][] = [[]];
  let used = 0;
  for (const run of runs)
    for (const text of run.text) {
      const needed = columnsOf(text) * run.width;
      if (used + needed > columns) [used, rows[rows.length]] = [0, []];
      rows[rows.length - 1].push({ ...run, text });
      used += needed;
    }
  return rows;
}

function textStrip(characters: Run[]) {
  const height = CELL.height * Math.max(1, ...characters.map(character => character.height));
  let left = 0;
  let svg = '';
  for (const character of characters) {
    const cell = columnsOf(character.text) * CELL.width;
    const marks = glyph(character, cell);
    if (marks) svg += `<g transform="matrix(${character.width} 0 0 ${character.height} ${left} ${height})">${marks}</g>`;
    left += cell * character.width;
  }
  return { width: left, height: height + LINE_GAP, svg };
}

/** One character standing on y = 0. */
function glyph({ text, bold, underline, reverse }: Run, cell: number): string {
  const bar = (height: number) => `<rect y="${-height}" width="${cell}" height="${height}" shape-rendering="crispEdges"/>`;
  const ground = reverse ? bar(CELL.height) : underline ? bar(2) : '';
  if (text === ' ') return ground;
  const look = `${bold ? ' font-weight="bold"' : ''}${reverse ? ' fill="#fff"' : ''}`;
  const safe = /[\p{L}\p{N}\p{P}\p{S}]/u.test(text) ? `&#${text.codePointAt(0)};` : '';
  return `${ground}<text x="${cell / 2}" y="-5" text-anchor="middle"${look}>${safe}</text>`;
}

function codeStrip(mark: Extract<Mark, { kind: 'qrcode' | 'barcode' }>) {
  try {
    return mark.kind === 'qrcode' ? qrcodeStrip(mark) : barcodeStrip(mark);
  } catch {
    // A printer, too, passes over a code that it cannot make.
    return { width: 0, height: 0, svg: '' };
  }
}

function qrcodeStrip({ text, module }: { text: string; module: number }) {
  const [{ pixs, pixx }] = bwip.raw('qrcode', text, 'eclevel=M') as { pixs: number[]; pixx: number }[];
  const svg = `<g transform="translate(0 ${2 * module}) scale(${module})">${dots(pixs.length, pixx, dot => pixs[dot])}</g>`;
  return { width: pixx * module, height: (pixx + 4) * module, svg };
}

function barcodeStrip({ text, module, height }: { text: string; module: number; height: number }) {
  const [{ sbs }] = bwip.raw('code93ext', text, 'includecheck') as { sbs: number[] }[];
  const modules = sbs.flatMap((width, stripe) => Array<boolean>(width).fill(stripe % 2 === 0));
  const svg = `<g transform="scale(${module} ${height})">${dots(modules.length, modules.length, dot => modules[dot])}</g>`;
  return { width: modules.length * module, height, svg };
}

function dots(count: number, perRow: number, isBlack: (dot: number) => unknown): string {
  let path = '';
  for (let dot = 0; dot < count; dot++) if (isBlack(dot)) path += `M${dot % perRow} ${Math.floor(dot / perRow)}h1v1h-1z`;
  return `<path d="${path}"/>`;
}

/** A partial cut leaves a bridge in the middle. */
function cutStrip(partial: boolean, width: number): Strip {
  const half = width / 2 + MARGIN - (partial ? 48 : 0);
  const path = `M${-MARGIN} 8h${half}M${width + MARGIN} 8h${-half}`;
  return { width, height: 16, centred: false, svg: `<path d="${path}" stroke="#85888e" stroke-width="3" stroke-dasharray="10 6"/>` };
}
