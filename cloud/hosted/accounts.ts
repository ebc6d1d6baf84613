import type { Auth } from 'firebase-admin/auth';
import type { Caller } from '../caller';
import { CloudError } from '../errors';
import type { SignIns } from '../functions/outside';

const REFUSALS = new Map([
  ['auth/email-already-exists', 'email taken'],
  ['auth/invalid-email', 'bad email'],
  ['auth/invalid-password', 'weak password'],
] as const);

export const hostedSignIns = (auth: Auth): SignIns => ({
  async create(email, password) {
    try {
      return { uid: (await auth.createUser({ email, password })).uid };
    } catch (error) {
      const refused = REFUSALS.get((error as { code: never }).code);
      if (!refused) throw error;
      return { refused };
    }
  },
  async uidOf(email) {
    try {
      return (await auth.getUserByEmail(email)).uid;
    } catch (error) {
      if (['auth/user-not-found', 'auth/invalid-email'].includes((error as { code: string }).code)) return undefined;
      throw error;
    }
  },
});

/** A guest or a user: nobody is the owner here. */
export async function identify(auth: Auth, authorization: string | undefined): Promise<Caller> {
  if (!authorization) return { kind: 'guest' };
  const claims = await auth.verifyIdToken(authorization.replace(/^Bearer /i, '')).catch(() => undefined);
  if (!claims) throw new CloudError('UNAUTHENTICATED', 'The sign-in token is not valid or has expired.');
  return { kind: 'user', uid: claims.uid, claims };
}
