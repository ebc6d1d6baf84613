import { searchedNumber } from '#records/members';
import { notFound } from '../../errors';
import type { Panel } from '../panel';

/** Sign-in codes, and the way out for devices that are lost. */
export const codes: Panel = {
  read: ({ accounts }, project) => accounts.codes(project),
  actions: {
    signOut({ accounts }, project, input) {
      const who = input.text('who', 254).trim();
      const account = who.includes('@')
        ? accounts.find(project, 'email', who.toLowerCase())
        : accounts.find(project, 'phone', searchedNumber(who));
      if (!account) throw notFound('Nobody signs in with that.');
      accounts.signOut(project, account);
    },
  },
};
