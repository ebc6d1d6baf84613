import { GUEST_CARD_MS } from '#records/payment';
import type { Documents, Writer } from '../../../firestore/documents';
import { isId } from '../../../firestore/names';
import { uidOf } from '../../access';
import type { Context, Resources } from '../../function';
import type { Card, Purchase } from './ledger';

const SHOPPERS = 'server/payments/shoppers';

/** A stored card. A guest's belongs to whoever knows its reference, for a short while; anybody else's to their sign-in. */
interface Shopper {
  uid: string | null;
  cardId: string;
  card: Card;
  lastUsed: Date;
}

const hasRunOut = ({ lastUsed }: Shopper, now: Date) => now.getTime() - lastUsed.getTime() >= GUEST_CARD_MS;

export function callersShopper(shopperRef: unknown, context: Context): Shopper | undefined {
  const shopper = isId(shopperRef) ? context.documents.get<Shopper>(`${SHOPPERS}/${shopperRef}`) : undefined;
  if (!shopper) return undefined;
  const isTheirs = shopper.uid ? shopper.uid === uidOf(context) : !hasRunOut(shopper, context.now);
  return isTheirs ? shopper : undefined;
}

export const forgetShopper = (writer: Writer, shopperRef: string) => writer.delete(`${SHOPPERS}/${shopperRef}`);

/** Keeps the card that has just paid, in place of the payer's earlier one, and gives its reference. Wallets keep their own. */
export function storeCard({ card, uid, storedUnder }: Purchase, batch: Writer, { documents, now }: Resources): string | undefined {
  if (card.type !== 'scheme') return undefined;
  const known = storedUnder ? documents.get<Shopper>(`${SHOPPERS}/${storedUnder}`) : undefined;
  const shopperRef = storedUnder && known ? storedUnder : documents.newId();
  for (const { id } of outdated(documents, uid, now)) if (id !== shopperRef) forgetShopper(batch, id);

  const shopper: Shopper = { uid: uid ?? null, cardId: known?.cardId ?? documents.newId(), card, lastUsed: now };
  batch.set(`${SHOPPERS}/${shopperRef}`, shopper);
  return shopperRef;
}

/** A user's earlier cards; for a guest, whose earlier cards nobody can name, those of all guests that have run out. */
function outdated(documents: Documents, uid: string | undefined, now: Date) {
  const shoppers = documents.list<Shopper>({ collection: SHOPPERS, where: [['uid', '==', uid ?? null]] });
  return uid ? shoppers : shoppers.filter(({ data }) => hasRunOut(data, now));
}
