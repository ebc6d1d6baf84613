import { addDays, businessDay, businessDayOn } from '#records';
import { dateText } from '#ui/date-text';
import type { Board } from '../../board';
import * as events from '../events';

const dayText = (date: Date) => dateText(date, 'd MMM y');

/** "5 May 2024", and "5 May 2024~ " in the small hours that still belong to the day before. */
export const dateString = (dayStart: Date, resettime: number, now: Date) => dayText(dayStart) + (now.getHours() < resettime ? '~ ' : '');

/** Shows the business day that begins on a calendar date; none later than today's. */
export function showDate(board: Board, date: Date) {
  const { start } = businessDayOn(date, board.resettime);
  const today = businessDay(new Date(), board.resettime).start;
  board.getdata(start < today ? start : today);
}

export function stepDay(board: Board, days: 1 | -1) {
  showDate(board, addDays(board.finalStart, days));
  board.presentToast(dayText(board.finalStart));
}

/** Shows today, and each new business day as it begins, also when the device has slept through that. */
export function dateChangeChecker(board: Board) {
  const { held, runningDay } = board;
  held.open('day change', () =>
    runningDay.follow(board.resettime, today => {
      board.getdata(today.start);
      events.started(board);
    }),
  );
  held.open('midnight', () => runningDay.follow(0, () => board.getDateString(board.finalStart)));
}
