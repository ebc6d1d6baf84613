import type { BookableRange, BookingOptions } from '#records';
import { minutesIn, timeAfter } from '#records/bookings';

export const MOST_RANGES = 3;
const MOST_SLOTS = 30;
const DAY_MINUTES = 24 * 60;
const QUARTERS = [0, 15, 30, 45];

export const intervals = [
  { value: '00:30', text: '30 mins interval', label: '30 min' },
  { value: '01:00', text: '1 hour interval', label: '1 h' },
  { value: '01:30', text: '1 hour 30 mins interval', label: '1 h 30 min' },
  { value: '02:00', text: '2 hours interval', label: '2 h' },
];

export const intervalFields = (timerange: string | null) => ({
  timerange,
  rangeHour: timerange ? Math.floor(minutesIn(timerange) / 60) : null,
  rangeMin: timerange ? minutesIn(timerange) % 60 : null,
});

export function newRange(interval: string | null = '01:00'): BookableRange {
  return { ...intervalFields(interval), start: null, end: null, startdate: null, enddate: null, timelist: [] };
}

/** Without an offset, so that it names the same time everywhere. */
export const pickedDate = (time: string) => `2000-01-01T${time}:00`;

/** Where no end was picked: the start and the interval's whole hours. */
const usualEnd = (start: string, { timerange }: BookableRange) => timeAfter(minutesIn(start) + Math.floor(minutesIn(timerange) / 60) * 60);

/** A copy to work on. Its times count; what the pickers held may have been read in another zone. */
export function openedRange(stored: BookableRange): BookableRange {
  const { start, end, enddate } = stored;
  const hasEnd = start && end && (enddate || end !== usualEnd(start, stored));
  return { ...newRange(null), ...stored, startdate: start ? pickedDate(start) : null, enddate: hasEnd ? pickedDate(end) : null };
}

/** A range with the end and the slots that follow from what was picked. `tables` is the number of bookable tables. */
export function makeDynamicBookableTime(range: BookableRange, options: BookingOptions, tables: number): BookableRange {
  const { start } = range;
  if (!start) return { ...range, end: null, timelist: [] };
  const end = (range.enddate && range.end) || usualEnd(start, range);
  const step = minutesIn(options.useBooktime ? range.timerange : options.timerange);
  const span = Math.min(minutesIn(end), DAY_MINUTES) - minutesIn(start);
  const length = step && span > 0 ? Math.min(Math.ceil(span / step), MOST_SLOTS) : 1;
  const timelist = Array.from({ length }, (_, at) => ({
    time: timeAfter(minutesIn(start) + at * step),
    booked: false,
    bookableCount: tables,
  }));
  return { ...range, end, timelist };
}

/** The times that more than one range offers. */
export function duplicateTimes(ranges: readonly BookableRange[]): string[] {
  const times = ranges.flatMap(({ timelist = [] }) => timelist.map(({ time }) => time));
  return times.filter((time, at) => times.indexOf(time) !== at);
}

/** What a range's two pickers offer. */
export function choicesFor({ timerange, start }: BookableRange) {
  const [interval, from] = [minutesIn(timerange), minutesIn(start)];
  const minutes = interval % 60 === 30 ? [0, 30] : QUARTERS;
  const firstHour = start ? Math.min(Math.floor(from / 60) + Math.floor(interval / 60), 23) : 0;
  const later = minutes.filter(minute => interval < 60 || minute >= from % 60);
  return {
    minutes,
    endHours: Array.from({ length: 24 - firstHour }, (_, at) => firstHour + at),
    endMinutes: later.length ? later : minutes,
  };
}
