import { type Booking, bookingsPath, BookingState } from '#records';
import { bookingNotice } from '#records/bookings';
import { isId } from '../../input';
import { FROM_ONE_SENDER } from '../app/send-noti';
import { audienceOf } from '../app/topics';
import type { Trigger } from '../function';

/** Tells the shop of a guest's request: the guest's own device may have lost its network by then. */
export const bookingRequestNotice: Trigger<Booking> = {
  collection: bookingsPath,
  async created({ after: booking }, { documents, limits, push }) {
    const { shopkey, state, bookby } = booking;
    if (state !== BookingState.pending || bookby?.shopmember) return;
    if (!isId(shopkey) || (await audienceOf({ documents }, shopkey)) !== 'shop') return;
    await limits.spend(`push/bookings/${shopkey}`, FROM_ONE_SENDER);
    const { type, ...notice } = bookingNotice('requested', booking);
    await push.send(shopkey, { ...notice, data: { type } });
  },
};
