import { type DepositUse, isSameDay, toDate } from '#records';
import { dateText } from '#ui/date-text';

/** "1 person", "3 people" */
export const peopleText = (count: number) => `${count} ${count === 1 ? 'person' : 'people'}`;

/** "Used 7:42 PM, Hana", with the day unless that is today. */
export function usedText({ time, by }: DepositUse, now = new Date()): string {
  const words = `Used ${dateText(time, isSameDay(toDate(time), now) ? 'h:mm a' : 'h:mm a, d/MMM')}`;
  return by ? `${words}, ${by}` : words;
}
