import { isOwner, type ShopPart, type ShopPermission, type ShopRole, type StoredRole, type WageEntry } from '../user';

/** Highest first. */
export const SHOP_ROLES = ['owner', 'manager', 'staff'] as const satisfies ShopRole[];

export const roleOf = (stored: StoredRole | null | undefined): ShopRole =>
  isOwner(stored) ? 'owner' : stored === 'manager' ? 'manager' : 'staff';

/** What a shop gets to know of one of its people. Nothing in it is of another shop. */
export interface MemberRecord {
  id: string;
  name: string;
  contact: string | null;
  /** Only of somebody without a whole phone number. */
  email?: string | null;
  /** Null for a deleted user. */
  role: ShopRole | null;
  shopPermission?: ShopPermission;
  shoppart?: ShopPart | null;
  /** For owners and managers, and for the member themselves. */
  wage?: WageEntry;
  /** For the platform's staff. */
  removedcandelete?: boolean;
  removedcansee?: boolean;
  /** The id has no user document. */
  deleted?: boolean;
}

export interface MemberList {
  title: string;
  /** The shop's `members` as stored: an id may stand twice, or be of nobody who is listed. */
  memberskey: string[];
  /** Each once, in the order of `memberskey`. */
  members: MemberRecord[];
  membersOrdering?: string;
  partlist: ShopPart[];
  holderuid?: string;
  /** Absent when the account holder has no user document. */
  holder?: Pick<MemberRecord, 'name' | 'contact'>;
}

/** Only the platform's staff find people by e-mail. */
export type PersonSearch = { contact: string } | { email: string };

export interface FoundPerson {
  id: string;
  name: string;
  /** Only of somebody who was found by e-mail: it tells whether they are meant. */
  contact?: string | null;
  /** Their shop list names the shop already. */
  registered: boolean;
}

/** Null takes a flag out of the map; those not named stay as they are. */
export type PermissionChanges = { [Flag in keyof ShopPermission]?: boolean | null };

export type HandOverOutcome = 'done' | 'nobody' | 'several' | 'holder';

export type Rates = Omit<WageEntry, 'shopkey'>;

/** What a member can be permitted or forbidden. */
export const SHOP_PERMISSIONS = [
  'refundable',
  'checkReport',
  'categorySetup',
  'rosterQR_generator',
  'disablePOSAccess',
  'disableBookingAccess',
  'disableWaitlist',
  'hideRoster',
] as const satisfies (keyof ShopPermission)[];

/** People write the copy in their own documents, so `permission` may be anything, and of any size. */
export function changedPermission(permission: ShopPermission | null | undefined, changes: PermissionChanges): ShopPermission {
  const flags = SHOP_PERMISSIONS.map(flag => [flag, (flag in changes ? changes : permission)?.[flag]] as const);
  return Object.fromEntries(flags.filter(([, value]) => value != null).map(([flag, value]) => [flag, !!value]));
}

/** In the shop's hand order, or else owners, managers and then the rest. */
export function inDisplayOrder<Listed extends Pick<MemberRecord, 'role'>>(
  members: Listed[],
  membersOrdering: string | undefined,
): Listed[] {
  if (membersOrdering && membersOrdering !== 'permission') return members;
  const rank = ({ role }: Listed) => SHOP_ROLES.indexOf(role ?? 'staff');
  return members.toSorted((a, b) => rank(a) - rank(b));
}

/** A typed number as it is looked for: without blanks, and with "+61" for the 0 when it begins with `trunk`. */
export function searchedNumber(typed: string, trunk: '0' | '04' = '0') {
  const number = typed.replace(/\s/g, '');
  return number.startsWith(trunk) ? `+61${number.slice(1)}` : number;
}
