/*
 * Checks the limits of cutting texts and of drawing averages.
 */
import { expect, it } from 'vitest';
import { cutText, starsOfAverage } from './review-texts';

// The second text has 201 characters but 202 code units; cutting at 200 units would split the
// emoji.
it('cuts a text after 200 characters, and never within one', () => {
  expect(cutText('a'.repeat(200))).toBeUndefined();
  expect(cutText(`${'a'.repeat(199)}🍕b`)).toBe(`${'a'.repeat(199)}🍕 ... `);
});

it.each([
  [3.7, 'star star star star-half'],
  [3.2, 'star star star'],
  [0, 'star-outline star-outline star-outline star-outline star-outline'],
])('an average of %d is drawn as %s', (average, icons) => expect(starsOfAverage(average).join(' ')).toBe(icons));
