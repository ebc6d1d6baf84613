/*
 * Holds wording shared by waitlist views: the closed notice, a line for a period's start and end,
 * and a pipe for two-digit counts.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import { twoDigits } from '#records';
import type { Period } from '#records/waitlist';
import { dateText } from '#ui/date-text';

export const OUTSIDE_HOURS = "It's not business hours.";

/** For developers: "PM 17:00, Wed 4 Mar 2026 ~ AM 2:00, Thu 5 Mar 2026" */
export const hoursLine = (hours: Period | undefined) =>
  (hours ? [hours.start, hours.end] : [])
    .map(moment => `${moment.getHours() > 12 ? 'PM' : 'AM'} ${dateText(moment, 'H:mm, EEE d MMM y')}`)
    .join(' ~ ');

@Pipe({ name: 'twoDigits' })
export class TwoDigitsPipe implements PipeTransform {
  /**
   * A count that is not there yet is shown as zero.
   */
  transform(count: number | undefined) {
    return twoDigits(count ?? 0);
  }
}
