/** Choosing the day, and following what its bookings leave free. */
import { keepWatchingDoc } from '#platform';
import { HOUR_MS, isEqual } from '#records';
import { bookedDayPath, bookingDate, bookingNow, bookingTime, dayOfBooking, timeOfBooking, weekdayOf } from '#records/bookings';
import { askOnce } from '#ui';
import type { BookingPage } from './booking.page';
import { offeredDates, settime } from './rules/dates';
import { fullRoom, slotsOn, withoutOwn } from './rules/room';
import { bookabletimeReset, chooseSlotAt } from './seating';

const FREE_TIMES = settime(11, 23);

const today = (page: BookingPage) => dayOfBooking(bookingNow(page.shop, new Date()));

export function offerDates(page: BookingPage) {
  page.selectableDates = offeredDates(page.bookingOption, page.shop.openhours, today(page));
}

/**
 * With `useBooktime` the picker has no time column, so `showselection` gets no `time` back and
 * leaves `bookingdate` to the slots.
 */
function getdatepickarray(page: BookingPage) {
  const date = { label: 'date', options: page.selectableDates, selected: page.day };
  const time = { label: 'time', options: FREE_TIMES, selected: page.bookingdate && timeOfBooking(page.bookingdate.value) };
  return page.useBooktime ? [date] : [date, time];
}

export async function showselection(page: BookingPage) {
  offerDates(page);
  if (!page.selectableDates.length) return void page.messages.toast('No date can be booked at the moment.');
  // A picker that gives nothing back becomes an empty list: `date` is then undefined and the page
  // stays as it was.
  const [date, time] = (await askOnce(page.held, 'picker', () => page.messages.pick({ columns: getdatepickarray(page) }))) ?? [];
  if (!date) return;
  datechanged(page, date.value);
  // Set after `datechanged`, so that its reset cannot undo the picked time. The end is one hour
  // after the start: 18:00 gives 18:00 to 19:00.
  if (time) page.bookingdate = bookingDate(bookingTime(date.value, time.value), bookingTime(date.value, time.value) + HOUR_MS);
}

export const getdateindex = ({ selectableDates, day }: BookingPage) => selectableDates.findIndex(({ value }) => value === day);

export function stepDate(page: BookingPage, step: 1 | -1) {
  // An index of -1 means that the day is not among the offered ones; without the check, a step of
  // 1 would land on the first date. Past either end the lookup gives undefined, and the day stays.
  const neighbour = page.selectedDateIndex < 0 ? undefined : page.selectableDates[page.selectedDateIndex + step];
  if (neighbour) datechanged(page, neighbour.value);
}

/** Without a day, today's slots show but cannot be tapped. The slot at `time` is chosen once the day's bookings are known. */
export function datechanged(page: BookingPage, day: string | undefined, time?: string) {
  page.day = day;
  // Undefined means "not known yet", while an empty list means a day without bookings.
  // `getbookingList` relies on the difference.
  page.bookinglist = undefined;
  page.booktimeLoading = page.booktimeFailed = false;
  // Ends the watch of the day before, whose late answer would otherwise fill the new day's list.
  page.held.release('day');
  bookabletimeReset(page);
  countRoom(page);
  if (day && page.useBooktime) getbookingList(page, day, time);
}

function getbookingList(page: BookingPage, day: string, time?: string) {
  page.booktimeLoading = true;
  page.held.open('day', () =>
    keepWatchingDoc(page.db, bookedDayPath(page.shopkey, day), {
      next: listed => {
        // A day without a stored document counts as one without bookings.
        const [before, stays] = [page.bookinglist, listed?.stays ?? []];
        page.booktimeLoading = page.booktimeFailed = false;
        if (isEqual(before, stays)) return;
        page.bookinglist = stays;
        bookabletimeReset(page);
        countRoom(page);
        // `before` is undefined for the first list only, as even an empty one is truthy. Later
        // changes therefore don't choose the slot at `time` again.
        if (!before && time) chooseSlotAt(page, time);
      },
      live: isLive => {
        // A lost connection counts as a failure only while no list has come; one already shown
        // stays.
        if (isLive || page.bookinglist) return;
        page.booktimeLoading = false;
        page.booktimeFailed = true;
      },
    }),
  );
}

export function countRoom(page: BookingPage) {
  const { bookingOption, shop, gridTables, bookinglist = [], bookingCopied } = page;
  const day = page.day ?? today(page);
  const isClosedToday = !page.day && !bookingOption.bookByDay && shop.openhours?.[weekdayOf(day)]?.text === 'Closed';
  const room = fullRoom(bookingOption, shop, gridTables);
  page.bookableList = isClosedToday ? [] : slotsOn(day, bookingOption, room, withoutOwn(bookinglist, bookingCopied));
}
