import { formatDate } from '@angular/common';
import { type StoredTime, toDate } from '#records';

/** A time in words by a pattern of Angular's: `dateText(time, 'h:mm a, d MMM')` gives "9:05 AM, 4 Mar". No time gives no text. */
export function dateText(time: StoredTime | null | undefined, pattern: string): string {
  const date = toDate(time);
  return date ? formatDate(date, pattern, 'en-US') : '';
}
