// The roster goes by the shop's clock, wherever the device is: all its dates are the device's own, with the day and hour that
// this clock shows. Records are turned into such dates as they are read, and back into moments as they are written.
import { addDays, localDate, momentOf, type Shop, shopClock, type Stamp, toDate } from '#records';
import type { RosterRecord, ShiftEntry, Span } from '#records/roster';
import { dateText } from '#ui/date-text';
import type { Week } from './week';

type Zoned = Pick<Shop, 'timeZoneId'>;

const TIMES = ['rosterStart', 'rosterEnd', 'attendedDate', 'finishedDate'] as const;

/** By how many milliseconds the shop's clock is ahead of the device's. */
function aheadAt(shop: Zoned, moment: Date): number {
  const clock = shopClock(shop, moment);
  // Of an hour that the clocks show twice, the text alone would always mean the first.
  if (clock.text === shopClock({}, moment).text) return 0;
  return +localDate(clock) - (+moment - moment.getMilliseconds());
}

export const shownDate = (shop: Zoned, moment: Date) => new Date(+moment + aheadAt(shop, moment));

export const momentShown = (shop: Zoned, shown: Date) =>
  aheadAt(shop, shown) ? new Date(+momentOf(shop, dateText(shown, "yyyy-MM-dd'T'HH:mm:ss")) + shown.getMilliseconds()) : shown;

/** Tells how many milliseconds a planned time lasts. Its dates alone would do, but for a week in which only one of the two clocks changes. */
export function lengthsIn(shop: Zoned, { startDate, endDate }: Week) {
  const isSteady = aheadAt(shop, addDays(startDate, -1)) === aheadAt(shop, addDays(endDate, 1));
  const moment = (shown: Date) => +(isSteady ? shown : momentOf(shop, dateText(shown, "yyyy-MM-dd'T'HH:mm")));
  return ({ start, end }: Span) => moment(end) - moment(start);
}

/** `toDate` of its times shows the shop's clock. `toMillis` stays the moment, so a night on which the clocks change keeps its length. */
export function shownRecord<R extends RosterRecord>(shop: Zoned, record: R): R {
  const times = TIMES.flatMap(field => {
    const moment = toDate(record[field]);
    const ahead = moment ? aheadAt(shop, moment) : 0;
    // Some records hold a time as text or as a number.
    const isStamp = !record[field] || 'toMillis' in Object(record[field]);
    if (!ahead && isStamp) return [];
    return [[field, moment && { toDate: () => new Date(+moment + ahead), toMillis: () => +moment }]];
  });
  return times.length ? { ...record, ...Object.fromEntries(times) } : record;
}

/** What is to be written of a record, whose times are as shown. */
export function storedFields<F extends object>(shop: Zoned, fields: F): F {
  const stored = (time: unknown) => (isTime(time) ? momentShown(shop, toDate(time)) : time);
  const storedShift = (shift: ShiftEntry) => (shift?.startdate instanceof Date ? { ...shift, startdate: stored(shift.startdate) } : shift);
  const entries = Object.entries(fields).map(([field, value]) => {
    if (field === 'rosterArr' && Array.isArray(value)) return [field, value.map(storedShift)];
    return [field, (TIMES as readonly string[]).includes(field) ? stored(value) : value];
  });
  return Object.fromEntries(entries);
}

const isTime = (value: unknown): value is Stamp | Date =>
  value instanceof Date || (typeof value === 'object' && !!value && 'toDate' in value);
