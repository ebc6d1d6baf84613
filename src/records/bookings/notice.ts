import type { Booking } from '../booking';
import { bookingText } from './time';

export const bookingNoticeTitles = { requested: 'New booking request!', amended: 'Existing booking amend request!' } as const;

/** The push by which a shop hears of a guest's request. */
export const bookingNotice = (what: keyof typeof bookingNoticeTitles, { name, bookingdate }: Pick<Booking, 'name' | 'bookingdate'>) => ({
  title: bookingNoticeTitles[what],
  body: `${name} - ${bookingText(bookingdate.value)}`,
  sound: 'sub.wav',
  type: 'booking',
});
