/*
 * Sorts a day's entries into waiting, completed and cancelled lists, and formats what their rows
 * show. Identity matters in listsOf: it reuses the objects already on screen, so rows that redraw
 * only on a changed input are left alone. The other functions keep no state, and both wait texts
 * share waitUntil, so they round alike.
 */
import type { Doc } from '#platform';
import { isEqual, type Stamp, toDate, twoDigits, type WaitingEntry } from '#records';
import { hoursAndMinutes } from '#records/waitlist';
import { dateText } from '#ui/date-text';

export type ListedEntry = WaitingEntry & { id: string };

/** The three lists of a day's entries, which come newest first. One that has not changed stays the same object, and so its row. */
export function listsOf(docs: readonly Doc<WaitingEntry>[], shown: readonly ListedEntry[] = []) {
  // The entries shown must come from all three lists together; any left out come back as new
  // objects and redraw their rows.
  const before = new Map(shown.map(entry => [entry.id, entry]));
  const entries = docs
    .map(({ id, data }): ListedEntry => {
      // The id is set after the data, so it wins over a field of the same name. Known entries
      // carry an id too, which lets the two be compared whole.
      const [fresh, known] = [{ ...data, id }, before.get(id)];
      return known && isEqual(known, fresh) ? known : fresh;
    })
    .reverse();
  // A seated party without a confirmdate counts as time 0 and sorts last, since the latest seated
  // come first. The other two lists keep the reversed order of the documents.
  const seatedAt = (entry: WaitingEntry) => toDate(entry.confirmdate)?.getTime() ?? 0;
  return {
    waitingList: entries.filter(({ status }) => status === 'wait' || status === 'call'),
    tableInList: entries.filter(({ status }) => status === 'confirm').sort((a, b) => seatedAt(b) - seatedAt(a)),
    cancelledList: entries.filter(({ status }) => status === 'cancel'),
  };
}

/** "PM 2:05"; with `today`, a time of another day has its date too. */
export const formatAMPM = (date: Date, today?: Date) =>
  dateText(date, today && today.getDate() !== date.getDate() ? 'a h:mm, d MMM y' : 'a h:mm');

/** "0412 345 678", "+82 10 1234 5678" */
export function formatContact(contact: string): string {
  // Punctuation and spaces go first, so "+61 412-345-678" becomes "+61412345678", then
  // "0412345678", and at last "0412 345 678". A number with neither prefix is returned just as it
  // came.
  const number = contact.replace(/[^\d+]/g, '');
  if (number.startsWith('+61')) return `0${number.slice(3)}`.replace(/(\d{4})(\d{3})(\d{3})/, '$1 $2 $3');
  if (number.startsWith('+82')) return `+82 ${number.slice(3).replace(/(\d{2})(\d{4})(\d{4})/, '$1 $2 $3')}`;
  return contact;
}

/**
 * Begun minutes do not count: 65 minutes and 59 seconds are taken as 65, which is 1 hour and 5
 * minutes.
 */
const waitUntil = (end: Date, registered: Stamp) => hoursAndMinutes(Math.floor((end.getTime() - toDate(registered).getTime()) / 60_000));

/** "1h 5m"; empty in the first minute. */
export function elapsedWait({ createdate }: WaitingEntry, now: Date): string {
  const { hours, minutes } = waitUntil(now, createdate);
  // A part that is zero is left out, so 5 minutes read "5m" without any hours.
  return `${hours ? `${hours}h ` : ''}${minutes ? `${minutes}m` : ''}`;
}

/** "01:05" */
export function actualWait({ createdate }: WaitingEntry, end: Date): string {
  const { hours, minutes } = waitUntil(end, createdate);
  return `${twoDigits(hours)}:${twoDigits(minutes)}`;
}

/** How a row shows who has come. */
export function peopleOf({ adults = 0, childs = 0, infants = 0, infantchair, status }: WaitingEntry, customertype: string) {
  // An infant chair counts against this even when no infant was entered.
  const onlyAdults = !childs && !infants && !infantchair;
  // A single adult under a customertype other than "family" is not itemised while waiting, but is
  // once seated, as 1 then reaches the minimum.
  const fewestAdults = status === 'confirm' ? 1 : 2;
  return {
    sum: adults + childs,
    adultIcon: status !== 'cancel' && onlyAdults && (customertype === 'adultonly' || !adults),
    itemised: status === 'cancel' || customertype === 'family' || adults >= fewestAdults || !onlyAdults,
    kinds: [
      { icon: 'custom-adult', label: 'Adults', count: adults },
      { icon: 'custom-child', label: 'Children', count: childs },
      { icon: 'custom-infant', label: 'Infants', count: infants },
    ],
  };
}
