import type { StorageKey } from '#platform';
import { isPlatformStaff, shopClock, type SurchargeChange, toDate } from '#records';
import { askOnce, type FormField, rich } from '#ui';
import { dateText } from '#ui/date-text';
import type { Board } from '../../board';
import { changeShop } from './change-shop';

/** The rate that this device has switched off last. */
const SAVED_RATE: StorageKey<number> = { name: 'saved_surcharge' };
const HISTORY_LENGTH = 10;
const NUMBERS_ONLY = 'Please insert number only.';
const PERCENT: FormField = { type: 'number', min: 0, max: 100 };

/** In the order of the stored week. */
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'June', 'July', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

const wholePercent = (typed: number) => Math.trunc(Math.min(Math.max(typed, 0), 100));
const historyOf = ({ shopdata }: Board) => (Array.isArray(shopdata?.surchargeHistory) ? shopdata.surchargeHistory : []);

export function historyWith(board: Board, value: number, direct: boolean): SurchargeChange[] {
  const { uid, name } = board.gv.user ?? {};
  const change = { uid: uid ?? '', name: name ?? '', date: new Date(), value: value >= 0 ? value : null, direct };
  return [change, ...historyOf(board)].slice(0, HISTORY_LENGTH);
}

export async function toggleRate(board: Board) {
  if (board.surchargerate) {
    board.storage.save(SAVED_RATE, board.surchargerate);
    return apply(board, 0, true);
  }
  const saved = await board.storage.get(SAVED_RATE);
  return saved ? apply(board, saved, true) : askForRate(board);
}

export async function askForRate(board: Board) {
  const history = isPlatformStaff(board.gv.user) ? historyOf(board) : undefined;
  if (history?.length === 0) board.presentToast('No surcharge history');
  const answer = await askOnce(board.heldInView, 'surcharge', () =>
    board.messages.form({
      header: 'Set surcharge for today.',
      subHeader: 'Type surcharge rate as percent.',
      message: rich`Set 0 to disable, any number for enable.${history?.length ? rich`<br>(dev below)${history.map(historyBlock)}` : ''}`,
      fields: { val: { ...PERCENT, placeholder: 'Only number', value: board.surchargerate || '' } },
      buttons: ['Cancel', 'Set by Day', 'Confirm'],
    }),
  );
  if (answer?.button === 'Set by Day') await askForWeek(board);
  if (answer?.button !== 'Confirm' || !answer.values.val) return;
  const typed = Number(answer.values.val);
  if (Number.isNaN(typed)) board.presentToast(NUMBERS_ONLY);
  else await apply(board, typed, false);
}

async function apply(board: Board, typed: number, direct: boolean) {
  const surcharge = wholePercent(typed);
  if (!(await changeShop(board, { surcharge, surchargeHistory: board.getSurchargeHistory(typed, direct) }, 'The surcharge'))) return;
  board.presentToast(direct && !surcharge ? 'Surcharge off' : `${surcharge}% surcharge rate has been applied.`);
}

function historyBlock({ date, value, direct, name, uid }: SurchargeChange, position: number) {
  const time = toDate(date);
  const when = time && dateText(time, `H:m:s, EEE d '${MONTHS[time.getMonth()]}' y`);
  const lines = [`${position + 1}]   ${when ?? ''}`, `Surcharge: ${value} ${direct ? '(Toggle)' : ''}`, name, rich`<small>${uid}</small>`];
  return rich`${[...lines, '-'.repeat(25)].map(line => rich`<br>${line}`)}`;
}

export async function askForWeek(board: Board) {
  const field = (weekday: number): [string, FormField] => [
    WEEKDAYS[weekday].toLowerCase(),
    { ...PERCENT, label: WEEKDAYS[weekday], placeholder: WEEKDAYS[weekday], value: board.shopdata?.surchargeByDay?.[weekday] || '' },
  ];
  const answer = await askOnce(board.heldInView, 'surcharge', () =>
    board.messages.form({
      header: 'Set auto surcharge by day',
      cssClass: 'two-columns',
      message: 'It will be automatically apply on each day of the week.',
      fields: Object.fromEntries([1, 2, 3, 4, 5, 6, 0].map(field)),
      buttons: ['Cancel', 'Clear surcharge by day', 'Save'],
    }),
  );
  if (!answer) return undefined;
  if (answer.button !== 'Save') return changeShop(board, { surchargeByDay: null }, 'The surcharge');

  const typed = WEEKDAYS.map(day => Number(answer.values[day.toLowerCase()]));
  if (typed.some(Number.isNaN)) return void board.messages.alert({ message: NUMBERS_ONLY });
  const surchargeByDay = typed.map(rate => wholePercent(rate) || null);
  const today = shopClock(board.shopdata ?? {}, new Date()).weekday;
  return changeShop(board, { surcharge: surchargeByDay[today] ?? 0, surchargeByDay }, 'The surcharge');
}
