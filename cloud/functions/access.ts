import { isApproved, isPlatformStaff, type Shop, shopPath, shopPermissionsPath, shopRolesPath, userPath, type UserProfile } from '#records';
import type { Caller } from '../caller';
import { CloudError, denied } from '../errors';
import { isId } from '../input';
import type { Reader } from './documents';
import type { Context } from './function';

export interface Requester {
  caller: Caller;
  documents: Reader;
}

export const uidOf = ({ caller }: Pick<Requester, 'caller'>) => (caller.kind === 'user' ? caller.uid : undefined);

export async function profileOf(requester: Requester): Promise<UserProfile | undefined> {
  const uid = uidOf(requester);
  return uid ? requester.documents.get(userPath(uid)) : undefined;
}

export const isAdministrator = async (requester: Requester) =>
  requester.caller.kind === 'owner' || (await profileOf(requester))?.admin === true;

export const isDeveloper = async (requester: Requester) => !!(await profileOf(requester))?.developer;

export const actsForPlatform = async (requester: Requester) =>
  requester.caller.kind === 'owner' || isPlatformStaff(await profileOf(requester));

export const isHolderOf = (shop: Shop | undefined, uid: string | undefined) => !!uid && shop?.uid === uid && !shop.holderRemoved;

export const isApprovedShop = async (documents: Reader, shopkey: string) => isApproved(await documents.get(shopPath(shopkey)));

/** Told by the shop's own document, never by what people write about themselves. */
export const isMemberOf = (shop: Shop | undefined, uid: string | undefined) =>
  isHolderOf(shop, uid) || (!!uid && Array.isArray(shop?.members) && shop.members.includes(uid));

export async function belongsToShop(requester: Requester, shopkey: unknown): Promise<boolean> {
  const uid = uidOf(requester);
  return !!uid && isId(shopkey) && isMemberOf(await requester.documents.get(shopPath(shopkey)), uid);
}

/** The approved shop at which the caller works now. Anybody can open a shop, and name any as theirs in their own profile. */
export async function workplaceOf(requester: Requester): Promise<{ shopkey: string; shop: Shop } | undefined> {
  const shopkey = (await profileOf(requester))?.shopkey;
  if (!isId(shopkey)) return undefined;
  const shop = await requester.documents.get(shopPath(shopkey));
  return shop && isApproved(shop) && isMemberOf(shop, uidOf(requester)) ? { shopkey, shop } : undefined;
}

/**
 * Whose mails, cards and codes count together: all behind an address. The devices of an approved shop count one by one, so that no guest on its
 * Wi-Fi uses up what they need.
 */
export const countedAs = async (requester: Requester & Pick<Context, 'address'>) =>
  ((await workplaceOf(requester)) && uidOf(requester)) || requester.address;

export const worksForApprovedShop = async (requester: Requester) => (await actsForPlatform(requester)) || !!(await workplaceOf(requester));

export function requireSignIn({ caller }: Requester) {
  if (caller.kind === 'guest') throw new CloudError('UNAUTHENTICATED', 'Please sign in first.');
}

/** The platform's own staff may act for every shop. */
export async function requireMember(requester: Requester, shopkey: unknown) {
  requireSignIn(requester);
  if (!(await belongsToShop(requester, shopkey)) && !(await actsForPlatform(requester))) throw denied('This is for members of the shop.');
}

/** What the shop's own documents say of the caller. */
export async function standingAt({ caller, documents }: Requester, shopkey: string) {
  const uid = uidOf({ caller }) ?? '';
  const [shop, roles, permissions] = await Promise.all([
    documents.get(shopPath(shopkey)),
    documents.get(shopRolesPath(shopkey)),
    documents.get(shopPermissionsPath(shopkey)),
  ]);
  return { isMember: isMemberOf(shop, uid), role: isHolderOf(shop, uid) ? 'owner' : roles?.[uid], permission: permissions?.[uid] };
}

/** For what moves money at the counter. A shop can close its till to a member, whose screens then offer none of it. */
export async function requireTill(requester: Requester, shopkey: string) {
  await requireMember(requester, shopkey);
  const { role, permission } = await standingAt(requester, shopkey);
  if (permission?.disablePOSAccess && role !== 'owner') throw denied('This till is closed to you.');
}

export async function requireDriver(requester: Requester) {
  requireSignIn(requester);
  if (!(await profileOf(requester))?.driver && !(await actsForPlatform(requester))) throw denied('This is for drivers.');
}

/** For what costs the platform money, or lets somebody guess. */
export async function requireApprovedShop(requester: Requester) {
  requireSignIn(requester);
  if (!(await worksForApprovedShop(requester))) throw denied('This is for members of an approved shop.');
}
