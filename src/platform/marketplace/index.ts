// A shop's link to the delivery marketplace, as the home page makes it and the board ends it.
import { shopCodesPath, shopPath } from '#records';
import type { Database } from '../database/database';
import { deleteField } from '../database/marks';
import { environment } from '../environment';
import { pause } from '../held';
import type { Shell } from '../shell/shell';

const SIGN_OUT_MS = 200;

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
