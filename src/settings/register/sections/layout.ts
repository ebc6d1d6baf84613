import { type CellsChange, lostTablesQuestion, StoredLayout } from '#pos/entry/layout';
import { ordersOfDay } from '#pos/orders';
import { businessDay, isSameTable, type TableCell } from '#records';
import { type GridLimits, isPseudoCell } from '#records/layout';
import { tellFailure } from '#ui';
import type { RegisterPage } from '../register.page';

const NOT_CHANGED = 'The tables were not changed.';

/** "3 / 8: Booth" */
export const tableList = (cells: readonly TableCell[]) =>
  cells
    .filter(cell => !isPseudoCell(cell))
    .map(({ tblno, name }) => (name && !isSameTable(name, tblno) ? `${tblno}: ${name}` : tblno))
    .join(' / ');

/** Changes the layout as it is stored now, and answers with its cells. A failure is told, and answers nothing. */
export async function changeLayout(page: RegisterPage, change: CellsChange, limits?: GridLimits) {
  try {
    return await page.injector.get(StoredLayout).change(page.shopkey, change, limits);
  } catch (error) {
    tellFailure(page.messages, NOT_CHANGED, error);
    return undefined;
  }
}

/** Whether these cells may replace the layout. The hub does not show who is seated, so it looks, and asks if somebody would lose their table. */
export async function mayBecome(page: RegisterPage, cells: readonly TableCell[]) {
  const { db, shopkey, shopoptions: shop } = page;
  try {
    const ongoing = ordersOfDay({ shopkey, day: businessDay(new Date(), shop.resettime), ongoingOnly: true });
    const orders = await page.heldInView.latest('orders', db.list(ongoing, { serverOnly: true }));
    const question = lostTablesQuestion(
      shop.gridSet,
      cells,
      orders.map(({ data }) => data),
    );
    return !question || (await page.ask(messages => messages.confirm(question)));
  } catch (error) {
    tellFailure(page.messages, NOT_CHANGED, error);
    return false;
  }
}
