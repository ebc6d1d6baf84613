import type { DeviceStorage, StorageKey } from '#platform';
import type { CartEntry } from '#records';
import { SITTING_MS } from './ordering-rules';

/** This guest's share in a table's cart. */
export interface Share {
  id: string;
  entry: CartEntry;
  tableno: number;
  /** When the code was renewed by which the guest sits at the table, in milliseconds. Older lines are those of former guests. */
  codeSince?: number;
  cartKey?: number;
  /** What the guest had typed, for a form that gets the lines back. */
  typed?: { comment: string | null; customMemo: string };
}

/** The share that was handed over and not yet seen placed; `since` is in milliseconds. */
export const WAITING: StorageKey<Share & { since: number }> = { name: 'waitingShare' };

/** The lines are in no other cart any more, so a guest who has closed the screen or the tab must find them again. */
export async function waitingAt(storage: DeviceStorage, shopkey: string | undefined, tableno: number | null): Promise<Share | undefined> {
  const share = await storage.get(WAITING);
  const isHere = share?.tableno === tableno && share.entry.shopkey === shopkey;
  return isHere && Date.now() - share.since < SITTING_MS ? share : undefined;
}
