/*
 * Submits the sign-up form with an email address that already has an account, and checks the
 * stored profile and the error shown.
 */
import { expect, it } from 'vitest';
import { deviceOn, projectWith } from '#testing';
import { SignUpComponent } from './sign-up.component';

const TAKEN = 'This email address has an account already';

// The account's password is `blue-door` in every row, so only the `red-door` row is refused. A row
// without a profile gets one written; an existing name stays.
it.each([
  ['an earlier try made, but never heard of', 'blue-door', undefined, { name: 'Jo Lee', accounttype: 'Business' }, ''],
  ['its owner has long used', 'blue-door', { name: 'Joanna' }, { name: 'Joanna' }, ''],
  ['somebody else has', 'red-door', { name: 'Joanna' }, { name: 'Joanna' }, TAKEN],
])('signs up with an account that %s', async (_, pwd, profile, stored, errmsg) => {
  const project = await projectWith(profile && { 'user/jo': profile });
  const email = await project.accountOf('jo', 'blue-door');
  const form = (await deviceOn(project)).make(SignUpComponent, { name: 'Jo Lee', email, pwd, pwdconfirm: pwd });
  await form.submit();
  expect([await project.db.get('user/jo'), form.errmsg]).toMatchObject([stored, errmsg]);
});
