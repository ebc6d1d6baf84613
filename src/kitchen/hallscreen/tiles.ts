/** The taps on the footer: preparations and calls. */
import { clearTableCall } from '#pos/orders';
import { fieldChange, type HallPrepareRow, type Order, type TableCallRow } from '#records';
import { askOnce, tellFailure } from '#ui';
import { elapsed } from '../serving/elapsed';
import { forget, remember } from '../serving/rules';
import type { HallscreenPage } from './hallscreen.page';

const TILES_KEPT = 5;

export async function preparedAction({ gv, serving }: HallscreenPage, row: HallPrepareRow) {
  remember(gv.prepareDoneHistory, row, TILES_KEPT);
  const done = fieldChange<Order>(`detail.itemprepare.${row.itemindex}`, true);
  if (!(await serving.change(row, done, 'The item was not marked as prepared.'))) forget(gv.prepareDoneHistory, row);
}

export async function tableCallAction({ gv, db, messages, shopkey }: HallscreenPage, row: TableCallRow) {
  remember(gv.callDoneHistory, row, TILES_KEPT);
  try {
    await clearTableCall(db, shopkey, row.tableno);
  } catch (error) {
    forget(gv.callDoneHistory, row);
    tellFailure(messages, "The table's call was not cleared.", error);
  }
}

export function undoPrepareDone(page: HallscreenPage) {
  const entries = page.gv.prepareDoneHistory.map(({ title, item, orderdate }) => {
    const count = item.quantity === 1 ? '' : `${item.quantity}X`;
    return {
      text: `${title}] - ${count}${item.hallpreparetext || item.menuname} (${elapsed(orderdate) || '-'})`,
      icon: 'information-circle',
    };
  });
  return showHistory(page, 'Partly Prepared Menu History', entries);
}

export function undoCallDone(page: HallscreenPage) {
  const entries = page.gv.callDoneHistory.map(({ tableno, tablecall, createdDate }) => ({
    text: `${tableno} (${elapsed(createdDate) || '-'})`,
    icon: tablecall.checkout ? 'receipt' : 'notifications',
  }));
  return showHistory(page, 'Call History', entries);
}

/** Only to look at: choosing an entry closes it. */
async function showHistory({ held, messages }: HallscreenPage, header: string, buttons: { text: string; icon: string }[]) {
  await askOnce(held, 'history', () => messages.sheet({ header, buttons }));
}
