/*
 * Tests how uses are counted and refused, with a clock that stands still until `at` moves it to a
 * given minute. `limits` keeps its counts on a disk and `limitsInDocuments` in a project's
 * documents; both return the same pair, so one test of guesses runs on either. The last test
 * checks that a flood of keys does not push out a count that is already there.
 */
import { randomUUID } from 'node:crypto';
import { expect, it, vi } from 'vitest';
import { openDisk } from './disk';
import { storedLimits } from './hosted/limits';
import { Limits, Uses } from './limits';
import { testCloud } from './testing';

function limits() {
  let now = 0;
  const uses = new Uses(openDisk(undefined, 'limits'));
  return { limits: new Limits(uses.change, () => now), at: (minutes: number) => void (now = minutes * 60_000) };
}

it('allows one more use whenever an earlier one has aged out, and logs the first refusal in an hour with kind, shop and address', () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const { limits: counted, at } = limits();
  const call = (shop = 'cafe') => counted.spend('table calls', shop, '203.0.113.9');
  for (let count = 0; count < 99; count++) call();
  // The 99 uses of minute 0 and this one fill the allowance. The 99 age out at minute 10, hence
  // "again in 5 minutes" at minute 5.
  at(5);
  call();
  expect(call).toThrow('again in 5 minutes');
  // Another shop has a count of its own, so this goes through while the café's is used up.
  call('bar');
  at(10);
  // The use of minute 5 still counts, so 99 more fill the allowance again, until that one ages out
  // at minute 15. This second refusal adds no line to the log.
  for (let count = 0; count < 99; count++) call();
  expect(call).toThrow('again in 5 minutes');
  expect(log.mock.calls).toEqual([['Refused as too many: table calls at cafe, by 203.0.113.9.']]);
  at(60);
  // Spends a hundred uses in one go, so the next single call is refused and, by now, logged again.
  counted.spend('table calls', 'cafe', '203.0.113.9', 100);
  expect(call).toThrow();
  expect(log).toHaveBeenCalledTimes(2);
});

/** As in a hosted project. */
async function limitsInDocuments() {
  // Each run takes a project of a random name, so it begins without counts.
  const { runner } = await testCloud();
  let now = 0;
  return {
    limits: storedLimits(runner.resources(`test-${randomUUID()}`).documents, () => now),
    at: (minutes: number) => void (now = minutes * 60_000),
  };
}

it.each([
  ['on the disk', limits],
  ['in documents', limitsInDocuments],
])('judges sixty wrong guesses of a thousand that come at once, and any number of right ones before, with counts %s', async (_, make) => {
  // `limits` returns its pair directly and `limitsInDocuments` a promise of one; `await` takes
  // both.
  const { limits: counted, at } = await make();
  const judged = vi.fn(async (code: string) => code === '4711');
  const guess = (code: string) => counted.guess('wrong table codes', 'cafe', 'wedding', () => judged(code));
  const right = await Promise.all(Array.from({ length: 200 }, () => guess('4711')));
  expect(new Set(right)).toEqual(new Set([true]));
  const outcomes = await Promise.allSettled(Array.from({ length: 1000 }, (_, code) => guess(String(code))));
  // The 200 right guesses were each judged and used up nothing. Of the thousand wrong ones, 0 to
  // 999, sixty are judged and answered with false, which makes 260; the others are rejected
  // without a look at their code.
  expect([outcomes.filter(({ status }) => status === 'fulfilled').length, judged.mock.calls.length]).toEqual([60, 260]);
  // Once the wrong guesses are used up, even the right code is turned away, or an answer would
  // still tell which code is right.
  await expect(guess('4711')).rejects.toThrow('Too many');
  at(60);
  expect(await guess('4711')).toBe(true);
});

it('keeps every count through a flood of other keys, and lets new ones in', () => {
  const counted = new Limits(new Uses(openDisk(undefined, 'limits')).change);
  const spend = (key: unknown) => () => counted.spend('notices to staff', 'cafe', String(key));
  // "spent" comes first, so its count is the oldest when 150,000 other keys follow. Its second use
  // must still be refused.
  for (const key of ['spent', ...Array(150_000).keys()]) spend(key)();
  expect(spend('spent')).toThrow('Too many attempts');
  expect(spend('new')).not.toThrow();
});
