/** The preparing time that customers are shown in their carts. */
import { askOnce, rich } from '#ui';
import type { Board } from '../../board';
import { changeShop } from './change-shop';

const LONGEST_MINUTES = 180;
const WORDS = { header: 'Preparing Time', message: 'Show preparing time to customers for online app order.' };

const ORDER_TYPES = [
  { value: 'dinein', label: 'Dine-in', inToast: 'Dinein' },
  { value: 'takeaway', label: 'Takeaway', inToast: 'Takeaway' },
  { value: 'delivery', label: 'Delivery', inToast: 'Delivery' },
] as const;

const save = (board: Board, preparingTime: number | null) => changeShop(board, { preparingTime }, 'The preparing time');

export async function pickTime(board: Board) {
  const buttons = [
    { text: 'OFF', role: 'destructive' as const, value: null },
    ...[10, 20, 30, 40, 50, 60].map(value => ({ text: `${value} min`, value })),
  ];
  const minutes = await askOnce(board.heldInView, 'preparing time', () => board.messages.sheet({ header: WORDS.header, buttons }));
  if (minutes === undefined || !(await save(board, minutes))) return;
  if (!minutes) return board.presentToast('Preparing Time for Customer has been set OFF');
  const types = ORDER_TYPES.filter(({ value }) => board.preparingTimeDisplay[value]).map(type => type.inToast);
  board.presentToast(
    rich`Preparing Time for Customer has been set <b>${minutes} min</b> ${types.length ? 'for ' : ''}${types.join(' / ')}`,
  );
}

export async function typeTime(board: Board) {
  const answer = await askOnce(board.heldInView, 'preparing time', () =>
    board.messages.form({
      ...WORDS,
      fields: { time: { placeholder: 'Preparing Time', value: board.preparingTime || '', attributes: { inputmode: 'decimal' } } },
      buttons: ['Cancel', 'OrderType to visible', 'Confirm'],
    }),
  );
  if (!answer) return;
  if (answer.button === 'OrderType to visible') return chooseOrderTypes(board);
  const minutes = Number(answer.values.time) || 0;
  if (minutes >= 0 && minutes <= LONGEST_MINUTES) await save(board, minutes);
  else board.presentToast('Please enter the appropriate preparation time.');
}

export async function chooseOrderTypes(board: Board) {
  const shown = board.preparingTimeDisplay;
  const options = ORDER_TYPES.map(({ value, label }) => ({ value, label, checked: !!shown[value], disabled: value === 'delivery' }));
  const ticked = await askOnce(board.heldInView, 'preparing time', () => board.messages.chooseMany({ ...WORDS, options, ok: 'Confirm' }));
  if (!ticked) return;
  const preparingTimeDisplay = { dinein: ticked.includes('dinein'), takeaway: ticked.includes('takeaway'), delivery: !!shown.delivery };
  await changeShop(board, { preparingTimeDisplay }, 'The choice of order types');
}
