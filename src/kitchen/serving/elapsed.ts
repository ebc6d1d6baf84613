import { type Stamp, toDate } from '#records';
import { DateAgoPipe } from '#ui';

const dateAgo = new DateAgoPipe();

/** "8m"; empty for what has no time yet. */
export const elapsed = (since: Stamp | Date | undefined, now = new Date()) =>
  dateAgo.transform(now.getTime() - (toDate(since)?.getTime() ?? NaN));
