import { execFileSync } from 'node:child_process';
import { expect, it } from 'vitest';
import { businessDay } from './business-day';

it.each([
  ['2026-05-01T00:00', undefined, '2026-05-01T00:00', '2026-05-02T00:00'],
  ['2026-05-01T03:59:59.999', 4, '2026-04-30T04:00', '2026-05-01T04:00'],
  ['2026-05-01T04:00', 4, '2026-05-01T04:00', '2026-05-02T04:00'],
  ['2026-12-31T23:30', 23, '2026-12-31T23:00', '2027-01-01T23:00'],
])('at %s with the reset hour %s the day runs from %s to %s', (now, resettime, start, end) =>
  expect(businessDay(new Date(now), resettime)).toEqual({ start: new Date(start), end: new Date(end) }),
);

// A test's thread cannot change its time zone, so this one asks another process.
it('has 25 and 23 hours when the clocks change', () => {
  const script = `
    const { businessDay } = require('./src/records/business-day.ts');
    const days = ['2026-04-05T03:30', '2026-10-04T03:30'].map(now => businessDay(new Date(now), 4));
    console.log(days.map(({ start, end }) => (end - start) / 3600000).join());`;
  const env = { ...process.env, TZ: 'Australia/Sydney' };
  expect(execFileSync(process.execPath, ['--import', 'tsx', '-e', script], { env, encoding: 'utf8' }).trim()).toBe('25,23');
});
