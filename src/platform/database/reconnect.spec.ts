/*
 * Runs `Reconnect` on fake timers against a stubbed `fetch`, once with a server that answers and
 * once with one that is away at first.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { Reconnect } from './reconnect';

it.each([
  { why: 'leaves the connection alone when the server is there', failedLooks: 0, reconnects: 0 },
  { why: 'reconnects once when the server is back, however many watches missed it', failedLooks: 3, reconnects: 1 },
])('$why', async ({ failedLooks, reconnects }) => {
  let looks = 0;
  vi.useFakeTimers();
  // With `failedLooks` at 3, looks 0, 1 and 2 are refused and the fourth succeeds.
  vi.stubGlobal('fetch', () => (looks++ < failedLooks ? Promise.reject(new Error('refused')) : Promise.resolve()));
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals());
  const reconnected = vi.fn(async () => {});
  const reconnect = new Reconnect('http://localhost', reconnected);

  // The first call sets `looking` before it waits for anything, so the second returns at once and
  // starts no loop of its own.
  void reconnect.suspect();
  void reconnect.suspect();
  await vi.advanceTimersByTimeAsync(0);
  expect(reconnect.serverAway).toBe(failedLooks > 0);
  await vi.runAllTimersAsync();
  expect(reconnect.serverAway).toBe(false);
  expect(reconnected).toHaveBeenCalledTimes(reconnects);
});
