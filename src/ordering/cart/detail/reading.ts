import type { ActivatedRouteSnapshot } from '@angular/router';
import { docIn, type MenuItem, menuItemPath, shopPath, tableNumber, tableTimersPath } from '#records';
import type { DetailPage } from './detail.page';
import type { ShownItem } from './shown-item';

/** The stored item, if there is one. Opened by its `route`, the screen has only the keys, and needs the shop too. */
export async function readItem(page: DetailPage, route?: ActivatedRouteSnapshot): Promise<ShownItem | undefined> {
  if (route) {
    const param = (name: string) => route.paramMap.get(name) ?? route.queryParamMap.get(name);
    Object.assign(page, { shopkey: param('shopkey') ?? '', menukey: param('menukey') ?? '', shopname: param('shopname') });
  }
  const { db, shopkey, menukey } = page;
  if (![shopkey, menukey].every(key => key && !key.includes('/'))) return undefined;
  if (route) page.shopdata = (await db.get(shopPath(shopkey))) ?? {};
  const item = await db.get(menuItemPath(shopkey, menukey));
  return item && { ...item, id: menukey };
}

/** The guests that staff have counted at the table; read only for an item whose price depends on them. */
export async function guestsAtTable({ db, gv, shopkey, pax }: DetailPage, menu: MenuItem): Promise<number | undefined> {
  if (pax) return pax;
  const table = tableNumber(gv.directorderTable);
  if (!menu.optionsByPax?.length || table === null) return undefined;
  return Number((await db.get(docIn(tableTimersPath(shopkey), table)))?.pax) || undefined;
}
