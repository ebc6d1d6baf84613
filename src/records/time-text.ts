export const dayNames = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;
export type DayName = (typeof dayNames)[number];

/** The same time of day, some calendar days on. Not every day has 24 hours. */
export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(moved.getDate() + days);
  return moved;
}

/** Reads "AM 9:00" or "PM 12:30" as that time on a day. A text without a time gives an invalid date, which lies in no range. */
export function parseTimeString(text: string, day: Date): Date {
  const [, mark, hour, minute] = /(AM|PM) (\d{1,2}):(\d{2})/.exec(text) ?? [];
  const hours = (Number(hour) % 12) + (mark === 'PM' ? 12 : 0);
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, Number(minute));
}

/** "PM 5:00~AM 2:00" begun on a day. An end that is not after the start lies on the next day. */
export function parseRange(range: string, day: Date): { start: Date; end: Date } {
  const [from, to = ''] = range.split('~');
  const start = parseTimeString(from, day);
  const end = parseTimeString(to, day);
  return { start, end: end > start ? end : parseTimeString(to, addDays(day, 1)) };
}

/** Whether now lies in a range begun today, or yesterday. Both bounds count. */
export function isInRange(range: string | null | undefined, now: Date, yesterday = false): boolean {
  const { start, end } = parseRange(range ?? '', yesterday ? addDays(now, -1) : now);
  return start <= now && now <= end;
}

/** The same for a comma list of ranges. "Closed" and an empty text hold none. */
export const isInRanges = (text: string | null | undefined, now: Date, yesterday = false) =>
  (text ?? '').split(',').some(range => isInRange(range, now, yesterday));

/** Whether the first range of a text begins in the afternoon or evening and ends in the morning. */
export function runsOvernight(text: string | null | undefined): boolean {
  const [start, end = ''] = (text ?? '').split('~');
  return start.includes('PM') && end.includes('AM');
}
