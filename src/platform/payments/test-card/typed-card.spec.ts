/*
 * Checks how `TypedCard` tidies and judges typed text, one complaint per row. In the first row
 * "3/2099" has to become "03/99" to pass.
 */
import { expect, it } from 'vitest';
import { TypedCard } from './typed-card';

it.each([
  ['4111-1111-1111-1111', '3/2099', '737', undefined],
  ['4111 1111', '0399', '737', 'Your card number is incomplete.'],
  ['5105105105105100', '0399', '737', 'Only the test cards work here.'],
  ['4111111111111111', '1399', '737', 'Enter the expiry date as MM/YY.'],
  ['4111111111111111', '0124', '737', 'Your card has expired.'],
  ['4111111111111111', '0399', '73', 'Your card’s security code is incomplete.'],
])('%s, %s, %s: %s', (number, expiry, code, complaint) => {
  const card = new TypedCard();
  card.type('number', number);
  card.type('expiry', expiry);
  card.type('code', code);
  // The array is evaluated in order: nothing is complained about until `check` marks the fields as
  // visited.
  expect([card.complaint, card.check(), card.complaint]).toEqual([undefined, !complaint, complaint]);
});
