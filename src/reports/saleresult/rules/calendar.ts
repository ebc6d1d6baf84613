import { addDays, isSameDay, sumOf } from '#records';
import { datesIn, type DateRange, weekOf } from './dates';

/** A day with a report has an amount. Behind the last of them the cells are blank. */
export interface CalendarDay {
  date: Date | null;
  /** 0 is Sunday. */
  day: number;
  totalamount?: number;
}

export interface CalendarRow {
  data: CalendarDay[];
}

/** The month with the days of its neighbours that share a week with it. */
export const weeksAround = ({ start, end }: DateRange, startDay: number): DateRange => ({
  start: weekOf(start, startDay).start,
  end: weekOf(addDays(end, -1), startDay).end,
});

/** `days` are oldest first. Each stands at its date, whatever is missing between them. */
export function setCalendarData(month: DateRange, days: { date: Date; totalamount: number }[], startDay: number): CalendarRow[] {
  const last = days.at(-1)?.date;
  if (!last) return [];
  const cells = datesIn({ start: weekOf(month.start, startDay).start, end: weekOf(last, startDay).end }).map(date => ({
    date: date > last ? null : date,
    day: date.getDay(),
    totalamount: days.find(other => isSameDay(other.date, date))?.totalamount,
  }));
  return Array.from({ length: cells.length / 7 }, (_, week) => ({ data: cells.slice(week * 7, week * 7 + 7) }));
}

/** Of a row or a column. Days without sales do not lower the average. */
export function totalAndAverage(cells: CalendarDay[]) {
  const amounts = cells.flatMap(({ totalamount }) => totalamount || []);
  const total = sumOf(amounts, amount => amount);
  return { total, average: amounts.length ? total / amounts.length : 0 };
}
