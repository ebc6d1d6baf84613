import { formatDate } from '@angular/common';
import { addDays, businessDay, businessDayOn } from '#records';
import type { Board } from '../../board';

/** A device that sleeps holds its timers back, so the clock is looked at again this often. */
const LONGEST_WAIT_MS = 10 * 60_000;

const dayText = (date: Date) => formatDate(date, 'd MMM y', 'en-US');

/** "5 May 2024", and "5 May 2024~ " in the small hours that still belong to the day before. */
export const dateString = (dayStart: Date, resettime: number, now: Date) => dayText(dayStart) + (now.getHours() < resettime ? '~ ' : '');

export function showToday(board: Board) {
  const today = businessDay(new Date(), board.resettime);
  board.nextResetTime = today.end.getTime();
  board.getdata(today.start);
  dateChangeChecker(board);
}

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

/** Moves on when the business day has ended, and otherwise waits for that. */
export function dateChangeChecker(board: Board) {
  if (!board.nextResetTime) return;
  const now = new Date();
  const left = board.nextResetTime - now.getTime();
  if (left <= 0) return board.start();
  board.getDateString(board.finalStart);
  const toMidnight = businessDay(now).end.getTime() - now.getTime();
  board.held.after('day change', Math.min(left, toMidnight, LONGEST_WAIT_MS), () => dateChangeChecker(board));
}
