import { type FieldPath, parseFieldPath, valueAt } from './firestore/field-path';
import { textOf } from './firestore/texts';
import { sizeOf } from './firestore/value-parser';
import { numberOf } from './firestore/values';
import type { Fields } from './firestore/wire';
import { shopkeyIn } from './sender';

/** A document or picture that somebody writes, as far as it counts. */
export interface Written {
  collection: string;
  /** Its path: a shop has one for each table's cart. */
  list: string;
  isChange?: boolean;
  isBelowShop?: boolean;
  shopkey: string | undefined;
  /** In bytes, like all that follow. */
  size: number;
  growth: number;
  /** Of an order's lines. */
  lines?: number;
  /** Tables that a booking takes beside those that it had. They are taken until staff turn it down. */
  tables?: number;
}

/** Of a document's path, in tables and indexes. */
const COPIES_OF_PATH = 7;
const LEAST_BYTES_OF_LINE = 450;
const ADULTS_AT_A_TABLE = 4;

/** What is larger counts as several. */
const BYTES_A_USE = 20_000;
/** The same at approved shops, for all but new orders: all the shop's screens fetch it. */
const BYTES_A_USE_ON_SCREENS = 5000;

const [LINES, ADULTS, TABLES] = ['detail.item', 'adults', 'tablelist'].map(parseFieldPath);
const [LAYOUT, SEATS] = ['gridSet', 'bookingOption.totalPeople'].map(parseFieldPath);

function lengthAt(fields: Fields | undefined, path: FieldPath) {
  const list = fields && valueAt(fields, path);
  return list && 'arrayValue' in list ? (list.arrayValue.values?.length ?? 0) : 0;
}

/** Of what the app writes, the text on the disk is at most thrice as long. A null has one byte, and takes twenty-six there. */
const sizeOnDisk = (path: string, fields: Fields | undefined) =>
  fields ? Math.max(sizeOf(fields), textOf(fields).length / 3) + COPIES_OF_PATH * path.length : 1;

function sizeOfLines(order: Fields | undefined) {
  const lines = order && valueAt(order, LINES);
  return lines ? Math.max(sizeOf({ lines }), lengthAt(order, LINES) * LEAST_BYTES_OF_LINE) : 1;
}

function tablesOf(fields: Fields | undefined, tables: FieldPath, people: FieldPath) {
  const count = numberOf(fields && valueAt(fields, people)) || 0;
  return Math.max(lengthAt(fields, tables), Math.ceil(count / ADULTS_AT_A_TABLE));
}

/** Where guests book by their number, a hall may have few tables on its floor. */
export const tablesOfShop = (shop: Fields | undefined) => tablesOf(shop, LAYOUT, SEATS);

export function writtenAt(path: string, before: Fields | undefined, after: Fields | undefined): Written {
  const segments = path.split('/');
  const size = sizeOnDisk(path, after);
  return {
    collection: segments.at(-2)!,
    list: segments.slice(0, -1).join('/'),
    // Whoever deletes what is not there has added nothing.
    isChange: !!before || !after,
    isBelowShop: segments.length > 2,
    shopkey: ['list', 'report', 'ananlytics'].includes(segments[0]) ? segments[1] : shopkeyIn(after ?? before),
    size,
    growth: size - sizeOnDisk(path, before),
    lines: sizeOfLines(after),
    tables: tablesOf(after, TABLES, ADULTS) - tablesOf(before, TABLES, ADULTS),
  };
}

/** As how many writes it counts. */
export function usesOf({ collection, isChange, size, lines = 1, tables = 1 }: Written, isApproved: boolean) {
  if (collection === 'picture') return Math.ceil(size / 2 ** 20);
  // By its lines: the rest is copies of the shop's categories, and a café's guests could place five orders at a large one.
  if (collection === 'order' && !isChange) return Math.ceil(lines / BYTES_A_USE);
  const ofSize = Math.ceil(size / (isApproved ? BYTES_A_USE_ON_SCREENS : BYTES_A_USE));
  return collection === 'booking' ? Math.max(ofSize, tables) : ofSize;
}
