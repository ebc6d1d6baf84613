import { type ImportantMessage, nameOfShop, type ShoplistEntry, type UserProfile } from '#records';
import { shoplistOf } from '#records/members';

/** Null in `gv.user` when the document has no value for them. */
const CARRIED = [
  'shopname',
  'email',
  'driver',
  'shopkey',
  'shopowner',
  'shoplist',
  'accounttype',
  'address',
  'reviews',
  'deliverydata',
  'removedcansee',
  'removedcandelete',
  'deviceId',
  'lastConnect',
  'lastTimezone',
  'shopPermission',
  'shoppart',
  'wrongCodes',
  'wrongExitCodes',
] as const satisfies (keyof UserProfile)[];

type Carried = { [Field in (typeof CARRIED)[number]]?: UserProfile[Field] | null };

/** `gv.user`: the signed-in person. It is a new object after every change of `user/{uid}`. */
export interface SessionUser extends Pick<UserProfile, 'name' | 'admin' | 'developer' | 'contact'>, Carried {
  uid: string;
  /** The order board's docket columns; 0 leaves the number to the board. */
  columns?: number;
  rosterQR_generator?: boolean | null;
  importantMsg?: ImportantMessage[];
  /** The current shop runs kitchen displays. */
  KDS?: boolean;
}

const withPlainName = (entry: ShoplistEntry) => (entry.shopname ? { ...entry, shopname: nameOfShop({ name: entry.shopname }) } : entry);

export function sessionUser(uid: string, profile: UserProfile): SessionUser {
  const { name, admin, developer, contact, rosterQR_generator, importantMsg } = profile;
  return {
    uid,
    name,
    admin,
    developer,
    contact,
    ...Object.fromEntries(CARRIED.map(field => [field, profile[field] || null])),
    shoplist: profile.shoplist ? shoplistOf(profile).map(withPlainName) : null,
    columns: 0,
    rosterQR_generator: rosterQR_generator == null ? null : !!rosterQR_generator,
    importantMsg: importantMsg ?? [],
  };
}
