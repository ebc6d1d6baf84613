import type { CartForm, GlobalVarService } from '#app';
import type { DeviceStorage, StorageKey } from '#platform';
import { type CartEntry, tableNumber } from '#records';
import { SITTING_MS } from './ordering-rules';

/** What a guest has handed over to his table's shared cart, or has tried to. */
export interface Share {
  id: string;
  /** The lines, as far as the others have not taken any out. */
  entry: CartEntry;
  tableno: number;
  /** When the code was renewed by which the guest sits at the table, in milliseconds. Older lines are those of former guests. */
  codeSince?: number;
  cartKey?: number;
  /** What the guest had typed, for the cart that gets the lines back. */
  form?: CartForm;
  /** Milliseconds. */
  since: number;
}

const PREFIX = 'waitingShare.';

/** Kept until the guest is told of their order, also when the tab is closed. */
export const keyOf = (id: string): StorageKey<Share> => ({ name: PREFIX + id });

/** What the guest waits for in this shop, latest last, also if he has moved since. Nothing away from its tables, nor while other lines are in the cart. */
export async function waitingAt(
  storage: DeviceStorage,
  { cart: [cart], directorderTable }: Pick<GlobalVarService, 'cart' | 'directorderTable'>,
  shopkey: string | undefined,
): Promise<Share[]> {
  if (tableNumber(directorderTable) === null) return [];
  const ids = (await storage.keys()).flatMap(name => (name.startsWith(PREFIX) ? name.slice(PREFIX.length) : []));
  const kept = await Promise.all(ids.map(id => storage.get(keyOf(id))));
  const isHere = (share: Share) => share.entry.shopkey === shopkey && Date.now() - share.since < SITTING_MS;
  const shares = kept.flatMap(share => (share && isHere(share) ? share : [])).sort((a, b) => a.since - b.since);
  return shares.some(({ id }) => !cart || cart.share === id) ? shares : [];
}
