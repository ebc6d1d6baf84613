import { inject } from '@angular/core';
import { Database, DeviceStorage, type Held, keepWatching, type StorageKey } from '#platform';
import type { BookingState, KeyedBooking, Shop } from '#records';
import { bookingLength } from '#records/bookings';
import type { CalendarRange, CalendarViewtype } from './calendar.component';
import { bookingsBetween, dataCount, keyed, needsTallRows, passes, USUAL_HOURS, widened } from './entries';

const LAST_VIEW: StorageKey<CalendarViewtype> = { name: 'lastBookingViewType' };
const VIEWS: CalendarViewtype[] = ['dayGridMonth', 'timeGridWeek', 'timeGridDay'];
const STALE_AFTER_MS = 3000;

/** The bookings that the calendar shows: those of its range that pass the filters. */
export class Listing {
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);

  shopkey = '';
  /** Absent until the page may be shown. */
  shopdata?: Shop;
  calendarViewtype: CalendarViewtype = 'timeGridWeek';
  range?: CalendarRange;
  hours = USUAL_HOURS;
  minimumHeight = true;
  /** What is shown may be out of date. */
  isStale = false;

  /** All of the range, and those that pass the filters. */
  loaded: KeyedBooking[] = [];
  booklist: KeyedBooking[] = [];
  booklistCount = dataCount([]);
  activeState?: BookingState;
  activeValue?: 'checkedIn';
  includeCancelled = false;

  constructor(private readonly held: Held) {}

  async readLastView() {
    const view = await this.storage.get(LAST_VIEW);
    if (view && VIEWS.includes(view)) this.calendarViewtype = view;
  }

  handleChangeDate(range: CalendarRange) {
    const { start, end, type } = this.range ?? {};
    // Widening the hours tells the same range again.
    if (range.start === start && range.end === end && range.type === type) return;
    this.range = range;
    this.calendarViewtype = range.type;
    this.storage.save(LAST_VIEW, range.type);
    this.activeState = this.activeValue = undefined;
    this.getdata(range.start, range.end);
  }

  getdata(start: number, end: number) {
    this.held.open('bookings', () =>
      keepWatching(this.db, bookingsBetween(this.shopkey, start, end), {
        next: ({ docs }) => {
          this.loaded = docs.map(keyed);
          this.calendarRender();
        },
        live: isLive => this.held.after('stale', isLive ? 0 : STALE_AFTER_MS, () => (this.isStale = !isLive)),
      }),
    );
  }

  calendarRender() {
    this.booklist = this.loaded.filter(booking => passes(booking, this));
    this.booklistCount = dataCount(this.booklist);
    this.hours = widened(this.hours, this.booklist, bookingLength(this.shopdata?.bookingOption));
    this.minimumHeight = needsTallRows(this.booklist);
  }

  selectActiveState(state: BookingState) {
    this.activeState = this.activeState === state ? undefined : state;
    this.activeValue = undefined;
    this.calendarRender();
  }

  selectActiveValue(value: 'checkedIn') {
    this.activeValue = this.activeValue === value ? undefined : value;
    this.activeState = undefined;
    this.calendarRender();
  }

  toggleIncludeCancelled() {
    this.includeCancelled = !this.includeCancelled;
    this.calendarRender();
  }
}
