import { isPlatformStaff, type Shop, type UserProfile } from '#records';
import { CloudError, denied } from '../errors';
import { isId } from '../firestore/names';
import type { Context } from './function';

export type Asking = Pick<Context, 'caller' | 'documents'>;

export const uidOf = ({ caller }: Asking) => (caller.kind === 'user' ? caller.uid : undefined);

export function profileOf(asking: Asking): UserProfile | undefined {
  const uid = uidOf(asking);
  return uid ? asking.documents.get<UserProfile>(`user/${uid}`) : undefined;
}

export const isAdministrator = (asking: Asking) => asking.caller.kind === 'owner' || profileOf(asking)?.admin === true;

export const actsForPlatform = (asking: Asking) => asking.caller.kind === 'owner' || isPlatformStaff(profileOf(asking));

/** Told by the shop's own document, never by what people write about themselves. */
export function belongsToShop(asking: Asking, shopkey: unknown): boolean {
  const uid = uidOf(asking);
  if (!uid || !isId(shopkey)) return false;
  const shop = asking.documents.get<Shop>(`list/${shopkey}`);
  return shop?.uid === uid || (Array.isArray(shop?.members) && shop.members.includes(uid));
}

export function requireSignIn({ caller }: Asking) {
  if (caller.kind === 'guest') throw new CloudError('UNAUTHENTICATED', 'Please sign in first.');
}

/** The platform's own staff may act for every shop. */
export function requireMember(asking: Asking, shopkey: unknown) {
  requireSignIn(asking);
  if (!belongsToShop(asking, shopkey) && !actsForPlatform(asking)) throw denied('This is for members of the shop.');
}
