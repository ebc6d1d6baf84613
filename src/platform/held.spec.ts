/*
 * Runs named timers and promises on a fake clock, to show that a name taken again or released
 * silences what it held.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Held, pause } from './held';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('never runs two things under one name', () => {
  const held = new Held();
  const ticks: string[] = [];
  held.every('feed', 10, () => ticks.push('old'));
  held.every('feed', 10, () => ticks.push('new'));
  vi.advanceTimersByTime(20);
  expect(ticks).toEqual(['new', 'new']);
});

it('lets nothing happen on a screen that was left', async () => {
  const held = new Held();
  const happened = vi.fn();
  held.after('toast', 10, happened);
  void held.wait('notice', 10).then(happened);
  void held.latest('menu', pause(10)).then(happened);
  held.releaseAll();
  // The asynchronous advance also runs promise callbacks, so a `wait` or `latest` that still
  // settled would be caught.
  await vi.advanceTimersByTimeAsync(50);
  expect(happened).not.toHaveBeenCalled();
});

it('drops the answer of an older load that comes last', async () => {
  const held = new Held();
  const shown: string[] = [];
  const load = (menu: string, ms: number) => held.latest('menu', pause(ms)).then(() => shown.push(menu));
  // Without the second call this would settle at 30 ms, after the newer load at 10, and be shown
  // last.
  void load('old', 30);
  void load('new', 10);
  await vi.advanceTimersByTimeAsync(50);
  expect(shown).toEqual(['new']);
});
