import { serverTime } from '#platform';
import { cashinoutPath, typedAmount } from '#records';
import { askOnce, type Field, tellFailure } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { Board } from '../../board';

const AMOUNT: Field = { type: 'number', min: 0, attributes: { inputmode: 'decimal', step: 0.01 } };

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
  const answer = await askOnce(board.heldInView, 'cash drawer', () =>
    board.messages.form({
      header: 'Cash Drawer Opened',
      subHeader: 'Cash In / Out',
      fields: {
        cashin: { ...AMOUNT, label: 'Cash In', placeholder: 'Amount of Putting cash in' },
        cashout: { ...AMOUNT, label: 'Cash Out', placeholder: 'Amount of Taking cash out' },
        reason: { label: 'purpose', placeholder: 'Purpose (optional)', value: purpose },
      },
      buttons: ['Cancel', 'Done'],
      check: ({ cashin, cashout, reason }) => {
        const amounts = [cashin, cashout].filter(Boolean);
        const isUsable = amounts.length ? amounts.every(amount => typedAmount(amount) !== undefined) : !reason;
        return isUsable || 'Please enter amount of cash that put in or take out';
      },
    }),
  );
  if (!answer?.values.cashin && !answer?.values.cashout) return;
  const filled = Object.fromEntries(Object.entries(answer.values).filter(([, text]) => text));
  await board.db
    .add(cashinoutPath(board.shopkey), { createdDate: serverTime(), ...filled })
    .catch(error => tellFailure(board.messages, 'The cash was not recorded.', error));
}
