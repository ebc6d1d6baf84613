/** How many guests a docket is for, and how many sit at a table. */
import { paxPopover } from '#ordering/cart';
import type { Docket } from '#pos/orders';
import { docIn, guestsCounted, orderPath, tableTimersPath } from '#records';
import { tellFailure } from '#ui';
import type { Board } from '../../board';

const NOT_SAVED = 'The number of guests was not saved.';

export async function setpax(board: Board, event: Event, { orderkey }: Docket) {
  const { data } = await board.dialogs.open(board.heldInView, paxPopover, {}, { event });
  if (!data) return;
  // A count of 0 is stored as null, so the order then holds no number rather than a zero.
  await board.db
    .update(orderPath(orderkey), { 'orderinfo.pax': data.pax || null })
    .catch(error => tellFailure(board.messages, NOT_SAVED, error));
}

export async function setpaxTable(board: Board, event: Event) {
  const cell = board.selectedGridItem;
  if (!cell) return;
  // Unlike the popover for a docket, this one is handed the count that the table has now.
  const { data } = await board.dialogs.open(board.heldInView, paxPopover, { pax: cell.pax }, { event });
  if (data) await seat(board, cell.tblno, data.pax);
}

/** The same number again clears the count. */
export async function doPaxTable(board: Board, guests: number) {
  const cell = board.selectedGridItem;
  // With 4 guests stored, 4 again stores null and 5 stores 5. Anything below 1 clears the count as
  // well.
  if (cell) await seat(board, cell.tblno, guests >= 1 && guests !== cell.pax ? guests : null);
}

/**
 * Merged into the table's timer document, so that a new count does not wipe what else is kept
 * there. A failure is told here and not passed on to the callers.
 */
const seat = ({ db, shopkey, messages }: Board, table: number | string, pax: number | null) =>
  db.merge(docIn(tableTimersPath(shopkey), table), guestsCounted(pax, new Date())).catch(error => tellFailure(messages, NOT_SAVED, error));
