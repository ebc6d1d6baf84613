import { type Booking, bookingPath, bookingsPath, BookingState } from '#records';
import { bookingText } from '#records/bookings';
import { isOverLimit } from '../../errors';
import { isId } from '../../input';
import { FROM_ONE_SENDER } from '../app/send-noti';
import { audienceOf } from '../app/topics';
import type { Resources, Trigger } from '../function';

/** Tells the shop of a guest's requests: the guest's own device may have lost its network by then. */
export const bookingRequestNotice: Trigger<Booking> = {
  collection: bookingsPath,
  created: async ({ after }, resources) =>
    after.state === BookingState.pending && !after.bookby?.shopmember && tell('New booking request!', after, resources),
  async changed({ before, after }, resources) {
    const amendId = after.state === BookingState.amendRequested && after.bookby?.amendId;
    if (amendId && amendId !== before.bookby?.amendId) await tell('Existing booking amend request!', after, resources);
  },
};

/** By this, staff decide whether a deposit goes back. The guest's device writes the new state and nothing else. */
export const dateCancellation: Trigger<Booking> = {
  collection: bookingsPath,
  changed: async ({ id, before, after }, { documents, now }) =>
    after.state === BookingState.cancelRequested &&
    before.state !== BookingState.cancelRequested &&
    documents.update(bookingPath(id), { cancelDate: now }),
};

async function tell(title: string, { shopkey, name, bookingdate }: Booking, { documents, limits, push }: Resources) {
  if (!isId(shopkey) || (await audienceOf({ documents }, shopkey)) !== 'shop') return;
  try {
    await limits.spend(`push/bookings/${shopkey}`, FROM_ONE_SENDER);
  } catch (error) {
    // Strangers send these requests, and a line for each would fill the log.
    if (isOverLimit(error)) return;
    throw error;
  }
  await push.send(shopkey, { title, body: `${name} - ${bookingText(bookingdate.value)}`, sound: 'sub.wav', data: { type: 'booking' } });
}
