import { collectionPath, docIn } from './paths';
import type { Stamp } from './stamp';

export type ShopRole = 'owner' | 'manager' | 'staff';

/** Older users hold 1 or true for "owner". Somebody who has left their last shop holds the empty text. */
export type StoredRole = ShopRole | boolean | number | '';

/** `user/{uid}` */
export interface UserProfile {
  name?: string;
  /** The phone number, "+61…". */
  contact?: string | null;
  email?: string | null;
  accounttype?: 'Personal' | 'Business';
  /** The name given when registering by e-mail, and its slug. */
  nickname?: string;
  nicknamelower?: string;
  address?: string | null;
  createdDate?: Stamp;

  /** Platform rights, which only administrators change. */
  admin?: boolean;
  developer?: boolean;
  driver?: boolean;
  /** May see, or delete, voided bills. */
  removedcansee?: boolean;
  removedcandelete?: boolean;
  /** Only shown to administrators. */
  debug?: boolean;

  shoplist?: ShoplistEntry[] | null;
  /** The current shop. The four fields after it are copies from its entry in `shoplist`. */
  shopkey?: string | null;
  shopname?: string | null;
  /** The role, whichever it is. */
  shopowner?: StoredRole | null;
  shopPermission?: ShopPermission | null;
  shoppart?: ShopPart | null;
  rosterQR_generator?: boolean | number | '' | null;
  menuregistered?: boolean;
  /** One entry a shop, which that shop's owners and managers set. */
  wages?: WageEntry[] | null;

  /** The app version last seen. */
  ver?: string;
  platform?: string;
  model?: string;
  deviceId?: string | null;
  lastConnect?: Stamp;
  lastTimezone?: string;

  importantMsg?: ImportantMessage[];
  wrongCodes?: WrongCodes | null;
  /** The same of the screens for guests. */
  wrongExitCodes?: WrongCodes | null;
  /** Seconds that an urgent push rings; 0 until it is closed. */
  stopnotisound_sec?: number;

  /** A driver's ratings and finished jobs. */
  reviews?: DriverRatingTotals | null;
  deliverydata?: { firstdelivery?: Stamp; deliverycount?: number } | null;
}

/** How many wrong codes of their shops somebody has typed of late, and when the server was last heard before the latest, in milliseconds. */
export interface WrongCodes {
  count: number;
  at: number;
}

export const usersPath = collectionPath<UserProfile>('user');
export const userPath = (uid: string) => docIn(usersPath, uid);

/** A shop that the user belongs to. */
export interface ShoplistEntry {
  shopkey: string;
  shopname?: string;
  role?: StoredRole;
  /** Its position in the user's own order. */
  index?: number;
  imgthumbUrl?: string | null;
  permission?: ShopPermission | null;
  part?: ShopPart | null;
}

export interface ShopPermission {
  refundable?: boolean;
  categorySetup?: boolean;
  checkReport?: boolean;
  disablePOSAccess?: boolean;
  disableBookingAccess?: boolean;
  disableWaitlist?: boolean;
  rosterQR_generator?: boolean;
  hideRoster?: boolean;
}

/** Hourly rates in dollars, as they were typed. */
export interface WageEntry {
  shopkey: string;
  weekday: string | null;
  weekend: string | null;
  holiday: string | null;
}

/** A team within a shop, such as the kitchen. */
export interface ShopPart {
  partkey: string;
  title: string;
  /** Only administrators see it. */
  hide?: boolean;
}

/** A notice from the platform, shown once each run. "onboard" leads to setting up the payment account. */
export interface ImportantMessage {
  type: 'msg' | 'onboard';
  message: string;
  metadata?: { legalEntityId?: string };
}

export interface RatingSummary {
  ratingcount?: number;
  ratingavg?: number;
  /** A shop's ratings, by their number of stars. */
  ratingratio?: Partial<Record<number, { count: number; percent: number }>>;
}

interface DriverRatingTotals {
  ratingcount?: number;
  /** The sum of all stars. */
  totalsum?: number;
}

export const isOwner = (role: StoredRole | null | undefined) => role === 'owner' || role === 1 || role === true;

export const isOwnerOrManager = (role: StoredRole | null | undefined) => isOwner(role) || role === 'manager';

/** Somebody may own one shop and wait tables in another. */
export const roleAt = (shopkey: string, user: Pick<UserProfile, 'shopkey' | 'shopowner' | 'shoplist'>) =>
  shopkey === user.shopkey ? user.shopowner : user.shoplist?.find(entry => entry.shopkey === shopkey)?.role;

/** Who may give an online payment back, beside the administrators. */
export const mayRefund = (role: StoredRole | null | undefined, permission: ShopPermission | null | undefined) =>
  isOwner(role) || (permission?.refundable ?? role === 'manager');

/** Administrators and developers. */
export const isPlatformStaff = (user: { admin?: boolean | null; developer?: boolean | null } | null | undefined) =>
  !!(user?.admin || user?.developer);
