/** The board waits for the table that a move or a merge goes to. */
import { Messages, Presenter, whileShown } from '#ui';
import type { Board } from '../../board';
import { leaveEditMode } from '../floor/editing';

export function askForTarget(board: Board, prompt: string) {
  leaveEditMode(board);
  board.closeMorePanels();
  if (!board.isSplit) board.content?.nativeElement.scrollTo({ top: 0, behavior: 'smooth' });
  // Its button is the only way out of the mode, so no other toast may take its place.
  const ownMessages = new Messages(board.injector.get(Presenter));
  const toast = ownMessages.toast(prompt, { position: 'top', color: 'danger', duration: 0, button: 'Cancel' });
  void whileShown(board.heldInView, 'target prompt', toast).closed.then(isCancelled => isCancelled && board.clearSelectMode());
}

export function clearSelectMode(board: Board) {
  if (board.filterType) board.clearSelected();
  board.selectmode = board.selecteditem = board.sourceTable = null;
  board.selecteditemArr = [];
  board.closeMorePanels();
  board.heldInView.release('target prompt');
}
