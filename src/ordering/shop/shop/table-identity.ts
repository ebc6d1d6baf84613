import type { StorageKey } from '#platform';
import { isSameTable } from '#records';
import type { ShopPage } from './shop.page';

export const TAKEAWAY = 'takeaway';
/** What the check-in link of a whole shop carries in place of a table. */
const NO_TABLE = 'no';

const ORDER_CODE: StorageKey<{ shopid: string; code: string }> = { name: 'ordercode' };

/** A table value is a number, "takeaway" or nothing. That of a printed link may go on with "?ordercode=0412". */
function readTableValue(value: string): { table: string; ordercode: string | null } {
  const [table, query] = value.split('?');
  return { table: table === NO_TABLE ? '' : table, ordercode: new URLSearchParams(query).get('ordercode') };
}

/** Makes this visit the one that the item detail and the cart order for. Nothing of an earlier visit stays. */
export function takeTable(page: ShopPage, value: string) {
  const { gv } = page;
  const { table, ordercode } = readTableValue(value);
  page.scannedQR = table;
  gv.directorder = false;
  gv.directorderTable = table || null;
  gv.directorderTableName = null;
  gv.directorderTableType = null;
  gv.directorderMoved = !!table && !isSameTable(table, readTableValue(page.scannedQRObj?.do ?? page.do).table);
  gv.cartcustom = page.link?.scanned?.custom ?? null;
  if (!table) return;

  gv.pickup = table === TAKEAWAY ? 'pickup' : 'dinein';
  gv.tableorderShopkey = page.key;
  gv.tableorderShoptit = page.title;
  const code = ordercode ?? page.activatedRoute.snapshot.queryParamMap.get('ordercode');
  if (code) page.storage.save(ORDER_CODE, { shopid: page.key, code });
}
