import { createHmac } from 'node:crypto';
import { type Booking, bookingPath, bookingsPath, collectionPath, DAY_MS, docIn } from '#records';
import { Rich } from '#records/markup';
import { denied } from '../../errors';
import type { Documents } from '../documents';
import type { CloudFunction, Context, Trigger } from '../function';
import { webOriginOf } from '../web-origin';

/** Makes the codes in the links of a guest's mails. Staff know the ids of all bookings, also after they have left, but never this. */
interface GuestLink {
  secret: string;
  /** Until then the access rules let the guest's device change the booking. */
  openUntil?: Date;
  /** The code that has opened it, which is good for a day even if the guest then corrects the address. */
  used?: { code: string; until: Date };
}
const linkPath = (bookingkey: string) => docIn(collectionPath<GuestLink>('server/bookings/links'), bookingkey);

const OPEN_MS = 60_000;

/** Each address has its own: staff could have the mail sent to themselves, and then put the guest's address back. */
const codeFor = ({ email }: Booking, secret: string) => createHmac('sha256', secret).update(String(email).trim()).digest('hex');

const secretOf = (bookingkey: string, documents: Documents) =>
  documents.transaction(async transaction => {
    const known = (await transaction.get(linkPath(bookingkey)))?.secret;
    const secret = known ?? documents.newId();
    if (!known) transaction.set(linkPath(bookingkey), { secret });
    return secret;
  });

/** The access rules take a booking's id alone only where there is no secret: for the mails that went out before there were any. */
export const closeBooking: Trigger<Booking> = {
  collection: bookingsPath,
  created: ({ id }, { documents }) => secretOf(id, documents),
};

/** The addresses for the guest's mail, the same ones each time. */
export async function guestLinks(bookingkey: string, booking: Booking, context: Context) {
  const code = codeFor(booking, await secretOf(bookingkey, context.documents));
  return (way: 'ed' | 'cc') => new Rich(`${webOriginOf(context)}/bk/${way}/${encodeURIComponent(bookingkey)}?code=${code}`);
}

/** A guest who has come by such a link is about to change the booking. */
export const openBooking: CloudFunction = {
  async call(input, { documents, now }) {
    const [bookingkey, code] = [input.id('bookingkey'), input.text('code', 100)];
    const path = linkPath(bookingkey);
    const [link, booking] = await Promise.all([documents.get(path), documents.get(bookingPath(bookingkey))]);
    const isCurrent = !!link?.secret && !!booking && codeFor(booking, link.secret) === code;
    if (!isCurrent && !(link?.used?.code === code && link.used.until > now)) throw denied('That link no longer leads to a booking.');
    const used = isCurrent && { used: { code, until: new Date(now.getTime() + DAY_MS) } };
    await documents.update(path, { openUntil: new Date(now.getTime() + OPEN_MS), ...used });
  },
};
