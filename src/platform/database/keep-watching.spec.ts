/*
 * Takes `keepWatching` through a refusal, a retry and a lost connection, and records what its
 * follower is told.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { ordersPath } from '#records';
import { projectWith } from '#testing';
import { keepWatching } from './keep-watching';

it('opens a refused query again, and tells whether it is live', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  const project = await projectWith({ 'order/a': {} });
  const allow = project.refuse('read', 'order');
  const seen = { live: [] as boolean[], ids: [] as string[] };
  // `allow` is passed as `failed`, which is called once the retry is scheduled, so the second
  // attempt is let through.
  onTestFinished(
    keepWatching(
      project.db,
      { collection: ordersPath },
      { next: ({ docs }) => (seen.ids = docs.map(({ id }) => id)), live: live => seen.live.push(live), failed: allow },
    ),
  );
  // The retry waits 1000 ms, too long for the default timeout of `poll`.
  await expect.poll(() => seen, { timeout: 20_000 }).toEqual({ live: [false, true], ids: ['a'] });

  await project.db.setConnected(false);
  await expect.poll(() => seen.live).toEqual([false, true, false]);
});
