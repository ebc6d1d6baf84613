import { type Booking, bookingPath, bookingsPath, BookingState, harmless } from '#records';
import { bookingText } from '#records/bookings';
import { isId } from '../../input';
import { audienceOf } from '../app/topics';
import type { Resources, Trigger } from '../function';
import { tellStaff } from '../tell-staff';

/** Tells the shop of a guest's requests: the guest's own device may have lost its network by then. */
export const bookingRequestNotice: Trigger<Booking> = {
  collection: bookingsPath,
  created: async ({ after }, resources) =>
    after.state === BookingState.pending && !after.bookby?.shopmember && tell('New booking request!', after, resources),
  async changed({ id, before, after }, resources) {
    const amendId = after.state === BookingState.amendRequested && after.bookby?.amendId;
    if (amendId && amendId !== before.bookby?.amendId) await tell('Existing booking amend request!', after, resources);
    // Until staff have confirmed it, nobody else can book the table.
    const isCancelled = after.state === BookingState.cancelRequested && before.state !== after.state;
    if (isCancelled) await tell('Existing booking cancel request!', after, resources);
    if (!isCancelled || !after.depositamount) return;
    // Browsers get no push, and boards count only today's requests.
    const message = `The guest who has paid a deposit for ${bookingText(after.bookingdate.value)} asks to cancel the booking.`;
    await tellStaff(resources.documents, after.shopkey, `booking-${id}`, message);
  },
};

/**
 * Notes when a guest has asked to cancel or move a booking: by that, staff decide whether a deposit goes back. However often it is moved,
 * `movedFrom` is the date before the first move that the shop has not confirmed.
 */
export const noteGuestsChange: Trigger<Booking> = {
  collection: bookingsPath,
  async changed({ id, before, after }, { documents, now }) {
    const isRequest = (state: BookingState) => after.state === state && before.state !== state;
    const isMoved = after.state === BookingState.amendRequested && after.bookingdate.value !== before.bookingdate.value;
    const changes = {
      ...(isRequest(BookingState.cancelRequested) && { cancelDate: now }),
      ...(isRequest(BookingState.amendRequested) && { movedFrom: before.bookingdate.value }),
      ...(isMoved && { movedDate: now }),
    };
    if (Object.keys(changes).length) await documents.update(bookingPath(id), changes);
  },
};

/** Drops the shop's reply to a note that the guest has changed: beside the new one, it would look as if staff had agreed to that. */
export const dropReply: Trigger<Booking> = {
  collection: bookingsPath,
  changed: async ({ id, before, after }, { documents }) =>
    after.state === BookingState.amendRequested &&
    after.note !== before.note &&
    !!after.noteConfirmText &&
    documents.update(bookingPath(id), { noteConfirmText: null }),
};

async function tell(title: string, { shopkey, name, bookingdate }: Booking, { documents, push }: Resources) {
  if (!isId(shopkey) || (await audienceOf({ documents }, shopkey)) !== 'shop') return;
  // On one line, and no amount: "$80 Deposit Paid" would be the system's word.
  const guest = harmless(name)
    .replace(/[\s\p{Sc}]+/gu, ' ')
    .trim();
  await push.send(shopkey, { title, body: `${guest} - ${bookingText(bookingdate.value)}`, sound: 'sub.wav', data: { type: 'booking' } });
}
