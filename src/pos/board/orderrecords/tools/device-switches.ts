/** The tools that each device has for itself. */
import { deviceKeys } from '#app';
import { withPricesShown } from '#records';
import { askOnce, type FormField } from '#ui';
import type { Board } from '../../board';
import { boardKeys } from '../board-keys';
import { changeShop } from './change-shop';

const SHORT_NUMBER: FormField = { type: 'number', min: 0, max: 9999 };

export function toggleAwake(board: Board) {
  board.awakemode = !board.awakemode;
  board.storage.save(boardKeys.awakemode, board.awakemode);
  void board.shell.screen.keepAwake(board.awakemode);
  board.presentToast(board.awakemode ? 'Keep Awake Screen' : 'Allow Sleep Screen');
}

export function toggleHallMode(board: Board) {
  board.hallMode = !board.hallMode;
  board.storage.save(boardKeys.hallMode, board.hallMode);
  board.delistCatRenew();
  board.reload();
  board.presentToast(board.hallMode ? 'Hall Screen Activated !' : 'Hall Screen Deactivated');
}

export async function toggleCustomerscreen(board: Board) {
  const active = !board.gv.viewbillmode;
  await board.customerScreen.set(board.shopkey, active);
  if (active) board.displayAlert('On', 'The payment process is displayed on customer screen.');
  else board.displayAlert('Off');
}

export async function askForShortNumbers(board: Board) {
  const range = await board.storage.get(deviceKeys.shortno);
  const answer = await askOnce(board.heldInView, 'short numbers', () =>
    board.messages.form({
      header: 'Set short number on Add Order',
      subHeader: 'Type number range. (eg:1-99)',
      message: 'Set 0-0 to disable, any number for enable.',
      fields: {
        start: { ...SHORT_NUMBER, placeholder: 'First Number (Only number)', value: range?.start },
        end: { ...SHORT_NUMBER, placeholder: 'Last Number (Only number)', value: range?.end },
      },
      buttons: ['Cancel', 'Confirm'],
    }),
  );
  if (!answer?.values.start || !answer.values.end) return;
  const typed = [answer.values.start, answer.values.end].map(text => Math.trunc(Number(text)));
  if (typed.some(Number.isNaN)) return void board.messages.alert({ message: 'Please insert number only.' });

  const [start, end] = typed.map(number => Math.max(number, 1));
  if (typed.every(number => number === 0)) await board.storage.remove(deviceKeys.shortno);
  else await board.storage.set(deviceKeys.shortno, { start, end, current: start });
  board.presentToast('Setting done.');
}

/** Unlike the range, this holds for the whole shop: the server then gives the numbers. */
export async function toggleServerShortNumbers(board: Board) {
  const useshortno = !board.useshortno;
  const changes = withPricesShown(board, { 'addorder_option.useshortno': useshortno });
  if (!(await changeShop(board, changes, 'The setting'))) return;
  if (useshortno) board.displayAlert('Use short number', 'Order will contain short number.');
  else board.displayAlert('Not use short number', 'No more short number on orders.');
}
