import { inject, Injector } from '@angular/core';
import { type Doc, FailureLog, keepWatching, serverTime } from '#platform';
import { type Booking, bookingsPath, BookingState, DAY_MS, waitingListPath } from '#records';
import { bookingNow, bookingTime, dayOfBooking } from '#records/bookings';
import { callingPeriod } from '#records/waitlist';
import { waitlistModal } from '#waitlist';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';

const RETRY_MS = 1000;

/** How many bookings and waiting parties the header and the tools menu show. */
export class Counts extends BoardPart {
  private readonly injector = inject(Injector);

  confirmedBooking = 0;
  needConfirmBooking = 0;
  waitlistCount: number | null = null;
  /** How often a failed count of the waiting list is still opened again. */
  waitlistRetryCount = 5;

  constructor(private readonly day: BoardDay) {
    super();
  }

  moveToWaitlist() {
    this.followWaitlistStar();
    return this.openWaitlistManageModal();
  }

  openWaitlistManageModal() {
    return this.dialogs.open(this.screen.held, waitlistModal, { isModal: true });
  }

  /** Those that are still to come on this calendar day; for administrators, in all shops. */
  getbooking() {
    const now = () => bookingNow(this.gv.shoptemp?.data ?? {}, new Date());
    const opened = now();
    this.screen.held.open('bookings', () =>
      keepWatching(
        this.db,
        {
          collection: bookingsPath,
          where: [
            ...(this.gv.user?.admin ? [] : [['shopkey', '==', this.shop.shopkey] as const]),
            ['bookingdate.value', '>=', opened],
            ['bookingdate.value', '<', bookingTime(dayOfBooking(opened)) + DAY_MS],
          ],
          orderBy: ['bookingdate.value'],
        },
        { next: ({ docs }) => this.countAhead(docs, now) },
      ),
    );
  }

  /** A till stays open all day, so each booking drops out as its time passes. */
  private countAhead(bookings: Doc<Booking>[], now: () => number) {
    const ahead = bookings.filter(({ data }) => data.bookingdate.value >= now());
    const states = ahead.flatMap(({ data }) => (data.type === 'block' || data.state === BookingState.cancelled ? [] : data.state));
    this.confirmedBooking = states.filter(state => state === BookingState.confirmed).length;
    this.needConfirmBooking = states.length - this.confirmedBooking;
    this.screen.held.release('next booking');
    if (ahead.length)
      this.screen.held.after('next booking', ahead[0].data.bookingdate.value - now() + 1000, () => this.countAhead(ahead, now));
  }

  /** The count starts and ends with its star, which any device can give. */
  followWaitlistStar() {
    if (!this.shop.favTools['waitlist']) this.screen.held.release('waiting list');
    else if (!this.screen.held.has('waiting list')) this.getWaitlist();
  }

  getWaitlist() {
    if (!this.shop.favTools['waitlist'] || !this.day.dateStr) return;
    const day = { start: this.day.finalStart, end: this.day.finalEnd };
    const { start, end } = this.day.isToday ? callingPeriod(this.gv.shoptemp?.data ?? {}, new Date()) : day;
    this.screen.held.open('waiting list', () =>
      this.db.watch(
        {
          collection: waitingListPath,
          where: [
            ['shopkey', '==', this.shop.shopkey],
            ['status', 'in', ['wait', 'call']],
            ['createdate', '>=', start],
            ['createdate', '<', end],
          ],
          orderBy: [['createdate', 'desc']],
        },
        {
          next: ({ docs }) => (this.waitlistCount = docs.length),
          error: () => {
            this.waitlistCount = null;
            this.log('Waitlist subscribe failed', 'getWaitlist');
            this.retryWaitlistSubscription();
          },
        },
      ),
    );
  }

  retryWaitlistSubscription() {
    if (!this.waitlistRetryCount) return this.log('Waitlist subscribe retry failed', 'retryWaitlistSubscription');
    this.screen.held.after('waiting list', RETRY_MS, () => {
      this.waitlistRetryCount--;
      this.getWaitlist();
    });
  }

  private log(error: string, operation: string) {
    const data = { shopkey: this.shop.shopkey, user: this.gv.user };
    const entry = { createdDate: serverTime(), data, error, function: operation, page: 'orderrecords' };
    void this.injector.get(FailureLog).record('error', entry);
  }
}
