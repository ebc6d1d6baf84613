import { addDays, minutesOfDay, parseTimeString } from '../time-text';
import type { RosterRecord, ShiftEntry } from './record';

export interface Span {
  start: Date;
  end: Date;
}

export function shiftsOf({ rosterArr }: Pick<RosterRecord, 'rosterArr'>): ShiftEntry[] {
  const slots = Array.isArray(rosterArr) ? rosterArr : [];
  return slots.flatMap(slot => (typeof slot === 'string' ? { time: slot } : (slot ?? []))).filter(({ time }) => time);
}

/** When a shift begins and ends on a day. Undefined for a text that is no shift. */
export function spanOf({ time }: ShiftEntry, day: Date): Span | undefined {
  const [start, end = ''] = time.split('~');
  const length = minutesOfDay(end) - minutesOfDay(start);
  if (Number.isNaN(length)) return undefined;
  return { start: parseTimeString(start, day), end: parseTimeString(end, length < 0 ? addDays(day, 1) : day) };
}

export const spansOf = (record: Pick<RosterRecord, 'rosterArr'>, day: Date) => shiftsOf(record).flatMap(shift => spanOf(shift, day) ?? []);
