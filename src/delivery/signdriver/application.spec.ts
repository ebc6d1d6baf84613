import { expect, it } from 'vitest';
import { missingAt, prefill } from './application';

it('a new applicant starts with the profile, and nothing locked', () => {
  const { answers, locked } = prefill(undefined, { uid: 'a', name: 'Casey', email: 'c@example.com', contact: '+61400000001' });
  expect([missingAt(1, answers), locked.size]).toEqual([['city', 'vehicle'], 0]);
});

it('a returning applicant can change only an ABN that was to follow', () => {
  const { answers, locked } = prefill({ email: 'old@example.com', city: 'Perth', abn: 'later' }, { uid: 'a', email: 'new@example.com' });
  expect([[...locked], answers]).toMatchObject([['email', 'city'], { email: 'new@example.com', city: 'Perth', abn: '' }]);
});
