/** The numbers of a shop that has no floor plan: its list of tables, and the number on a guest's stand. */
import { tablenumberModal } from '#pos/entry';
import { changeBillDockets, type Docket } from '#pos/orders';
import { orderPath, shopPath, tableNickname, tableNumber } from '#records';
import { askOnce, rich, tellFailure, tellIfQueued } from '#ui';
import type { Board } from '../../board';
import { HIGHEST_TABLE, isNumberList, numbersIn } from './rules/number-list';

const examples = rich`* Input Example *<br />30 ----&gt; 1,2,...,29,30<br />1-30 ----&gt; 1,2,...,29,30<br />1-3,11-13 ----&gt; 1,2,3,11,12,13`;

export async function tablenumbersetting(board: Board): Promise<void> {
  const { messages, heldInView } = board;
  const text = await askOnce(heldInView, 'table numbers', () =>
    messages.prompt({ header: 'Would you like to change tables?', message: examples, ok: 'Update' }),
  );
  if (text === undefined) return;
  if (!isNumberList(text)) {
    const complaint = { subHeader: 'Your input is incorrect.', message: 'Only available numbers(0~9), dash(-) and comma(,).' };
    const retries = await askOnce(heldInView, 'table numbers', () => messages.confirm({ ...complaint, cancel: 'Close', ok: 'Retry' }));
    return retries ? tablenumbersetting(board) : undefined;
  }

  const realTables = numbersIn(text);
  if (!realTables.length) return;
  try {
    tellIfQueued(messages, await board.db.update(shopPath(board.shopkey), { realTables }));
    board.storage.save('realTables', realTables);
  } catch (error) {
    tellFailure(messages, 'The table numbers were not saved.', error);
  }
}

export async function dineinNumber(board: Board, { orderkey, detail }: Docket) {
  const { gridTables, POSTYPE, db } = board;
  const { data } = await board.dialogs.open(board.heldInView, tablenumberModal, { gridTables, POSTYPE });
  const chosen = data?.item?.tblno ?? data?.dineinno?.trim();
  if (chosen === undefined || chosen === '') return;
  const dineinno = tableNumber(chosen);
  if (dineinno === null || dineinno > HIGHEST_TABLE) return board.presentToast(`Enter a number from 0 to ${HIGHEST_TABLE}.`);

  // The name of an earlier table would go on showing in place of a typed number.
  const tableName = tableNickname(data?.item?.name);
  try {
    await db.update(orderPath(orderkey), { 'detail.dineinno': dineinno, 'detail.tableName': tableName });
    await changeBillDockets(db, detail.shopkey, orderkey, (docket, bill) =>
      bill.orderkeyArr[0] === orderkey ? { ...docket, detail: { ...docket.detail, dineinno, tableName } } : docket,
    );
  } catch (error) {
    tellFailure(board.messages, 'The table number was not saved.', error);
  }
}
