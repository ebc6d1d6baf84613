import { type StoredTime, toDate } from '..';

export interface Stored<Data> {
  id: string;
  data: Data;
}

/** A stored amount or count, which may be missing or a text. Anything that is no number spoils its document. */
export function numberIn(stored: number | string | null | undefined): number {
  const value = Number(stored ?? 0);
  if (!Number.isFinite(value)) throw new Error(`"${stored}" is not a number.`);
  return value;
}

/** A stored time. Anything else spoils its document. */
export function momentIn(stored: StoredTime | null | undefined): Date {
  const moment = toDate(stored);
  if (!moment) throw new Error('There is no time.');
  return moment;
}
