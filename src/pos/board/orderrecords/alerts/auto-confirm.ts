/** Where staff switch this device's automatic confirmation. The session does the confirming. */
import { type AutoConfirmMode, deviceKeys } from '#app';
import { ConfirmLog } from '#app/auto-confirm';
import { OrderState } from '#records';
import { askOnce } from '#ui';
import type { Board } from '../../board';
import { changeShop } from '../tools/change-shop';

const WATCHDOG_MS = 5000;
const SELF_TEST_MS = 2000;

const MODES = [
  { label: 'Preparing', value: '2' },
  { label: 'Ready', value: '3' },
  { label: 'Done', value: '0' },
  { label: 'NO AUTO CONFIRM', value: false },
] as const;

const TIMES = [
  { label: 'ASAP', value: null },
  ...['10', '15', '20', '25', '30', '35', '40', '50'].map(value => ({ label: `${value} mins`, value })),
  { label: '1 hour', value: '60' },
];

export async function chooseMode(board: Board) {
  const answer = await askOnce(board.heldInView, 'auto confirm', () =>
    board.messages.chooseAnd<AutoConfirmMode | false, string>({
      header: 'Auto Order Confirm',
      subHeader: 'New orders will automatically be changed as you set.',
      message: 'Save on this device',
      options: MODES.map(mode => ({ ...mode, checked: mode.value === (board.gv.autoorderconfirm || false) })),
      buttons: ['Cancel', 'Done'],
    }),
  );
  if (!answer) return;
  if (!answer.chosen) return switchOff(board, 'ordermanagement_autoconfirmOFFPopUp');
  if (answer.chosen === '2') return chooseTime(board, '2');
  await switchOn(board, answer.chosen);
  if (board.favTools['autoorderconfirm'] == null) await changeShop(board, { 'favTools.autoorderconfirm': true }, 'The favourite');
}

export async function chooseTime(board: Board, mode: AutoConfirmMode) {
  const current = TIMES.find(({ value }) => value === board.gv.autoorderconfirmTime) ?? TIMES[0];
  const answer = await askOnce(board.heldInView, 'auto confirm', () =>
    board.messages.chooseAnd({
      header: 'Set Preparing Time',
      message: 'Estimated preparation time',
      options: TIMES.map(time => ({ ...time, checked: time === current })),
      buttons: ['Cancel', 'Done'],
    }),
  );
  if (!answer) return;
  const time = answer.chosen ?? null;
  board.gv.autoorderconfirmTime = time;
  board.storage.save(deviceKeys.autoorderconfirmTime, time);
  await switchOn(board, mode);
  await changeShop(board, { preparingTime: time }, 'The preparing time for customers');
}

async function switchOn(board: Board, mode: AutoConfirmMode) {
  board.gv.autoorderconfirm = mode;
  board.storage.save(deviceKeys.autoorderconfirm, mode);
  await board.authdata.subscribe_autoconfirm();
  board.presentToast('Started Auto Confirm');
}

/** `control` names for the log where it was switched off. */
export async function switchOff(board: Board, control: string) {
  board.gv.autoorderconfirm = false;
  board.storage.save(deviceKeys.autoorderconfirm, false);
  await board.authdata.unsubscribe_autoconfirm();
  board.presentToast('Disabled Auto Confirm');
  await board.injector.get(ConfirmLog).record(control);
}

/** An order that is still new after a while has been missed: a listener that is opened anew sees it again. */
export function checkAutoConfirm(board: Board, orderkey: string) {
  board.held.after(`confirmation of ${orderkey}`, WATCHDOG_MS, () => {
    if (!board.gv.autoorderconfirm || board.dockets.get(orderkey)?.detail.state !== OrderState.new) return;
    void board.authdata.subscribe_autoconfirm();
    console.warn('reconnect_autoconfirm');
    if (!board.recordAutoConfirmErr) void board.injector.get(ConfirmLog).record('reconnect_autoconfirm');
    board.recordAutoConfirmErr = true;
  });
}

export async function selfTest(board: Board) {
  const isMain = await askOnce(board.heldInView, 'self test', () =>
    board.messages.confirm({
      header: 'Check main POS',
      message: 'Is this main POS?\nMain POS includes auto order confirm test.',
      cancel: "No, it isn't",
      ok: 'Yes, it is.',
    }),
  );
  if (!isMain) return;
  board.messages.loading('Starting Self Test...', { duration: SELF_TEST_MS });
  if (board.gv.autoorderconfirm) await board.authdata.subscribe_autoconfirm();
}
