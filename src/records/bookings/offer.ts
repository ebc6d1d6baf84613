import type { BookedTable, Booking, BookingOptions } from '../booking';
import { isEqual } from '../copy';
import { HOUR_MS } from '../durations';
import type { Shop } from '../shop';
import { findTable, isBrick, type TableCell } from '../table';
import { bookingLength, bookingOptionsOf } from './options';

export const isBookable = (cell: TableCell) => !isBrick(cell) && cell.bookable !== false;

/** The most tables that a guest chooses for one booking. */
export const mostTables = ({ tableMultiSelectable }: BookingOptions) => Math.max(Number(tableMultiSelectable) || 0, 1);

export function tablesOf({ table, tablelist }: Booking): BookedTable[] {
  if (Array.isArray(tablelist) && tablelist.length) return tablelist;
  return table == null ? [] : [{ tblno: table, name: String(table) }];
}

/**
 * Those of its tables that a guest can choose on the booking page, which any device can get round. A booking keeps the tables that it `had`:
 * staff seat it where they like.
 */
export function offeredTables(booking: Booking, shop: Shop, had?: Booking) {
  const [asked, cells] = [tablesOf(booking), [shop.gridSet ?? []].flat().filter(cell => !!cell)];
  const keysOf = (tables: typeof asked) => tables.map(table => String(table?.tblno));
  if (had && isEqual(keysOf(asked), keysOf(tablesOf(had)))) return asked;
  let fewest = 0;
  const fitting = asked.filter(table => {
    const cell = findTable(cells, table?.tblno);
    if (!cell || !isBookable(cell)) return false;
    fewest += Number(cell.minimumPeople) || 0;
    return fewest <= (booking.adults ?? 0);
  });
  return fitting.slice(0, mostTables(bookingOptionsOf(shop)));
}

/** Until when a guest's booking takes its tables; also here staff may have given it longer. */
export function offeredEnd({ bookingdate: { value, endvalue } }: Booking, shop: Shop, had?: Booking) {
  if (!endvalue || (had?.bookingdate.value === value && had.bookingdate.endvalue === endvalue)) return endvalue;
  const options = bookingOptionsOf(shop);
  // A shop without slots is asked for an hour.
  return Math.min(endvalue, value + Math.max(bookingLength(options), options.useBooktime ? 0 : HOUR_MS));
}
