import type { Database } from '#platform';
import { type Booking, bookingsPath, BookingState, isSameTable, type Order, type Shop, type TableCell, tableLabel } from '#records';
import { bookingNow, tablesOf } from '#records/bookings';
import { isBrick } from '#records/layout';

/** The next ones that are still to come. */
export async function bookingsAhead(db: Database, shopkey: string, shop: Shop): Promise<Booking[]> {
  const where = [['shopkey', '==', shopkey] as const, ['bookingdate.value', '>=', bookingNow(shop, new Date())] as const];
  const query = { collection: bookingsPath, where, orderBy: ['bookingdate.value'] as const, limit: 500 };
  return (await db.list(query, { serverOnly: true })).map(({ data }) => data);
}

/**
 * A table that is deleted or renumbered leaves its orders without a cell to check out from, and its bookings without a table. So staff are
 * asked first. Nothing when no table that goes has either.
 */
export function lostTablesQuestion(
  before: readonly TableCell[],
  after: readonly TableCell[],
  orders: readonly Order[],
  bookings: readonly Booking[],
) {
  const stays = ({ tblno }: TableCell) => after.some(cell => isSameTable(cell.tblno, tblno) && !isBrick(cell));
  const owes = ({ tblno }: TableCell) => orders.some(({ orderinfo, detail }) => isSameTable(detail.tableno, tblno) && !orderinfo.paid);
  const booked = bookings.filter(({ state }) => state !== BookingState.cancelled).flatMap(tablesOf);
  const isBooked = (cell: TableCell) => booked.some(({ tblno }) => isSameTable(tblno, cell.tblno));
  const gone = before.filter(cell => !stays(cell));
  const lost = gone.filter(cell => owes(cell) || isBooked(cell));
  if (!lost.length) return undefined;
  const losesOrders = lost.some(owes);
  return {
    header: losesOrders ? 'Table has unpaid orders' : 'Table has bookings',
    subHeader: lost.map(cell => tableLabel(cell)).join(', '),
    message: [
      'The new layout does not have this table.',
      ...(losesOrders ? ['Its orders will only be found under "All", and can be moved from there.'] : []),
      ...(lost.some(isBooked)
        ? ['Its bookings keep the old number, so others can book the same place. Please move them in the calendar.']
        : []),
      'Guests can no longer order by its QR codes or its tablet.',
    ].join(' '),
    ok: 'Continue',
  };
}
