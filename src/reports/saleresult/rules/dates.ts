// Days, weeks and months go by the calendar, never by 24 hours: the clocks change twice a year.
import { addDays, type BusinessDay, dayNames, weekStart } from '#records';
import { dateText } from '#ui/date-text';

export type ViewType = 'daily' | 'weekly' | 'monthly';

/** From one midnight up to another. */
export type DateRange = BusinessDay;

/** `startDay` 0 is Sunday. */
export function weekOf(date: Date, startDay: number): DateRange {
  const start = weekStart(date, startDay);
  return { start, end: addDays(start, 7) };
}

export function monthOf(date: Date, monthsLater = 0): DateRange {
  const first = (months: number) => new Date(date.getFullYear(), date.getMonth() + monthsLater + months, 1);
  return { start: first(0), end: first(1) };
}

export function datesIn({ start, end }: DateRange): Date[] {
  const dates: Date[] = [];
  for (let date = start; date < end; date = addDays(date, 1)) dates.push(date);
  return dates;
}

/** One day, week or month on or back. A shorter month gives its last day. */
export function stepped(date: Date, viewtype: ViewType, direction: 1 | -1): Date {
  if (viewtype !== 'monthly') return addDays(date, direction * (viewtype === 'weekly' ? 7 : 1));
  const dates = datesIn(monthOf(date, direction));
  return dates[Math.min(date.getDate(), dates.length) - 1];
}

const resort_days_num = (startDay: number) => dayNames.map((_, column) => (column + startDay) % 7);

export const resort_days = (startDay: number) => resort_days_num(startDay).map(day => dayNames[day]);

/** "Wed 6 Mar 2024" */
const dayText = (date: Date) => dateText(date, 'EEE d MMM y');

export interface DateTexts {
  date: string;
  /** A week's first and last day; otherwise empty. */
  dateArr: { start: string; end: string };
}

/** `isOngoing`: the business day is still running, though its date is over. */
export function dateTexts(date: Date, viewtype: ViewType, startDay: number, isOngoing = false): DateTexts {
  const dateArr = { start: '', end: '' };
  if (viewtype === 'daily') return { date: dayText(date) + (isOngoing ? ' ~' : ''), dateArr };
  if (viewtype === 'monthly') return { date: `1 ~ ${dateText(addDays(monthOf(date).end, -1), 'd MMM y')}`, dateArr };
  const week = weekOf(date, startDay);
  const [start, end] = [week.start, addDays(week.end, -1)].map(dayText);
  return { date: `${start} ~ ${end}`, dateArr: { start, end } };
}
