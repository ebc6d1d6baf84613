import { expect, it } from 'vitest';
import { canReceiveCode, withCountryCode } from './checks';

it.each([
  ['0', '+61', false],
  ['0412345678', '+61412345678', true],
  ['+610412345678', '+61412345678', true],
  ['+821012345678', '+821012345678', false],
  ['', '', false],
])('the number "%s" becomes "%s" and can be sent: %s', (typed, shown, sendable) => {
  expect(withCountryCode(typed)).toBe(shown);
  expect(canReceiveCode(shown)).toBe(sendable);
});
