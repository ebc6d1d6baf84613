import { createHmac } from 'node:crypto';
import { type Booking, bookingPath, collectionPath, docIn } from '#records';
import { denied } from '../../errors';
import type { CloudFunction, Context } from '../function';

/** Makes the codes in the links of a guest's mails. Staff know the ids of all bookings, also after they have left, but never this. */
interface GuestLink {
  secret: string;
  /** Until then the access rules let the guest's device change the booking. */
  openUntil?: Date;
}
const linkPath = (bookingkey: string) => docIn(collectionPath<GuestLink>('server/bookings/links'), bookingkey);

const OPEN_MS = 60_000;

/** Each address has its own: staff could have the mail sent to themselves, and then put the guest's address back. */
const codeFor = ({ email }: Booking, secret: string) => createHmac('sha256', secret).update(String(email).trim()).digest('hex');

/** Puts the code into the mail's links, the same one each time. */
export async function withCode(content: string, bookingkey: string, booking: Booking, { documents }: Context) {
  const secret = await documents.transaction(async transaction => {
    const known = (await transaction.get(linkPath(bookingkey)))?.secret;
    const secret = known ?? documents.newId();
    if (!known) transaction.set(linkPath(bookingkey), { secret });
    return secret;
  });
  const code = codeFor(booking, secret);
  return ['ed', 'cc'].reduce((text, way) => text.replaceAll(`/bk/${way}/${bookingkey}`, `$&?code=${code}`), content);
}

/** A guest who has come by such a link is about to change the booking. */
export const openBooking: CloudFunction = {
  async call(input, { documents, now }) {
    const bookingkey = input.id('bookingkey');
    const path = linkPath(bookingkey);
    const [link, booking] = await Promise.all([documents.get(path), documents.get(bookingPath(bookingkey))]);
    if (!link?.secret || !booking || codeFor(booking, link.secret) !== input.text('code', 100))
      throw denied('That link no longer leads to a booking.');
    await documents.update(path, { openUntil: new Date(now.getTime() + OPEN_MS) });
  },
};
