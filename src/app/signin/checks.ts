import { errorCode, errorText } from '#platform';

/** The number as the field shows it while it is typed: "+61" in place of a leading 0, and no trunk zero after it. */
export const withCountryCode = (typed: string) => typed.replace(/^0/, '+61').replace('+610', '+61');

export const canReceiveCode = (contact: string) => contact.startsWith('+61') && contact !== '+61';

/** The SDK's own messages hold nothing but these codes. */
const FAILURES: Record<string, string> = {
  'auth/invalid-phone-number': 'This is not a mobile number',
  'auth/operation-not-allowed': 'An example person signs in by email address',
  'auth/invalid-email': 'This is not an email address',
  'auth/invalid-credential': 'The email address or the password is wrong',
  'auth/user-not-found': 'The email address or the password is wrong',
  'auth/wrong-password': 'The email address or the password is wrong',
  'auth/email-already-in-use': 'This email address has an account already',
  'auth/weak-password': 'The password needs at least 6 characters',
  'auth/user-disabled': 'This account has been disabled',
  'auth/sms-not-sent': 'No code could be sent. Check the number, or try again in a few minutes',
  'auth/invalid-verification-code': 'The code is wrong',
  'auth/code-expired': 'The code has expired, please ask for a new one',
  'auth/too-many-requests': 'Too many attempts, please try again later',
  'auth/network-request-failed': 'There is no connection, please check your network',
};

/** Why a sign-in failed, in one sentence without its full stop. */
export function failureText(error: unknown): string {
  // A browser's for whatever it could not fetch, with the address of a script in its message.
  const code = error instanceof TypeError ? 'auth/network-request-failed' : (errorCode(error) ?? '');
  return FAILURES[code] ?? (code.startsWith('auth/') ? `Something went wrong (${code})` : errorText(error).split('.')[0]);
}
