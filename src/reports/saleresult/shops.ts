// Choosing whose report is shown.
import { barrierTo, type SessionUser } from '#app';
import { pictureOfShop, type Shop, shopPath, shopsPath, ShopStatus, userPath } from '#records';
import { askOnce, orderBy, tellFailure } from '#ui';
import type { SaleresultPage } from './saleresult.page';

/** Those of the user's shops that show them their sales. A staff lock is open in one shop only. */
export const shopsOpenTo = (user: SessionUser, unlockedShop?: string | null) =>
  (user.shoplist ?? []).filter(
    ({ shopkey, role: shopowner, permission: shopPermission }) =>
      !barrierTo('report', { ...user, shopkey, shopowner, shopPermission }, shopkey !== unlockedShop),
  );

/** For administrators: any open shop, or the empty text for their own. */
export async function askForShop({ db, held, messages, shoptofilter }: SaleresultPage): Promise<string | undefined> {
  const reading = db.list<Shop>({ collection: shopsPath, where: [['status', '==', ShopStatus.open]] });
  const shoplist = await held.latest('shops', reading).catch(error => tellFailure(messages, 'The shops did not load.', error));
  if (!shoplist) return undefined;
  const shops = orderBy(shoplist, 'data.name').map(({ id, data }) => ({ label: data.name ?? id, value: id }));
  const options = [{ label: 'No filter', value: '' }, ...shops].map(option => ({ ...option, checked: option.value === shoptofilter }));
  return askOnce(held, 'shop filter', () => messages.choose({ options }));
}

/** Adds pictures and positions to the user's shops, as they are stored now: a role may have changed meanwhile. */
export async function getThumbnail({ db, gv: { user } }: SaleresultPage) {
  const entries = user?.shoplist ?? [];
  const bare = entries.filter(({ imgthumbUrl }) => !imgthumbUrl).map(({ shopkey }) => shopkey);
  const shops = await Promise.all(bare.map(shopkey => db.get(shopPath(shopkey)).catch(() => undefined)));
  const pictures = new Map(shops.map((shop, at) => [bare[at], shop && pictureOfShop(shop)]));
  if (!user || (![...pictures.values()].some(Boolean) && entries.every(({ index }) => index != null))) return;

  await db
    .transaction(async transaction => {
      const shoplist = (await transaction.get(userPath(user.uid)))?.shoplist?.map((entry, index) => ({
        ...entry,
        index: entry.index ?? index,
        imgthumbUrl: entry.imgthumbUrl || pictures.get(entry.shopkey),
      }));
      if (shoplist) transaction.update(userPath(user.uid), { shoplist });
    })
    .catch(error => console.warn("The shops' pictures were not saved.", error));
}
