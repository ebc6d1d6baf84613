// What a change of membership makes of a user document. Each rule gives the fields to write, and leaves other shops' entries alone.
import type { ShoplistEntry, UserProfile } from '../user';
import { roleOf } from './member';

type Membership = Pick<UserProfile, 'shoplist' | 'shopkey' | 'shopname' | 'shopowner' | 'shopPermission' | 'shoppart'>;

/** People write their own documents, so the list may be anything. */
export const shoplistOf = ({ shoplist }: Membership): ShoplistEntry[] => (Array.isArray(shoplist) ? shoplist.filter(Boolean) : []);

export const entryFor = (user: Membership, shopkey: string) => shoplistOf(user).find(entry => entry.shopkey === shopkey);

const asCurrent = ({ shopkey, shopname, role, permission, part }: ShoplistEntry): Membership => ({
  shopkey,
  shopname: shopname ?? null,
  shopowner: role ?? 'staff',
  shopPermission: permission ?? null,
  shoppart: part ?? null,
});

/** Changes the shop's entry, and its copies when it is the current shop. */
export function withEntryChanged(user: Membership, shopkey: string, changes: Partial<ShoplistEntry>): Membership {
  const shoplist = shoplistOf(user).map(entry => (entry.shopkey === shopkey ? { ...entry, ...changes } : entry));
  const entry = entryFor({ shoplist }, shopkey);
  return entry && user.shopkey === shopkey ? { shoplist, ...asCurrent({ shopname: user.shopname ?? undefined, ...entry }) } : { shoplist };
}

/** Appends an entry. A current shop that the list lacks goes in before it, or there would be no way back to it. */
export function withShopJoined(user: Membership, entry: ShoplistEntry, { switching }: { switching: boolean }): Membership {
  const { shopkey, shopname, shopowner, shopPermission, shoppart } = user;
  const shoplist = shoplistOf(user);
  if (shopkey && shopkey !== entry.shopkey && !entryFor(user, shopkey)) {
    const kept = { permission: shopPermission ?? undefined, part: shoppart ?? undefined };
    shoplist.push({ shopkey, shopname: shopname ?? undefined, role: roleOf(shopowner), ...kept });
  }
  return { shoplist: [...shoplist, entry], ...((switching || shopkey === entry.shopkey) && asCurrent(entry)) };
}

const NO_SHOP = { shopkey: null, shopname: null, shopPermission: null, shoppart: null };

/** Somebody who leaves their current shop goes on with the first that remains. One who has handed it over is left without. */
export function withShopLeft(user: Membership, shopkey: string, how: 'removed' | 'handed over'): Membership {
  const shoplist = shoplistOf(user).filter(entry => entry.shopkey !== shopkey);
  if (user.shopkey !== shopkey) return { shoplist };
  if (how === 'handed over') return { shoplist, ...NO_SHOP, shopowner: null };
  return { shoplist, ...(shoplist.length ? asCurrent(shoplist[0]) : { ...NO_SHOP, shopowner: '' }) };
}
