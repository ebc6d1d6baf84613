/*
 * Creates and finds a project's sign-ins in the cloud's own accounts, giving foreseeable refusals
 * back as answers instead of errors.
 */
import type { Accounts } from '../auth/accounts';
import { CloudError } from '../errors';
import type { SignIns } from '../functions/outside';

const REFUSALS = [
  ['EMAIL_EXISTS', 'email taken'],
  ['INVALID_EMAIL', 'bad email'],
  ['WEAK_PASSWORD', 'weak password'],
] as const;

export const localSignIns = (accounts: Accounts, project: string): SignIns => ({
  async create(email, password) {
    try {
      return { uid: (await accounts.create(project, { email, password })).uid };
    } catch (error) {
      // Only the beginning is compared, so details may follow the reason. Any other error goes on
      // to the caller.
      const known = error instanceof CloudError && REFUSALS.find(([reason]) => error.message.startsWith(reason));
      if (!known) throw error;
      return { refused: known[1] };
    }
  },
  uidOf: async email => accounts.find(project, 'email', email.toLowerCase())?.uid,
});
