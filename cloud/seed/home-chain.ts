/*
 * Describes the shops of one owner in a table, then writes each shop with its roles, staff
 * permissions and unlock code in a single batch. While going through the table it also gathers two
 * membership lists, one for `chain` and one for `casual`, which become their user profiles once
 * the loop is done. The noodle shop is exported because the order history is written against it.
 */
import {
  dayNames,
  type Shop,
  type ShoplistEntry,
  type ShopPermission,
  shopPermissionsPath,
  ShopStatus,
  slugOf,
  type UserProfile,
} from '#records';
import { laksa } from './pictures/food';
import type { Seeding } from './seeding';

const daily = (text: string) => dayNames.map(day => ({ day, text, memo: '' }));

/** Open past midnight. */
export const nightOwl = { key: 'nightowl', name: 'Night Owl Noodles', address: '18 Duncan St, Fortitude Valley', contact: '07 5550 1818' };

/** `staff`: the person "casual" works here, with these permissions. */
const shops: { key?: string; name: string; fields?: Shop; staff?: ShopPermission }[] = [
  {
    ...nightOwl,
    fields: {
      status: ShopStatus.open,
      openhours: daily('PM 5:00~AM 2:00'),
      timeZoneId: 'Australia/Brisbane',
      pricelevel: '$$',
      shortinfo: 'Hand-pulled noodles until late',
      address: nightOwl.address,
      contact: nightOwl.contact,
    },
    staff: {},
  },
  { name: 'Corner Bakery', fields: { POSTYPE: undefined }, staff: {} },
  { name: 'The Coffee Club', fields: { POSTYPE: 'prepay' }, staff: { checkReport: true, refundable: true, categorySetup: true } },
  { name: 'Banksia Bar', staff: { checkReport: false, rosterQR_generator: true, hideRoster: true } },
  { name: 'Dumpling Lane', staff: { disablePOSAccess: true } },
  { name: 'Fig Tree Deli', staff: { disableBookingAccess: true, disableWaitlist: true } },
  { name: 'Curry Leaf', fields: { POSTYPE: 'basic' } },
  { name: 'Taco Tide' },
  { name: 'Moreton Fish Co' },
  { name: 'Gelato Gully' },
  { name: 'Saltbush Kitchen' },
  { name: 'Pizza Piccola' },
];

/**
 * Needs at least one entry, since destructuring the first of an empty list throws. That first
 * entry also fills the profile's own shop fields, so the order of `shops` decides them: for both
 * users it is Night Owl Noodles.
 */
function membership(entries: ShoplistEntry[]): UserProfile {
  const [{ shopkey, shopname, role }] = entries;
  return { accounttype: 'Business', shoplist: entries.map((entry, index) => ({ ...entry, index })), shopkey, shopname, shopowner: role };
}

/** Twelve shops of the person "chain", without menus. All but the first still wait for approval. The unlock code is 0000. */
export async function seedChain(seeding: Seeding) {
  const { documents } = seeding;
  const pictures = await seeding.picture(`shopstuff/${nightOwl.key}`, { ground: '#CFE6E2', shapes: laksa }, { shopkey: nightOwl.key });
  const owned: ShoplistEntry[] = [];
  const workedIn: ShoplistEntry[] = [];
  documents.batch(batch => {
    for (const { name, key = slugOf(name), fields, staff } of shops) {
      // An empty `staff` object is truthy, so `{}` still makes `casual` a member without listing
      // any permission; only a missing `staff` leaves the owner alone.
      const roles = { chain: 'owner', ...(staff && { casual: 'staff' }) };
      const shop: Shop = {
        name,
        namelower: slugOf(name),
        status: ShopStatus.pending,
        openhours: daily('AM 7:00~PM 3:00'),
        POSTYPE: 'table',
      };
      // `fields` is spread after the defaults and wins: Night Owl Noodles turns from pending to
      // open, and the explicit `POSTYPE: undefined` of Corner Bakery replaces 'table'.
      batch.set(`list/${key}`, { ...shop, ...fields, uid: 'chain', members: Object.keys(roles) });
      batch.set(`list/${key}/private/roles`, roles);
      if (staff) batch.set(shopPermissionsPath(key), { casual: staff });
      batch.set(`list/${key}/private/codes`, { unlockcode: '0000' });
      owned.push({ shopkey: key, shopname: name, role: 'owner' });
      if (staff) workedIn.push({ shopkey: key, shopname: name, role: 'staff', permission: staff });
    }
    batch.update(`list/${nightOwl.key}`, pictures);
    batch.update('user/chain', membership(owned));
    batch.update('user/casual', membership(workedIn));
  });
}
