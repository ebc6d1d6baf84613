// The periods that are paid out, on the device's calendar.
import { formatDate } from '@angular/common';
import { addDays } from '#records';

/** Who took the cards: the payment platform, which pays out by the day, or the card gateway. */
export type Mode = 'servora' | 'stripe';

export interface Period {
  name: 'Daily' | 'Weekly' | 'Bi-Monthly';
  firstDate: Date;
  lastDate: Date;
  invoicedate: Date;
}

/** Until October 2022 the gateway's money was paid out twice a month. A step across the change lands on the period beside it. */
const WEEKLY_AFTER = { shown: new Date('2022-10-15'), prev: new Date('2022-10-22'), next: new Date('2022-10-09') };

export const dateText = (date: Date | undefined, pattern: string) => (date ? formatDate(date, pattern, 'en-US') : '');

/** "16 / Oct" */
export const dayText = (date: Date | undefined) => dateText(date, 'd / MMM');

export function periodOf(mode: Mode, date: Date, now: Date): Period {
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  const on = (dayOfMonth: number, hour = 0) => new Date(year, month, dayOfMonth, hour);
  if (mode === 'servora') return { name: 'Daily', firstDate: on(day), lastDate: on(day, 23), invoicedate: on(day + 2) };

  if (date > WEEKLY_AFTER.shown) {
    const sunday = day - date.getDay();
    return { name: 'Weekly', firstDate: on(sunday), lastDate: new Date(on(sunday + 7).getTime() - 1), invoicedate: on(sunday + 11) };
  }
  const [firstDate, end] = day <= 15 ? [on(1), on(16)] : [on(16), new Date(year, month + 1)];
  const lastDate = new Date(end.getTime() - 1000);
  return { name: 'Bi-Monthly', firstDate, lastDate, invoicedate: firstDate < now && now < lastDate ? now : lastDate };
}

/** A date in the period before or after, at the same time of day. */
export function stepped(mode: Mode, date: Date, direction: 'prev' | 'next'): Date {
  const step = direction === 'next' ? 1 : -1;
  if (mode === 'servora') return addDays(date, step);
  if (date > WEEKLY_AFTER[direction]) return addDays(date, 7 * step);
  const half = (date.getDate() < 16 ? 0 : 1) + step;
  const moved = new Date(date);
  moved.setMonth(date.getMonth() + Math.floor(half / 2), half % 2 ? 16 : 1);
  return moved;
}
