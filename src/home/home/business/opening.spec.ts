/*
 * Checks the wording and style of a shop's opening state at fixed times, one table row per case.
 * Each row's clock time falls on the same Sunday, which makes Saturday's late hours matter.
 */
import { expect, it } from 'vitest';
import { type Shop, wallClock } from '#records';
import { openingOf } from './opening';

/**
 * Index 0 is Sunday; `with` copies the week, leaving the other six days as they were.
 */
const daily = (text: string) => Array.from({ length: 7 }, () => ({ text }));
/** Saturday night runs into a Sunday with other hours. */
const lateSaturday = daily('PM 5:00~AM 2:00').with(0, { text: 'PM 6:00~PM 11:00' });

// At 01:00 Saturday's hours still run until 2:00, so its line is expected; by 03:00 they have
// ended and Sunday's PM 6:00 counts.
it.each<[why: string, shop: Shop, time: string, line: string, look: string | undefined]>([
  ['past midnight', { status: 6, openhours: lateSaturday }, '01:00', 'Open PM 5:00~AM 2:00', 'nowopen'],
  ['after the night', { status: 6, openhours: lateSaturday }, '03:00', 'Open later PM 6:00~PM 11:00', 'openlater'],
  ['round the clock', { status: 6, openhours: daily('AM 0:00~AM 12:00') }, '03:00', 'Open 24 Hours', 'nowopen'],
  ['on a day off', { status: 6, openhours: daily('Closed') }, '12:00', 'Today Closed', 'openlater'],
  ['without hours', { status: 6 }, '12:00', '', 'openlater'],
  ['that takes no orders', { status: 5, openhours: lateSaturday }, '19:00', 'Open later PM 6:00~PM 11:00', undefined],
  ['that is pending', { status: 0, openhours: lateSaturday }, '19:00', 'Pending', undefined],
  ['that collects votes', { status: 0, orderVote: true, openhours: lateSaturday }, '19:00', 'PM 6:00~PM 11:00', undefined],
  ['closed for a while', { status: 1, openhours: lateSaturday }, '19:00', 'Temporary Closed', undefined],
])('tells of a shop %s', (_why, shop, time, line, look) => {
  const opening = openingOf(shop, wallClock(`2026-05-03T${time}`));
  // Trimming drops the leading space that a missing tag leaves.
  expect([`${opening.tag ?? ''} ${opening.text}`.replaceAll('\u00a0', ' ').trim(), opening.look]).toEqual([line, look]);
});
