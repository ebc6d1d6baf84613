import { expect, it } from 'vitest';
import { inCents, moneyText, roundToCent } from './money';

it.each([
  [19.9, 1990],
  [1.005, 101],
  [8.345, 835],
  [1.0049, 100],
  [0.1 + 0.2, 30],
  [100.005 - 100, 1],
  [-1.005, -101],
  [-0.001, 0],
  [1234567.895, 123456790],
])('%d dollars are %d cents', (dollars, cents) => {
  expect(inCents(dollars)).toBe(cents);
  expect(roundToCent(dollars)).toBe(cents / 100);
});

it.each([
  [4.5, '$4.50'],
  [1.005, '$1.01'],
  ['-2', '-$2.00'],
  [-0.001, '$0.00'],
  [null, '$0.00'],
])('%j reads %s', (dollars, text) => expect(moneyText(dollars)).toBe(text));
