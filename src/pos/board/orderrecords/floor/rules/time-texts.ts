import { DAY_MS, HOUR_MS, MINUTE_MS, type TableTimer } from '#records';
import type { Occupancy } from './occupancy';

const part = (count: number, unit: string) => (count >= 1 ? `${Math.floor(count)}${unit}` : '');
const daysAndHours = (ms: number) => part(ms / DAY_MS, 'd ') + part((ms / HOUR_MS) % 24, 'h ');

/** Since a table's first order. The running minute counts. */
export function displayTableTime({ firstOrderTime }: Pick<Occupancy, 'firstOrderTime'>, now: Date): string {
  if (!firstOrderTime) return '';
  // The order's time is the server's, and this device may be behind.
  const elapsed = Math.max(0, now.getTime() - firstOrderTime);
  return daysAndHours(elapsed) + (elapsed < DAY_MS ? part(((elapsed / MINUTE_MS) % 60) + 1, 'm') : '');
}

const msLeft = ({ timerout }: TableTimer, now: Date) => Math.max(0, (timerout ?? 0) - now.getTime());

/** What is left of a table's timer, in whole minutes. A timer that was set a moment ago still reads its full length. */
export function displayTimerTime(timer: TableTimer, now: Date): string {
  const left = msLeft(timer, now);
  const shown = timer.timerstart && left ? left + 0.1 * MINUTE_MS : 0;
  return daysAndHours(shown) + part((shown / MINUTE_MS) % 60, 'm');
}

/** The same to the second, and as minutes. */
export function getRemainingTime(timer: TableTimer, now: Date) {
  const left = msLeft(timer, now);
  const timestr = daysAndHours(left) + part((left / MINUTE_MS) % 60, 'm ') + part((left / 1000) % 60, 's ');
  return { timestr, diffnum: Math.round((100 * left) / MINUTE_MS) / 100 };
}

/** How much of the timer has passed, in percent; above 100 once it has run out. */
export const timeDiffTableTimer = ({ timerout, timervalue }: TableTimer, now: Date) =>
  timerout && timervalue ? 100 - (100 * (timerout - now.getTime())) / (timervalue * MINUTE_MS) : undefined;

export function minutesToHoursAndMinutes(minutes: number): string {
  if (minutes < 0) return 'Invalid input';
  return part(minutes / 60, minutes < 120 ? ' hour ' : ' hours ') + part(minutes % 60, ' min');
}
