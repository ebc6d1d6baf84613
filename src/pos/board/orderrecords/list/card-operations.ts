/** What staff do to a card that concerns nobody else: unfolding, selecting, the note, clearing by hand. */
import { serverTime } from '#platform';
import type { Docket } from '#pos/orders';
import { type Changes, isPaid, type Order, type OrderLine, orderPath, OrderState } from '#records';
import { askOnce, rich, tellFailure } from '#ui';
import type { Board } from '../../board';

/** Opens or closes a part that only one card shows at a time. */
export function unfold(board: Board, order: Docket, part: 'moreon' | 'tooltipon') {
  for (const docket of board.data) if (docket[part]) board.mark(docket, { [part]: false });
  board.mark(order, { [part]: !order[part] });
}

/** A combo is selected line by line, and let go as a whole. */
export function checkToggleMenuitem(board: Board, order: Docket, tapped: OrderLine) {
  const position = order.detail.item.indexOf(tapped);
  const combo = tapped.checked && tapped.sepKey;
  board.checkLines(order, (line, at) => (at === position ? !line.checked : line.checked && !(combo && line.sepKey === combo)));
}

export async function editordernote(board: Board, order: Docket) {
  const { noteDraft } = order;
  if (noteDraft === undefined) return;
  board.mark(order, { noteDraft: undefined });
  try {
    await board.db.update(orderPath(order.orderkey), { 'orderinfo.comment': noteDraft, 'orderinfo.commentChanged': serverTime() });
    board.kitchenPaper.noteChanged(order, noteDraft);
  } catch (error) {
    board.mark(order, { noteDraft });
    tellFailure(board.messages, 'The note was not saved.', error);
  }
}

function clearingOf(order: Docket | undefined): Changes<Order> | undefined {
  if (!order || !isPaid(order) || order.detail.state !== OrderState.done) return undefined;
  const { processdone, tableno = null } = order.detail;
  const offTable = { 'detail.tablenowas': tableno, 'detail.tableno': null };
  if (!processdone) return { 'detail.processdone': true, ...offTable };
  return tableno ? offTable : undefined;
}

function questionOf({ detail }: Docket) {
  if (!detail.processdone)
    return {
      header: 'Process done',
      message: rich`Manually make done & clear this order <br/>(state completed and paid)`,
      ok: 'Filter & Clear',
    };
  if (detail.tablenowas) return undefined;
  return { header: 'Clear Docket', message: 'Manually clear this order that completed and paid from the table.', ok: 'Clear' };
}

/** Takes a finished and paid order off the board and its table. */
export async function filterorderManually(board: Board, order: Docket) {
  if (!clearingOf(order)) return;
  const question = questionOf(order);
  if (question && !(await askOnce(board.heldInView, 'clear docket', () => board.messages.confirm(question)))) return;

  // Another device may have moved or cleared it while the question stood.
  const fields = clearingOf(board.dockets.get(order.orderkey));
  try {
    if (fields) await board.db.update(orderPath(order.orderkey), fields);
  } catch (error) {
    tellFailure(board.messages, 'The docket was not cleared.', error);
  }
}
