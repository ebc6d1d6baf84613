import { HOUR_MS } from '../durations';
import type { Shop } from '../shop';
import { shopClock } from '../shop-clock';
import { addDays, isSameDay } from '../time-text';
import type { RosterRecord } from './record';
import { dayIn, spansOf } from './shifts';

/** For this many hours after the shop's day has turned, or a planned night has ended, a scan may still finish yesterday's work. */
const EARLY_HOURS = 3;

/** One of the scanning member's records. `day` is that of its `rosterStart`. */
export interface WorkDay extends Pick<RosterRecord, 'rosterArr' | 'attendedDate' | 'finishedDate'> {
  id: string;
  day: Date;
}

/** "overwrite" and "unfinished" are questions: the finish is written only when the member agrees. */
type ScanStep = { step: 'add' | 'nothing' } | { step: 'start' | 'finish' | 'overwrite' | 'unfinished'; record: WorkDay };

/** What the function `scanAttendance` answers. "used": by whom, if by anybody; "late": too old, though nobody had marked it. */
export type ScanAnswer =
  | { outcome: 'started' | 'finished' | 'unfinished' | 'nothing' | 'unknown' | 'late' }
  | { outcome: 'used'; by?: string }
  | { outcome: 'overwrite'; finishedAt: number };

/** What a scan means, given the member's records from yesterday to tomorrow, newest first. */
export function scanStep(records: WorkDay[], now: Date, shop: Shop): ScanStep {
  const date = dayIn(shop, now);
  const on = (days: number) => records.filter(({ day }) => isSameDay(day, addDays(date, days)));
  const [yesterday, today, tomorrow] = [on(-1), on(0), on(1)];
  const shifts = (record: WorkDay) => spansOf(shop, record, record.day);

  // Who comes a little early for a shift at midnight starts tomorrow's work.
  const coming = tomorrow.find(record => shifts(record).some(({ start }) => +start - +now < HOUR_MS));
  if (coming && !today.some(isOpen)) return nextOn(coming);

  // A planned night belongs to the day on which it began, whenever the shop's day turns.
  for (const record of today.some(({ attendedDate }) => attendedDate) ? [] : yesterday) {
    const lasts = (hoursMore: number) =>
      shifts(record).some(({ end }) => isSameDay(dayIn(shop, end), date) && +now < +end + hoursMore * HOUR_MS);
    if (!record.attendedDate && lasts(0)) return { step: 'start', record };
    if (isOpen(record) && lasts(EARLY_HOURS)) return { step: 'unfinished', record };
  }

  // Who did not come yesterday has nothing to finish.
  const [newest, second] = [...today, ...yesterday.filter(({ attendedDate }) => attendedDate)];
  const isEarly = shopClock(shop, now).time / HOUR_MS - (Number(shop.resettime) || 0) < EARLY_HOURS;
  if (!newest) return { step: 'add' };
  if (second && isOpen(second)) {
    if (!isEarly) return nextOn(newest);
    return newest.finishedDate ? { step: 'nothing' } : { step: 'unfinished', record: second };
  }
  if (today.length) return nextOn(newest);
  if (second) return { step: 'nothing' };
  if (!isEarly) return { step: 'add' };
  return isOpen(newest) ? { step: 'unfinished', record: newest } : { step: 'nothing' };
}

const isOpen = ({ attendedDate, finishedDate }: WorkDay) => !!attendedDate && !finishedDate;

const nextOn = (record: WorkDay): ScanStep => ({ step: !record.attendedDate ? 'start' : isOpen(record) ? 'finish' : 'overwrite', record });
