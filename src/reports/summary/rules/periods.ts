// The periods that are paid out. Their days are dates of the device's calendar; which moments belong to a day does not depend on the device.
import { addDays, PAYOUT_CLOCK, periodIn } from '#records';
import { dateText } from '#ui/date-text';

/** Who took the cards: the payment platform, which pays out by the day, or the card gateway. */
export type Mode = 'servora' | 'stripe';

export interface PayoutPeriod {
  name: 'Daily' | 'Weekly' | 'Bi-Monthly';
  firstDate: Date;
  lastDate: Date;
  invoicedate: Date;
}

/** Until October 2022 the gateway's money was paid out twice a month. A step across the change lands on the period beside it. */
const WEEKLY_AFTER = { shown: new Date('2022-10-15'), prev: new Date('2022-10-22'), next: new Date('2022-10-09') };

/** "16 / Oct" */
export const formatDate = (date: Date | undefined) => dateText(date, 'd / MMM');

const onDay = (inMonthOf: Date, day: number) => new Date(inMonthOf.getFullYear(), inMonthOf.getMonth(), day);
const justBefore = (date: Date) => new Date(date.getTime() - 1);

function getThisDay(date: Date): PayoutPeriod {
  const day = date.getDate();
  return { name: 'Daily', firstDate: onDay(date, day), lastDate: justBefore(onDay(date, day + 1)), invoicedate: onDay(date, day + 2) };
}

function getWeeklyOrBiMonthlyTimeFrame(date: Date, now: Date): PayoutPeriod {
  const on = (day: number) => onDay(date, day);
  if (date > WEEKLY_AFTER.shown) {
    const sunday = date.getDate() - date.getDay();
    return { name: 'Weekly', firstDate: on(sunday), lastDate: justBefore(on(sunday + 7)), invoicedate: on(sunday + 11) };
  }
  const [firstDate, end] = date.getDate() <= 15 ? [on(1), on(16)] : [on(16), new Date(date.getFullYear(), date.getMonth() + 1)];
  const lastDate = new Date(end.getTime() - 1000);
  return { name: 'Bi-Monthly', firstDate, lastDate, invoicedate: firstDate < now && now < lastDate ? now : lastDate };
}

/** The first and the last moment of what a period pays out. */
export function momentsOf({ firstDate, lastDate }: PayoutPeriod) {
  const { from, before } = periodIn(PAYOUT_CLOCK, dateText(firstDate, 'yyyy-MM-dd'), dateText(lastDate, 'yyyy-MM-dd'));
  return [from, justBefore(before)] as const;
}

export const periodOf = (mode: Mode, date: Date, now: Date) =>
  mode === 'servora' ? getThisDay(date) : getWeeklyOrBiMonthlyTimeFrame(date, now);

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
