import { isPlatformStaff, type Shop, type UserProfile } from '#records';
import { CloudError, denied } from '../errors';
import { isId } from '../firestore/names';
import type { Context } from './function';

export type Requester = Pick<Context, 'caller' | 'documents'>;

export const uidOf = ({ caller }: Requester) => (caller.kind === 'user' ? caller.uid : undefined);

export function profileOf(requester: Requester): UserProfile | undefined {
  const uid = uidOf(requester);
  return uid ? requester.documents.get<UserProfile>(`user/${uid}`) : undefined;
}

export const isAdministrator = (requester: Requester) => requester.caller.kind === 'owner' || profileOf(requester)?.admin === true;

export const actsForPlatform = (requester: Requester) => requester.caller.kind === 'owner' || isPlatformStaff(profileOf(requester));

/** Told by the shop's own document, never by what people write about themselves. */
export function belongsToShop(requester: Requester, shopkey: unknown): boolean {
  const uid = uidOf(requester);
  if (!uid || !isId(shopkey)) return false;
  const shop = requester.documents.get<Shop>(`list/${shopkey}`);
  return shop?.uid === uid || (Array.isArray(shop?.members) && shop.members.includes(uid));
}

export function requireSignIn({ caller }: Requester) {
  if (caller.kind === 'guest') throw new CloudError('UNAUTHENTICATED', 'Please sign in first.');
}

/** The platform's own staff may act for every shop. */
export function requireMember(requester: Requester, shopkey: unknown) {
  requireSignIn(requester);
  if (!belongsToShop(requester, shopkey) && !actsForPlatform(requester)) throw denied('This is for members of the shop.');
}
