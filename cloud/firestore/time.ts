import { invalid } from '../errors';

/** Whole microseconds since 1970. */
export type Micros = number;

export const toTimestamp = (time: Micros) =>
  `${new Date(Math.floor(time / 1000)).toISOString().slice(0, -1)}${String(time % 1000).padStart(3, '0')}Z`;

/** Writes any RFC 3339 time in UTC with six decimals, so that times compare as texts. */
export function parseTimestamp(input: unknown): string {
  const parts = typeof input === 'string' && /^(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d)(?:\.(\d{1,9}))?(Z|[+-]\d\d:\d\d)$/.exec(input);
  const second = new Date(parts ? parts[1] + parts[3] : NaN);
  const year = second.getUTCFullYear();
  if (!parts || !(year >= 1 && year <= 9999)) throw invalid('A time must be written as in RFC 3339, in the years 1 to 9999.');
  return `${second.toISOString().slice(0, 20)}${(parts[2] ?? '').padEnd(6, '0').slice(0, 6)}Z`;
}

const SECOND: Micros = 1_000_000;

/** What the cloud dates at a commit. The clock below may still be ahead with the computer's, which somebody has set right since. */
export function dateAt(commit: Micros): Micros {
  const now = Date.now() * 1000;
  return commit - now > SECOND ? now : commit;
}

/** Never goes back, and gives every commit a time later than all it has told before. */
export class Clock {
  constructor(private last: Micros) {}

  now(): Micros {
    return (this.last = Math.max(Date.now() * 1000, this.last));
  }

  next(): Micros {
    return (this.last = Math.max(Date.now() * 1000, this.last + 1));
  }

  /** For tests, which set the time forward and back. */
  restart() {
    this.last = 0;
  }
}
