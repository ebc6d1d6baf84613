import { isEqual, nameOfShop, pictureOfShop, type Shop, type ShoplistEntry, type UserProfile } from '#records';

export type EntryChanges = Pick<UserProfile, 'shoplist' | 'shopPermission' | 'shoppart'>;

/**
 * What brings a user document in step with its current shop, if anything. Writing it leads to another comparison, so the
 * result, once stored, must compare as unchanged. The list is left out unless it changes: the shop's owner writes it too.
 */
export function entryChanges(user: UserProfile, shop: Shop): EntryChanges | undefined {
  const shoplist = user.shoplist || [];
  const index = shoplist.findIndex(entry => entry.shopkey === user.shopkey);
  if (index < 0) return undefined;

  const entry = shoplist[index];
  const current: ShoplistEntry = { ...entry, index, shopname: nameOfShop(shop) || entry.shopname, imgthumbUrl: pictureOfShop(shop) };
  const outdated = (['index', 'shopname', 'imgthumbUrl'] as const).some(field => !isEqual(entry[field], current[field]));
  const copies = { shopPermission: entry.permission ?? null, shoppart: entry.part ?? null };

  if (outdated) return { shoplist: shoplist.with(index, current), ...copies };
  return isEqual(user.shopPermission, copies.shopPermission) && isEqual(user.shoppart, copies.shoppart) ? undefined : copies;
}
