/*
 * Pins the wording of elapsed and remaining time at the points where a unit changes, with numbers
 * in place of real clocks.
 */
import { expect, it } from 'vitest';
import { timeAgo, timeLeftText } from './time-words';

const day = 1440;

// Years have 365 days but months 30, so 364 days make 12 months and no year, and 720 days make 24
// months, of which one year takes 12.
it.each([
  [-5, 'Just now', 'Just now', 'Just now'],
  [0.99, 'Just now', 'Just now', 'Just now'],
  [1, '1 minute ago', '1m ago', '1 minute ago'],
  [90, '1 hour ago', '1h ago', '1 hour ago'],
  [29 * day, '29 days ago', '29d ago', '29 days ago'],
  [30 * day, '1 month ago', '30d ago', '1 month ago'],
  [364 * day, '12 months ago', '364d ago', '12 months ago'],
  [400 * day, '1 year ago', '1y ago', '1 year 1 month ago'],
  [720 * day, '1 year ago', '1y ago', '1 year 12 months ago'],
  [730 * day, '2 years ago', '2y ago', '2 years ago'],
])('%d minutes are "%s"', (minutes, ...texts) => {
  // The order must match the table's three text columns.
  const forms = ['long', 'short', 'exact'] as const;
  expect(forms.map(form => timeAgo(new Date(0), new Date(minutes * 60_000), form))).toEqual(texts);
});

it.each([
  [3907, '1h 05min 07sec'],
  [3600, '1h 00min 00sec'],
  [899.9, '14min 59sec'],
  [60, '1min 00sec'],
  [7, ' 7sec'],
  [0.9, 'Food Ready'],
  [-30, 'Food Ready'],
  [NaN, 'Food Ready'],
])('%d seconds left read "%s"', (seconds, text) => expect(timeLeftText(seconds, 'Food Ready')).toBe(text));
