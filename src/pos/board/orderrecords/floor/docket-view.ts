import type { Board } from '../../board';
import type { DocketType } from '../board-state';
import { boardKeys } from '../lifecycle';

const views: DocketType[] = ['docketsview', 'combinedview', 'simpleview'];

/** How the selected table's dockets are shown; without a view, the next one. */
export function totalTableSeg(board: Board, view = views[(views.indexOf(board.dockettype) + 1) % views.length]) {
  board.dockettype = view;
  board.contentResetScroll();
  board.storage.save(boardKeys.dockettype, view);
}
