/*
 * Checks the form of slugs and keys, and that shop addresses survive Angular's own URL parser.
 */
import { DefaultUrlSerializer } from '@angular/router';
import { expect, it } from 'vitest';
import { randomKey, slugOf, uuid } from './keys';
import { shopAddress } from './shop-address';

it('a slug loses every blank and nothing else', () => expect(slugOf(' Fish & Chips  To-Go')).toBe('fish&chipsto-go'));

// A number has no replaceAll, so slugOf must turn it into a string first.
it('a category whose name was stored as a number has a slug too', () => expect(slugOf(2024 as never)).toBe('2024'));

it.each([
  [randomKey, /^-?[0-9a-z]{1,6}$/],
  [uuid, /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/],
])('%o makes different keys of its form', (make, form) => {
  // Among 2^32 possible keys, a repeat within 30 is too rare to upset the test.
  const keys = Array.from({ length: 30 }, make);
  expect(keys.filter(key => !form.test(key))).toEqual([]);
  expect(new Set(keys).size).toBe(30);
});

it.each([
  ['Test Cafe', 'Test Cafe'],
  ['50/50 Bar (100%?) #1; a=b', '50/50 Bar (100%?) #1; a=b'],
  ['..', '-'],
  [null, '-'],
])('the router finds shop, name and table in the address of %j', (name, read) => {
  // URL resolves ".." as a step up, which would lose a segment; hence the "-" in its place.
  const { pathname } = new URL(shopAddress('cafe1', name, 12), 'http://localhost');
  const { segments } = new DefaultUrlSerializer().parse(pathname).root.children['primary'];
  expect(segments.map(segment => segment.path)).toEqual(['home', 'list', 'shop', 'cafe1', read, '12']);
});
