/*
 * Checks how the waitlist reckons with time, for a shop in Sydney: which day is running, which
 * opening hours hold at a moment, and how long a guest is told to wait. Times are written as
 * Sydney's clock shows them, and `sydney` turns them into moments.
 */
import { describe, expect, it } from 'vitest';
import { dayNames, momentOf, type PlaceInLine, type WaitingStatus, type WaitMode } from '..';
import { currentHours, dayWindow, estimateText, kioskEstimate, phoneEstimate, runningDate } from '.';

const timeZoneId = 'Australia/Sydney';
const sydney = (text: string) => momentOf({ timeZoneId }, text);

// Sydney is 11 hours ahead of UTC in January and 10 in July. On 4 October 2026 its clocks skip
// from 2:00 to 3:00, so 2:30 is read with the offset from before the change, as 16:30 UTC.
it.each([
  ['2026-01-15T12:00', '2026-01-15T01:00'],
  ['2026-07-01T00:00', '2026-06-30T14:00'],
  ['2026-10-04T02:30', '2026-10-03T16:30'],
  ['2026-10-04T04:00', '2026-10-03T17:00'],
])("Sydney's clock shows %s at %s UTC", (text, utc) => expect(sydney(text)).toEqual(new Date(`${utc}Z`)));

describe("the waitlist's day", () => {
  // The reset hour itself belongs to the new day, and without one the day turns at midnight.
  it.each([
    [4, '2026-03-04T03:59', '2026-03-03'],
    [4, '2026-03-04T04:00', '2026-03-04'],
    [undefined, '2026-03-04T00:00', '2026-03-04'],
  ])('with the reset hour %s, at %s, is %s', (resettime, now, date) =>
    expect(runningDate({ timeZoneId, resettime }, sydney(now))).toBe(date),
  );

  it('ends when the next begins, also when the clocks change', () => {
    // From 4:00 on the 3rd to 4:00 on the 4th the clock skips an hour, which leaves 23.
    const { start, end } = dayWindow({ timeZoneId, resettime: 4 }, '2026-10-03');
    expect((end.getTime() - start.getTime()) / 3_600_000).toBe(23);
  });

  // The 4th is a Wednesday, the only day with hours.
  it.each([
    ['AM 11:00~PM 2:30, PM 5:00~PM 9:00', '04T15:00', ['04T11:00', '04T21:00']],
    ['AM 7:00~AM 11:30', '04T15:00', ['04T07:00', '04T11:30']],
    ['AM 0:00~AM 12:00', '04T15:00', ['04T00:00', '05T00:00']],
    ['PM 5:00~AM 2:00', '05T00:30', ['04T17:00', '05T02:00']],
    ['PM 5:00~AM 2:00', '05T02:30', undefined],
    ['', '04T15:00', undefined],
  ])('has the hours "%s" at %s', (hours, now, window) => {
    // With hours on Wednesday alone, a window that is found at 0:30 on the 5th must come from the
    // day before.
    const openhours = dayNames.map(day => ({ text: day === 'Wed' ? hours : 'Closed' }));
    const [start, end] = window?.map(time => sydney(`2026-03-${time}`)) ?? [];
    expect(currentHours({ timeZoneId, openhours }, sydney(`2026-03-${now}`))).toEqual(window && { start, end });
  });
});

describe('the estimate', () => {
  const now = new Date();
  const ago = (minutes: number) => new Date(now.getTime() - minutes * 60_000);
  // `since` is how many minutes ago the party was confirmed, and `waited` the minutes before that:
  // `party('confirm', 25, 61)` was created 86 minutes ago.
  const party = (status: WaitingStatus, waited = 0, since = 1) =>
    ({ number: 1, status, createdate: ago(since + waited), confirmdate: ago(since) }) as unknown as PlaceInLine;
  // Waiting and called parties are in line, the cancelled one is not. With the guest that makes
  // three, at 10 minutes each 30.
  const line = [party('wait'), party('call'), party('cancel')];
  // Too few for a mean, so those cases give 10. A fifth of 29 minutes makes 94 / 5 = 18.8, which
  // is expected as 18.
  const four = [12, 15, 18, 20].map(waited => party('confirm', waited));

  it.each<[string, WaitMode, PlaceInLine[], number | undefined]>([
    ['counts the parties in line and the guest', 'variable', line, 30],
    ['is fixed', 'fixed', line, 10],
    ['is off', 'off', line, undefined],
    ['is the mean of five seatings', 'auto', [...four, party('confirm', 29)], 18],
    ['forgets a seating after an hour', 'auto', [...four, party('confirm', 25, 61)], 10],
    ['leaves out a party that did not wait', 'auto', [...four, party('confirm', 0)], 10],
  ])('%s', (_why, waitIntervalWork, parties, minutes) =>
    expect(kioskEstimate({ waitIntervalWork, timeinterval: 10 }, parties, now)).toBe(minutes),
  );

  // The waiting party and the guest remain: 2 × 10 minutes.
  it("goes by the uncalled parties on a guest's phone, in every mode", () =>
    expect(phoneEstimate({ waitIntervalWork: 'off', timeinterval: 10 }, line)).toBe(20));

  it.each([
    [61, '1hr 1min '],
    [120, '2hrs '],
    [45, '45mins '],
    [0, ''],
    [-5, ''],
  ])('words %i minutes', (minutes, text) => expect(estimateText(minutes)).toBe(text));
});
