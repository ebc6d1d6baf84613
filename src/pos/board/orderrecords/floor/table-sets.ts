import { type TableSet, tableSetsPath, withLocksOf } from '#records/layout';
import { tellFailure } from '#ui';
import type { Board } from '../../board';
import { storeLayout } from './editing';

/** Opens the list of the shop's named layouts, or closes it. */
export async function loadGridSet(board: Board) {
  if (board.gridSetLoading) return;
  if (board.gridSetList.length) return void (board.gridSetList = []);
  board.gridSetLoading = true;
  try {
    const sets = await board.db.currentList({ collection: tableSetsPath(board.shopkey) });
    board.gridSetList = sets.filter(({ data }) => Array.isArray(data.gridSet)).map(({ id, data }) => ({ ...data, key: id }));
    if (!board.gridSetList.length) board.presentToast('No tablet set');
  } catch (error) {
    tellFailure(board.messages, 'The table sets did not load.', error);
  } finally {
    board.gridSetLoading = false;
  }
}

export async function selectGridSet(board: Board, { gridSet }: TableSet) {
  const isStored = await storeLayout(board, stored => withLocksOf(stored, gridSet));
  if (isStored) board.gridSetList = [];
}
