import type { RosterRecord } from './record';
import { isSameDay, spansOf } from './shifts';

/** For this many hours after the shop's day has turned, or a planned night has ended, a scan may still finish yesterday's work. */
const EARLY_HOURS = 3;
const HOUR_MS = 3_600_000;

/** One of the scanning member's records. `day` shows its `rosterStart` on the same clock as the scan's time. */
export interface WorkDay extends Pick<RosterRecord, 'rosterArr' | 'attendedDate' | 'finishedDate'> {
  id: string;
  day: Date;
}

/** "overwrite" and "unfinished" are questions: the finish is written only when the member agrees. */
export type ScanStep = { step: 'add' | 'nothing' } | { step: 'start' | 'finish' | 'overwrite' | 'unfinished'; record: WorkDay };

/** What the function `scanAttendance` answers. "used": by whom, if by anybody; "late": too old, though nobody had marked it. */
export type ScanAnswer =
  | { outcome: 'started' | 'finished' | 'unfinished' | 'nothing' | 'unknown' | 'late' }
  | { outcome: 'used'; by?: string }
  | { outcome: 'overwrite'; finishedAt: number };

/** What a scan means, given the member's records of today and yesterday, newest first. */
export function scanStep(records: WorkDay[], now: Date, resettime = 0): ScanStep {
  const isToday = ({ day }: WorkDay) => isSameDay(day, now);
  const hasBegunToday = records.some(record => isToday(record) && record.attendedDate);
  for (const record of hasBegunToday ? [] : records.filter(record => !isToday(record))) {
    const lastsInto = (hoursAfter: number) =>
      spansOf(record, record.day).some(({ end }) => isSameDay(end, now) && +now < +end + hoursAfter * HOUR_MS);
    if (!record.attendedDate && lastsInto(0)) return { step: 'start', record };
    if (isOpen(record) && lastsInto(EARLY_HOURS)) return { step: 'unfinished', record };
  }

  // Who did not come yesterday has nothing to finish.
  const [newest, second] = records.filter(record => isToday(record) || record.attendedDate);
  const isEarly = now.getHours() - resettime < EARLY_HOURS;
  if (!newest) return { step: 'add' };
  if (second && isOpen(second)) {
    if (!isEarly) return nextOn(newest);
    return newest.finishedDate ? { step: 'nothing' } : { step: 'unfinished', record: second };
  }
  if (isToday(newest)) return nextOn(newest);
  if (second) return { step: 'nothing' };
  if (!isEarly) return { step: 'add' };
  return isOpen(newest) ? { step: 'unfinished', record: newest } : { step: 'nothing' };
}

const isOpen = ({ attendedDate, finishedDate }: WorkDay) => !!attendedDate && !finishedDate;

const nextOn = (record: WorkDay): ScanStep => ({ step: !record.attendedDate ? 'start' : isOpen(record) ? 'finish' : 'overwrite', record });
