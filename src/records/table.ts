import type { Keyed } from './edited-list';
import type { ServerTime } from './changes';
import { HOUR_MS } from './durations';
import { randomDigits } from './keys';
import type { ServiceType } from './order-type';
import { collectionPath, docPath } from './paths';
import type { Shop } from './shop';
import { type Stamp, toDate } from './stamp';

/** The four cells that end every layout and filter the dockets. */
export type PseudoTable = 'dinein' | 'pickup' | 'delivery' | 'all';

/** An element of the shop's `gridSet`. Positions and sizes are grid units, five to a table. */
export interface TableCell extends Keyed {
  /** Unique among the cells, bricks included. */
  tblno: number | PseudoTable;
  /** The number or a nickname; "Uber" marks the marketplace's table. */
  name: string | number;
  /** A "brick" is a wall or a counter. */
  type: 'rect' | 'circ' | 'diamond' | 'brick';
  x: number;
  y: number;
  cols: number;
  rows: number;
  minItemCols?: number;
  minItemRows?: number;
  disableCheckout?: boolean;
  /** A "checkout" lock is released when staff come back from the payment. */
  clientTabletLock?: boolean | 'checkout';
  /** Orders here are paid when they are placed. */
  apppayRequired?: boolean;
  /** Whose prices count at this table. */
  ordertype?: ServiceType | '';
  autoshortno?: boolean;
  /** Bricks only. */
  bgColor?: string;
  brickType?: 'circ';
  bookable?: boolean;
  /** The most and the fewest guests of a booking. */
  bookablePeople?: number;
  minimumPeople?: number;
  /** The booking settings mark the four pseudo cells. */
  nottbl?: boolean;
}

/** A table as the number that orders are stored and found by; null for "takeaway", a pseudo cell or nothing. */
export function tableNumber(table: number | string | null | undefined): number | null {
  return /^\d+$/.test(String(table).trim()) ? Number(table) : null;
}

/** Older layouts call a round brick "brickCirc". */
export const isBrick = ({ type }: Pick<TableCell, 'type'>) => String(type).startsWith('brick');

/** The cell of a table, whether its number comes as a number or as text. Bricks have numbers too, but nobody sits at them. */
export function findTable(gridSet: readonly TableCell[] | null | undefined, table: number | string | null | undefined) {
  const wanted = tableNumber(table);
  return wanted === null ? undefined : gridSet?.find(cell => tableNumber(cell.tblno) === wanted && !isBrick(cell));
}

/** Whether two keys mean the same cell: the number 5 and the text "5" do. No table is the same as nothing. */
export const isSameTable = (one: number | string | null | undefined, other: number | string | null | undefined) =>
  one != null && one !== '' && String(tableNumber(one) ?? one) === String(tableNumber(other) ?? other);

/** "Window", or "Table.7" for a table that goes by its number. */
export const tableLabel = ({ tblno, name }: { tblno: number | string; name?: string | number | null }, word = 'Table.') =>
  name && !isSameTable(name, tblno) ? String(name) : `${word}${tblno}`;

/** A table's name as orders keep it: null when it is only a number. */
export const tableNickname = (name: string | number | null | undefined) => (name && !Number(name) ? String(name) : null);

/** A table that goes by its number has no name and is a dine-in table. Without a layout nothing is known of it. */
export function describeTable(gridSet: readonly TableCell[] | null | undefined, table: string) {
  if (!table || !gridSet?.length) return { name: null, type: null };
  const cell = findTable(gridSet, table);
  const named = cell && !Number(cell.name) ? cell : undefined;
  return { name: tableNickname(named?.name), type: named?.ordertype || 'dinein' };
}

/** An order at the table of this name counts as the marketplace's, which has been paid there. */
const MARKETPLACE = 'Uber';

/** What guests' orders call their table; undefined where they cannot order. On a floor without tables, any number will do. */
export function guestsTable({ gridSet }: Shop, table: string) {
  const tables = (gridSet ?? []).filter(cell => tableNumber(cell.tblno) !== null && !isBrick(cell));
  const described = describeTable(tables, table);
  return (tables.length && !findTable(tables, table)) || described.name === MARKETPLACE ? undefined : described;
}

export const NO_ORDERS_AT_TABLE = 'This table takes no orders. Please ask our staff.';

/** What a party takes along when staff move it. */
export interface Brought {
  /** The table from which it came. */
  cameFrom?: number;
}

/** `list/{shopkey}/flexgroupcat/{tblno}`: staff have opened the hidden groups of the menu to the table. */
export interface TableFlexGroup extends Brought {
  open?: boolean;
  openedDate?: Stamp;
}

/** It ends with its party. This is for one that was switched on where nobody has ordered since. */
const LONGEST_BUFFET_MS = 12 * HOUR_MS;

export const hasBuffet = (group: TableFlexGroup | undefined, now: Date) =>
  !!group?.open && !(Number(now) - Number(toDate(group.openedDate)) > LONGEST_BUFFET_MS);

export const flexGroupsPath = (shopkey: string) => collectionPath<TableFlexGroup>('list', shopkey, 'flexgroupcat');

/** `list/{shopkey}/tablecall/{tblno}`: the table waits for staff, or for its bill. */
export interface TableCall {
  call: boolean;
  checkout: boolean;
  createdDate?: Stamp;
}

export const tableCallsPath = (shopkey: string) => collectionPath<TableCall>('list', shopkey, 'tablecall');

/** `list/{shopkey}/tableTimer/{tblno}`: a table's timer and its guests. Either is written without the other. */
export interface TableTimer extends Brought {
  /** Milliseconds since 1970, as `timerout`. */
  timerstart?: number | null;
  timerout?: number | null;
  /** The timer's length in minutes. */
  timervalue?: number | null;
  /** The number of guests; 0 is none. */
  pax?: number | null;
  /** When they were counted, in milliseconds since 1970. */
  paxstart?: number | null;
  /** The timer came with a party that joined others here. These were counted, and keep their number when it goes back. */
  isPaxOfOthers?: boolean;
}

export const tableTimersPath = (shopkey: string) => collectionPath<TableTimer>('list', shopkey, 'tableTimer');

/** A table's guests, counted now. Without a number the count is cleared. */
export const guestsCounted = (pax: number | null | undefined, now: Date): Pick<TableTimer, 'pax' | 'paxstart'> =>
  pax ? { pax, paxstart: now.getTime() } : { pax: null, paxstart: null };

/** `list/{shopkey}/tableMoves/{tblno}`: where staff have moved the party that left the table last. Only functions write it. */
export interface TableMove {
  /** The table where the party had its orders, which may be the one into which this was merged. */
  from: number;
  to: number;
  movedDate: Stamp;
  /** The `movedDate` of the move that this takes back. It concerns only who has come by that. */
  undoes?: Stamp;
}

/** A guest who has scanned a table's code so long ago has gone, and so has his party. */
export const LONGEST_VISIT_MS = 5 * HOUR_MS;

/** What a guest's phone knew of the table's moves as it came there, by its scan or with its party. */
export interface TableArrival {
  shopkey: string;
  table: string;
  /** `movedDate` of the last one, in milliseconds; 0 for none. */
  lastMove: number;
  /** By the phone's clock, in milliseconds. */
  time: number;
  /** It came with its party, not by a scan. */
  isMoved?: boolean;
}

export const tableMovesPath = (shopkey: string) => collectionPath<TableMove>('list', shopkey, 'tableMoves');

/** How one device runs the table timers. */
export interface TableTimerOptions {
  /** Minutes of the timer that was started last. */
  lastValue?: number | null;
  /** Timers are kept in the database, for all devices to see. */
  syncTimer?: boolean;
  /** The timer's card counts the guests too. */
  paxControl?: boolean;
  /** A table's timer starts and stops with its buffet. */
  linkBuffet?: boolean;
  /** The hourglass blinks when fewer minutes than this are left; 10 when absent. */
  blinkTrigger?: number | null;
  /** The lengths that are offered, in minutes; `TIMER_LENGTHS` when there are none. */
  timerIntervalArr?: number[];
}

export const TIMER_LENGTHS: readonly number[] = [15, 30, 45, 60, 90, 120, 150, 180, 240];

/** Whether the number of guests is kept with the table, beside its orders. */
export const countsGuestsByTable = ({ useTablePax, testfeature }: Shop, options?: TableTimerOptions) =>
  !!(useTablePax || testfeature?.tablePax || (testfeature?.tableTimer && options?.paxControl));

/** `list/{shopkey}/tableOrder/{tblno}`: what a table's guests must enter to order. Only staff can read it. */
export interface TableOrderCode {
  /** Four digits; null while the shop asks for no codes. Older ones are numbers. */
  pwd?: string | number | null;
  /** The codes before it. Phones of guests who stay on go on sending them, which is no guess. */
  earlier?: TableOrderCode['pwd'][];
  /** The codes of guests whom staff have moved here from other tables. Nobody has told them this one. */
  movedHere?: TableOrderCode['pwd'][];
  /** What guests had put into the table's shared cart by then is not theirs who have the present code. */
  renewedDate?: Stamp;
  /** When guests had been served all that they had paid for in advance. They may have left since. */
  servedDate?: Stamp;
  /** Opens the table's shared cart to whoever has the code. It changes with the dates, which anybody can work out from the table's orders. */
  cartKey?: number | null;
}

export const tableCodePath = (shopkey: string, tableno: number) => docPath<TableOrderCode>('list', shopkey, 'tableOrder', tableno);

/** A party of twenty dockets that moves renews its table's code with each. */
const MOST_EARLIER = 30;

/** Of tables that are put together. */
export function earlierCodes(codes: TableOrderCode[]): TableOrderCode['pwd'][] {
  const present = codes.flatMap(({ pwd, movedHere }) => [pwd, ...(movedHere ?? [])]);
  const known = [...present, ...codes.flatMap(({ earlier }) => earlier ?? [])].filter(code => code != null);
  return [...new Set(known)].slice(0, MOST_EARLIER);
}

export const newCartKey = () => Number(randomDigits(9));

/** A new code for a table. `renewedDate` is the database's mark for its own time. */
export const newTableCode = (renewedDate: ServerTime) => ({
  pwd: randomDigits(4),
  movedHere: [],
  renewedDate,
  cartKey: newCartKey(),
});
