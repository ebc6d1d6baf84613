/*
 * Lets the platform's staff create sign-in accounts. Rights are checked before the input is read,
 * and `create` reports a refusal as a value, which `REFUSALS` turns into the error's text.
 */
import { denied, invalid } from '../../errors';
import { actsForPlatform, requireSignIn } from '../access';
import type { CloudFunction } from '../function';

const REFUSALS = {
  'email taken': 'There is already an account with this email address.',
  'bad email': 'This is not an email address.',
  'weak password': 'The password must have at least 6 characters.',
};

/** Makes an account that signs in by e-mail. Its user document is the caller's to write. */
export const registerNewUser: CloudFunction = {
  async post(input, context) {
    requireSignIn(context);
    if (!(await actsForPlatform(context))) throw denied('Only administrators and developers register users.');
    // The address loses the spaces around it after its length is checked; the password is not
    // trimmed here.
    const account = await context.accounts.create(input.text('email', 254).trim(), input.text('password', 200));
    if ('refused' in account) throw invalid(REFUSALS[account.refused]);
    return account;
  },
};
