// What a change of shifts writes, given the record as it is stored now. Hours that were scanned meanwhile are never among it.
import { type Plain, type Shop, toDate } from '#records';
import { type RosterRecord, type ShiftEntry, shiftsOf, type Span, spanOf, timeOn } from '#records/roster';

export type Fields = Partial<Plain<RosterRecord>>;

const MEMO_LENGTH = 20;

export const memoOf = (typed: string) => Array.from(typed).slice(0, MEMO_LENGTH).join('');

export function earlierStart(stored: RosterRecord | undefined, start: Date): Fields {
  return !stored || start < toDate(stored.rosterStart) ? { rosterStart: start } : {};
}

/** Once only: a write whose answer was lost is made again, and two managers may plan the same. */
export function shiftsWith(stored: RosterRecord | undefined, shift: ShiftEntry): ShiftEntry[] {
  const shifts = shiftsOf(stored ?? {});
  const isThere = shifts.some(({ time, memo }) => time === shift.time && (memo || '') === (shift.memo || ''));
  return isThere ? shifts : [...shifts, shift];
}

export function withShift(stored: RosterRecord | undefined, shift: ShiftEntry, { start, end }: Span): Fields {
  const storedEnd = toDate(stored?.rosterEnd);
  return {
    rosterArr: shiftsWith(stored, shift),
    ...earlierStart(stored, start),
    ...((!storedEnd || storedEnd < end) && { rosterEnd: end }),
  };
}

export function inOrderOfStart(shop: Shop, shifts: ShiftEntry[], day: Date): ShiftEntry[] {
  return shifts
    .map(shift => ({ ...shift, startdate: spanOf(shop, shift, day)?.start ?? timeOn(shop, day, 0) }))
    .sort((a, b) => +a.startdate - +b.startdate);
}

/** The stored shifts with `shift` replaced or taken out. Another device may have moved it; undefined when it has gone. */
export function replacingShift(stored: RosterRecord, shift: ShiftEntry, by: (found: ShiftEntry) => ShiftEntry[]): ShiftEntry[] | undefined {
  const shifts = shiftsOf(stored);
  const same = shifts.filter(({ time }) => time === shift.time);
  const found = same.find(({ memo }) => memo === shift.memo) ?? same[0];
  return found && shifts.flatMap(other => (other === found ? by(found) : other));
}
