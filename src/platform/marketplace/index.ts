// A shop's link to the delivery marketplace, as the home page makes it and the board ends it.
import { shopCodesPath, shopPath, uuid } from '#records';
import type { Database } from '../database/database';
import { deleteField } from '../database/marks';
import type { DeviceStorage, StorageKey } from '../device-storage';
import { environment } from '../environment';
import { pause } from '../held';
import type { Shell } from '../shell/shell';

const SIGN_OUT_MS = 200;
/** Goes along to the marketplace and comes back with its code. */
const STATE: StorageKey<string> = { name: 'marketplace_state' };

export async function leaveForSignIn(storage: DeviceStorage, origin: string): Promise<string> {
  const state = uuid();
  await storage.set(STATE, state);
  const { clientId, signInAddress } = environment.marketplace;
  const query = { client_id: clientId, response_type: 'code', redirect_uri: `${origin}/home`, state };
  return `${signInAddress}?${new URLSearchParams(query)}`;
}

/** True once, and only for a sign-in that this device has begun: any page can send somebody here with a code of its own. */
export async function isOwnReturn(storage: DeviceStorage, state: string | null): Promise<boolean> {
  if (!state || (await storage.get(STATE)) !== state) return false;
  await storage.remove(STATE);
  return true;
}

export const unlinkStore = (db: Database, shopkey: string) =>
  db.batch(writes => {
    writes.update(shopPath(shopkey), { uber: deleteField() });
    writes.merge(shopCodesPath(shopkey), { uber: deleteField() });
  });

/** The marketplace would otherwise take the same account again. */
export async function signOutAtMarketplace({ outside }: Shell) {
  await outside.openInApp(environment.marketplace.signOutAddress);
  await pause(SIGN_OUT_MS);
  await outside.closeInApp();
}
