import { afterEach, expect, it, vi } from 'vitest';
import type { CloudFunctions } from '#platform';
import { ServerTimeService } from './server-time.service';

const answering = (answer: unknown) => new ServerTimeService({ call: async () => answer } as unknown as CloudFunctions);

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each([
  ['Australia/Adelaide', 'Sun Dec 27 2026 00:30:05 GMT+1030'],
  ['America/New_York', 'Sat Dec 26 2026 09:00:05 GMT-0500'],
  ['UTC', 'Sat Dec 26 2026 14:00:05 GMT+0000'],
])('tells the time in %s', (zone, text) => {
  vi.useFakeTimers({ now: Date.UTC(2026, 11, 26, 14, 0, 5), toFake: ['Date'] });
  expect(answering(null).getTime(zone).toString()).toBe(text);
});

it('names the zone of the device, if it has one', () => {
  expect(answering(null).getUserTimezone()).toBe('Australia/Brisbane');
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue({} as Intl.ResolvedDateTimeFormatOptions);
  expect(answering(null).getUserTimezone()).toBe('unkown');
});

it('makes no date of an answer without a time', async () => {
  expect(await answering({ serverTime: 5000 }).getServerTime()).toEqual(new Date(5000));
  await expect(answering({}).getServerTime()).rejects.toThrow('Failed to get server time');
});
