import { stamp } from '#testing/records';
import { expect, it } from 'vitest';
import { type StoredTime, toDate } from './stamp';

const moment = new Date('2026-05-01T02:03:04.567Z');

it.each<[string, StoredTime]>([
  ['a time stamp', stamp(moment)],
  ['its JSON copy', JSON.parse(JSON.stringify(stamp(moment)))],
  ["a server's JSON copy", { _seconds: Math.floor(moment.getTime() / 1000), _nanoseconds: 567e6 }],
  ['a date', moment],
  ['milliseconds', moment.getTime()],
  ['a text', moment.toISOString()],
])('reads a time from %s', (_, time) => expect(toDate(time)).toEqual(moment));

it.each([null, undefined, '', 'soon', {}, { toDate: 1 }, { seconds: { toString: 1 } }, { _seconds: 1, _nanoseconds: { toString: 1 } }])(
  'reads no time from %j',
  time => expect(toDate(time as StoredTime)).toBeUndefined(),
);
