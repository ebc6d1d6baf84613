/** How many bookings and waiting parties the header and the tools menu show. */
import { type Doc, FailureLog, keepWatching, serverTime } from '#platform';
import { type Booking, bookingsPath, BookingState, DAY_MS, waitingListPath } from '#records';
import { bookingNow, bookingTime, dayOfBooking } from '#records/bookings';
import { callingPeriod } from '#records/waitlist';
import type { Board } from '../../board';

const RETRY_MS = 1000;

/** Those that are still to come on this calendar day; for administrators, in all shops. */
export function countBookings(board: Board) {
  const now = () => bookingNow(board.gv.shoptemp?.data ?? {}, new Date());
  const opened = now();
  board.held.open('bookings', () =>
    keepWatching(
      board.db,
      {
        collection: bookingsPath,
        where: [
          ...(board.gv.user?.admin ? [] : [['shopkey', '==', board.shopkey] as const]),
          ['bookingdate.value', '>=', opened],
          ['bookingdate.value', '<', bookingTime(dayOfBooking(opened)) + DAY_MS],
        ],
        orderBy: ['bookingdate.value'],
      },
      { next: ({ docs }) => countAhead(board, docs, now) },
    ),
  );
}

/** A till stays open all day, so each booking drops out as its time passes. */
function countAhead(board: Board, bookings: Doc<Booking>[], now: () => number) {
  const ahead = bookings.filter(({ data }) => data.bookingdate.value >= now());
  const states = ahead.flatMap(({ data }) => (data.type === 'block' || data.state === BookingState.cancelled ? [] : data.state));
  board.confirmedBooking = states.filter(state => state === BookingState.confirmed).length;
  board.needConfirmBooking = states.length - board.confirmedBooking;
  board.held.release('next booking');
  if (ahead.length) board.held.after('next booking', ahead[0].data.bookingdate.value - now() + 1000, () => countAhead(board, ahead, now));
}

/** The count starts and ends with its star, which any device can give. */
export function followWaitlistStar(board: Board) {
  if (!board.favTools['waitlist']) board.held.release('waiting list');
  else if (!board.held.has('waiting list')) board.getWaitlist();
}

export function countWaitlist(board: Board) {
  if (!board.favTools['waitlist'] || !board.dateStr) return;
  const day = { start: board.finalStart, end: board.finalEnd };
  const { start, end } = board.isToday ? callingPeriod(board.gv.shoptemp?.data ?? {}, new Date()) : day;
  board.held.open('waiting list', () =>
    board.db.watch(
      {
        collection: waitingListPath,
        where: [
          ['shopkey', '==', board.shopkey],
          ['status', 'in', ['wait', 'call']],
          ['createdate', '>=', start],
          ['createdate', '<', end],
        ],
        orderBy: [['createdate', 'desc']],
      },
      {
        next: ({ docs }) => (board.waitlistCount = docs.length),
        error: () => {
          board.waitlistCount = null;
          log(board, 'Waitlist subscribe failed', 'getWaitlist');
          board.retryWaitlistSubscription();
        },
      },
    ),
  );
}

export function retryWaitlist(board: Board) {
  if (!board.waitlistRetryCount) return log(board, 'Waitlist subscribe retry failed', 'retryWaitlistSubscription');
  board.held.after('waiting list', RETRY_MS, () => {
    board.waitlistRetryCount--;
    board.getWaitlist();
  });
}

function log({ injector, shopkey, gv }: Board, error: string, operation: string) {
  const entry = { createdDate: serverTime(), data: { shopkey, user: gv.user }, error, function: operation, page: 'orderrecords' };
  void injector.get(FailureLog).record('error', entry);
}
