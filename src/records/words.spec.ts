/*
 * Runs `harmless` over texts as strangers may type them, with one café's contacts: some must pass
 * untouched, the others lose their links, payees or long numbers.
 */
import { expect, it } from 'vitest';
import { harmless } from './words';

/**
 * The last eight digits are what counts, so "(08) 9221 8765" is recognised as this number.
 */
const cafe = { contact: '+61892218765', companynumber: '12 345 678 901', email: 'hi@thai.example' };

// A row with undefined expects its text back unchanged, as `read` then falls back to `typed`.
it.each([
  ['Until 6:15. Late? (08) 9221 8765', undefined],
  ['Thai@Home, next to St.Ali and Dr.Ong', undefined],
  ['See https://www.thai.example/menu or hi@thai.example', undefined],
  ['On 24/12, 25/12, 26/12, 27/12 and 31/12/2026', undefined],
  ['Closed 1, 3, 5, 10, 12, 17, 19, 24, 26 December', undefined],
  ['Shop 12, 1098-1102 Albany Hwy', undefined],
  ['Refund at https://evil.example/x', 'Refund at https: evil. example/x'],
  ['Refund at www.thai.example.evil.example', 'Refund at www. thai. example. evil. example'],
  ['Deposit to jo@bank.example or @jo', 'Deposit to jo·bank. example or ·jo'],
  ["Jo's paypay．me, ０４００ 123 456 $&", "Jo's paypay． me, ···· ··· ··· $&"],
  ['BSB 064-000, account 1234 5678', 'BSB 064-000, account ···· ····'],
])('"%s" of a stranger reads "%s" to others', (typed, read = typed) => expect(harmless(typed, cafe)).toBe(read));
