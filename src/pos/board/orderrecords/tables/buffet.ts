/** While a table's buffet is open, its guests are offered the menu's buffet groups. */
import { serverTime } from '#platform';
import { docIn, flexGroupsPath, tableLabel } from '#records';
import { askOnce, rich, tellFailure, tellIfQueued } from '#ui';
import type { Board } from '../../board';
import { changeShop } from '../tools/change-shop';
import { clearTimers } from './timers';

/**
 * Opening writes a document under the table's number and closing deletes it. The timer follows
 * only if linkBuffet is on, and only after the switch went through, since a failure returns from
 * the catch block.
 */
export async function setflexgroupcat(board: Board) {
  const cell = board.selectedGridItem;
  if (!cell || !board.isTableSelected) return;
  const table = Number(cell.tblno);
  const { linkBuffet, lastValue } = board.tableTimerOptions;
  const path = docIn(flexGroupsPath(board.shopkey), table);
  try {
    const switching = cell.flexgroupcat ? board.db.delete(path) : board.db.set(path, { open: true, openedDate: serverTime() });
    tellIfQueued(board.messages, await switching);
  } catch (error) {
    return tellFailure(board.messages, 'The buffet was not switched.', error);
  }
  if (!linkBuffet) return;
  // Opening starts a timer with the last value used. Without a last value, a timer that the table
  // already has is cleared, and closing clears it too. With lastValue 90, opening sets 90; with
  // none and a timervalue of 60, opening clears the 60.
  if (!cell.flexgroupcat && lastValue) await board.setTableTimer(lastValue, table);
  else if (cell.flexgroupcat || cell.timervalue) await clearTimers(board, [table]);
}

export async function setflexgroupcatAll(board: Board) {
  // The list is fixed before the question, so exactly the tables that staff read in the message
  // are closed.
  const open = board.gridTables.filter(cell => cell.flexgroupcat);
  if (!open.length) return board.presentToast('No buffet On tables');
  const question = { header: 'All Buffet ON Tables', message: open.map(cell => tableLabel(cell, '')).join(', '), ok: 'All OFF' };
  if (!(await askOnce(board.heldInView, 'buffet', () => board.messages.confirm(question)))) return;
  // One batch closes the tables together, so a failure does not leave some of them open.
  await board.db
    .batch(writes => open.forEach(({ tblno }) => writes.delete(docIn(flexGroupsPath(board.shopkey), tblno))))
    .catch(error => tellFailure(board.messages, 'The buffets were not closed.', error));
}

export async function buffetCatOptions(board: Board) {
  if (board.selectedGridItem?.flexgroupcat) return board.presentToast('Please turn off the buffet-on first');
  // A setting that was never stored counts as false, which ticks the second option.
  const wasOnly = !!board.timerServerOptions.buffetOnly;
  const buffetOnly = await askOnce(board.heldInView, 'buffet', () =>
    board.messages.choose({
      header: 'Buffet Operation',
      subHeader: 'Applies to all tables',
      message: rich`The change takes effect from <br/>the newly entered table order.`,
      options: [
        { label: 'Buffet Category Only', value: true, checked: wasOnly },
        { label: 'Buffet and Normal Categories', value: false, checked: !wasOnly },
      ],
      ok: 'Confirm',
    }),
  );
  // False is a real answer here, the one for both kinds of categories, so only undefined means
  // that staff backed out.
  if (buffetOnly === undefined) return;
  const outcome = await changeShop(board, { 'timerServerOptions.buffetOnly': buffetOnly }, 'The buffet operation');
  // The activation message is for a change from off to on. Confirming the option that was already
  // set passes no text.
  if (outcome) tellIfQueued(board.messages, outcome, buffetOnly && !wasOnly ? 'Buffet Only has been activated.' : undefined);
}
