/** A stored time. The database client's time stamps fit; in the cloud's functions stored times arrive as `Date`. */
export interface Stamp {
  toDate(): Date;
  toMillis(): number;
}

/** Every form a stored time is met in. The last two are what JSON leaves of a time stamp, on a device and on a server. */
export type StoredTime =
  Stamp | Date | number | string | { seconds: number; nanoseconds?: number } | { _seconds: number; _nanoseconds?: number };

/** Any stored time as a date; undefined when there is none or it cannot be read. Numbers are milliseconds. */
export function toDate(time: Stamp | Date): Date;
export function toDate(time: StoredTime | null | undefined): Date | undefined;
export function toDate(time: StoredTime | null | undefined): Date | undefined {
  if (time == null) return undefined;
  const date = read(time);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

const isStamp = (time: object): time is Stamp => typeof (time as Partial<Stamp>).toDate === 'function';

/** Anybody can store a map with fields of these names, and anything in them. */
function read(time: StoredTime): Date {
  if (typeof time !== 'object' || time instanceof Date) return new Date(time);
  if (isStamp(time)) return time.toDate();
  const [seconds, nanoseconds = 0] = 'seconds' in time ? [time.seconds, time.nanoseconds] : [time._seconds, time._nanoseconds];
  return new Date(Number.isFinite(seconds) && Number.isFinite(nanoseconds) ? seconds * 1000 + nanoseconds / 1e6 : NaN);
}
