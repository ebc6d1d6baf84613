import { collectionPath, docIn } from '#records';
import { denied } from '../../errors';
import type { CloudFunction, Context } from '../function';

/** The code in the links of a guest's mail. Staff know the ids of all bookings, also after they have left, but never this. */
interface GuestLink {
  code: string;
  /** Until then the access rules let the guest's device change the booking. */
  openUntil?: Date;
}
const linkPath = (bookingkey: string) => docIn(collectionPath<GuestLink>('server/bookings/links'), bookingkey);

const OPEN_MS = 60_000;

/** Puts the code into the mail's links, the same one each time. */
export async function withCode(content: string, bookingkey: string, { documents }: Context) {
  const code = await documents.transaction(async transaction => {
    const link = (await transaction.get(linkPath(bookingkey))) ?? { code: documents.newId() };
    transaction.set(linkPath(bookingkey), link);
    return link.code;
  });
  return ['ed', 'cc'].reduce((text, way) => text.replaceAll(`/bk/${way}/${bookingkey}`, `$&?code=${code}`), content);
}

/** A guest who has come by such a link is about to change the booking. */
export const openBooking: CloudFunction = {
  async call(input, { documents, now }) {
    const path = linkPath(input.id('bookingkey'));
    const link = await documents.get(path);
    if (link?.code !== input.text('code', 100)) throw denied('That link no longer leads to a booking.');
    await documents.update(path, { openUntil: new Date(now.getTime() + OPEN_MS) });
  },
};
