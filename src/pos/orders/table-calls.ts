import type { Database } from '#platform';
import { docIn, tableCallsPath } from '#records';

/** The guest's device sees the call answered before it is gone. */
export async function clearTableCall(db: Database, shopkey: string, table: number | string) {
  const path = docIn(tableCallsPath(shopkey), table);
  await Promise.all([db.merge(path, { call: false, checkout: false }), db.delete(path)]);
}
