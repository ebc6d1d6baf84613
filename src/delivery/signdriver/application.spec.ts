import { expect, it } from 'vitest';
import { prefill } from './application';

it('a new applicant starts with the profile, and nothing locked', () => {
  const form = prefill(undefined, { uid: 'a', name: 'Casey', email: 'c@example.com', contact: '+61400000001' });
  expect(form).toMatchObject({ uname: 'Casey', umobile: '+61400000001', ucity: '' });
  expect(Object.values(form)).not.toContain(true);
});

it('a returning applicant can change only an ABN that was to follow', () => {
  const form = prefill({ email: 'old@example.com', city: 'Perth', abn: 'later' }, { uid: 'a', email: 'new@example.com' });
  expect(form).toMatchObject({ uemail: 'new@example.com', existemail: true, ucity: 'Perth', existcity: true, uabn: '', existabn: false });
});
