import { expect, it } from 'vitest';
import { openDisk } from './disk';
import { Limits } from './limits';

const twiceAMinute = { times: 2, minutes: 1 };

it('allows one more use whenever an earlier one has aged out', () => {
  const limits = new Limits(openDisk(undefined, 'limits'));
  const at = (seconds: number) => () => limits.spend('code', twiceAMinute, { now: seconds * 1000 });
  at(0)();
  at(30)();
  expect(at(59)).toThrow('Try again in 1 seconds');
  at(60)();
  expect(at(61)).toThrow('Try again in 29 seconds');
});

it('brings a little each hour once a day is used up', () => {
  const limits = new Limits(openDisk(undefined, 'limits'));
  const at = (minutes: number, uses = 1) =>
    limits.spend('call', { times: 5, minutes: 24 * 60, thenHourly: 2 }, { now: minutes * 60_000, uses });
  at(0, 5);
  for (const hour of [0, 1, 2]) {
    at(hour * 60 + 10, 2);
    expect(() => at(hour * 60 + 50)).toThrow('Try again in 1200 seconds');
  }
  at(24 * 60, 5);
});

it('keeps every count through a flood of other keys, and lets new ones in', () => {
  const limits = new Limits(openDisk(undefined, 'limits'));
  const spend = (key: unknown) => () => limits.spend(String(key), twiceAMinute);
  for (const key of ['spent', 'spent', 'used', 'returned', ...Array(150_000).keys()]) spend(key)();
  expect(spend('spent')).toThrow('Too many attempts');
  expect(spend('used')).not.toThrow();
  expect(spend('used')).toThrow('Too many attempts');
  limits.giveBack('returned');
  for (const times of [1, 2]) expect(spend('returned'), `time ${times}`).not.toThrow();
});
