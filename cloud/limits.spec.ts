import { expect, it } from 'vitest';
import { Limits } from './limits';

const twiceAMinute = { times: 2, minutes: 1 };

it('allows one more use whenever an earlier one has aged out', () => {
  const limits = new Limits();
  const at = (seconds: number) => () => limits.spend('code', twiceAMinute, seconds * 1000);
  at(0)();
  at(30)();
  expect(at(59)).toThrow('Try again in 1 seconds');
  at(60)();
  expect(at(61)).toThrow('Try again in 29 seconds');
});

it('keeps a block through a flood of other keys', () => {
  const limits = new Limits();
  for (const key of ['code', 'code', ...Array(25_000).keys()]) limits.spend(String(key), twiceAMinute, 0);
  expect(() => limits.spend('code', twiceAMinute, 0)).toThrow('Too many attempts');
});
