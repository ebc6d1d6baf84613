import { collectionPath } from './paths';

export const BookingState = { pending: 1, confirmed: 0, amendRequested: 2, cancelRequested: 3, cancelled: -1 } as const;
export type BookingState = (typeof BookingState)[keyof typeof BookingState];

/** `booking/{id}` */
export interface Booking {
  shopkey: string;
  state: BookingState;
  /** `value` is when the guests come, in milliseconds since 1970. */
  bookingdate: { value: number };
}

export const bookingsPath = collectionPath<Booking>('booking');
