import { expect, it } from 'vitest';
import { canReceiveCode, isAccountEmail, nameFault, withCountryCode } from './checks';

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

it.each([
  ['A', 'short'],
  [' 12 ', 'numberonly'],
  ['   ', 'numberonly'],
  ['Jo_2 Lee', false],
  ['__', 'charaprob'],
  ['Zoë', 'charaprob'],
  ['Mary-Ann', 'charaprob'],
])('the name "%s" has the fault %s', (name, fault) => expect(nameFault(name)).toBe(fault));

it.each([
  ['jo.lee+1@mail.example.com', true],
  ['"jo lee"@[10.0.0.1]', true],
  ['jo..lee@example.com', false],
  ['jo@example.c', false],
  ['jo lee@example.com', false],
])('%s is an address: %s', (text, valid) => expect(isAccountEmail(text)).toBe(valid));
