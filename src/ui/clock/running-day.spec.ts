/*
 * Drives RunningDay on a fake clock past a reset at 5 and through a sleep, noting the date on
 * which each reported day starts.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { deviceOn, projectWith } from '#testing';
import { RunningDay } from '.';

it('moves on at the reset hour, and when the device wakes after it', async () => {
  const device = await deviceOn(await projectWith({}));
  vi.useFakeTimers({ now: new Date('2026-03-04T04:57:30') });
  onTestFinished(() => void vi.useRealTimers());
  const dates: number[] = [];
  onTestFinished(device.get(RunningDay).follow(5, day => dates.push(day.start.getDate())));

  // From 04:57:30 to 05:00 is 150,000 ms, so one millisecond earlier day 3 still runs.
  vi.advanceTimersByTime(149_999);
  expect(dates).toEqual([3]);
  vi.advanceTimersByTime(1);
  expect(dates).toEqual([3, 4]);

  device.shell.pause();
  vi.setSystemTime(new Date('2026-03-06T09:00'));
  device.shell.resume();
  expect(dates).toEqual([3, 4, 6]);
});
