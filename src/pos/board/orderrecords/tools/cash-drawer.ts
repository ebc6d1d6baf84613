import { cashinoutPath } from '#records';
import { askForCashEntry } from '#reports/cash';
import { askOnce, tellFailure } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { Board } from '../../board';

export async function openWithRecord(board: Board) {
  const unlock = () =>
    askPasscode(board.messages, {
      header: 'Cashdrawer is locked',
      placeholder: 'Password for management',
      code: board.authdata.codes?.password_manage,
      wrong: 'Password for management is incorrect',
    });
  if (board.lockCashdrawer && !(await askOnce(board.heldInView, 'cash drawer', unlock))) return;
  board.openCashdrawer();
  await board.cashinout();
}

export async function recordCash(board: Board, purpose?: string) {
  const answer = await askOnce(board.heldInView, 'cash drawer', () => askForCashEntry(board.messages, { reason: purpose }));
  if (!answer?.values.cashin && !answer?.values.cashout) return;
  const filled = Object.fromEntries(Object.entries(answer.values).filter(([, text]) => text));
  await board.db
    .add(cashinoutPath(board.shopkey), { createdDate: board.db.now(), ...filled })
    .catch(error => tellFailure(board.messages, 'The cash was not recorded.', error));
}
