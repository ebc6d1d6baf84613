import { expect, it } from 'vitest';
import { addressOf } from './address';

it.each([
  ['10.0.0.1, 203.0.113.7', '203.0.113.7'],
  ['203.0.113.7:50001', '203.0.113.7'],
  ['::ffff:203.0.113.7', '::ffff:203.0.113.7'],
  ['[2001:db8::1]:50001', '2001:db8:0:0000::'],
  ['10.0.0.1,2001:db8:0:ab05:a:b:c:d', '2001:db8:0:ab00::'],
  ['2001:db8::5:a:b:c:d', '2001:db8:0:0000::'],
  ['2001:db8::1', '2001:db8:0:0000::'],
])('counts %s as %s', (forwarded, counted) => expect(addressOf(forwarded)).toBe(counted));
