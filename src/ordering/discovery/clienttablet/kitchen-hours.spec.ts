/*
 * Checks `calcLastOpenHour` against wall clock times around the edges of the opening hours:
 * before, during and after the warning, between two ranges and past midnight. Each row runs twice,
 * with the last order switch on and then off.
 */
import { expect, it } from 'vitest';
import { wallClock } from '#records';
import { calcLastOpenHour } from './kitchen-hours';

/**
 * Has no countdown, so `toEqual` also fails if a warning appears too early: at 19:59 there are
 * still 31 minutes left.
 */
const open = { isShopOpened: true, isKitchenClosed: false };
const lastOrderPast = { isShopOpened: true, isKitchenClosed: true };

it.each([
  { text: 'AM 11:00~PM 9:00', at: '19:59', is: open },
  { text: 'AM 11:00~PM 9:00', at: '20:10', is: { ...open, lastorderCountDown: 20 } },
  { text: 'AM 11:00~PM 9:00', at: '20:29:30', is: { ...open, lastorderCountDown: 0 } },
  { text: 'AM 11:00~PM 9:00', at: '20:31', is: lastOrderPast },
  { text: 'AM 11:00~PM 9:00', at: '21:01', is: { isShopOpened: false, isKitchenClosed: true } },
  { text: 'AM 11:00~PM 2:00, PM 5:00~PM 9:00', at: '12:00', is: open },
  { text: 'AM 11:00~PM 2:00, PM 5:00~PM 9:00', at: '13:45', is: lastOrderPast },
  { text: 'PM 6:00~AM 12:15', at: '23:40', is: { ...open, lastorderCountDown: 5 } },
  { text: 'AM 11:00~PM 2:00, PM 6:00~AM 1:00', at: '00:20', is: { ...open, lastorderCountDown: 10 } },
  { text: 'Closed', at: '12:00', is: { isShopOpened: false, isKitchenClosed: false } },
])('with the hours $text and half an hour for the last order, at $at', ({ text, at, is }) => {
  // Every weekday gets the same text, so at 00:20 yesterday's range still runs, up to minute 60:
  // 60 - 30 - 20 leaves 10.
  const shop = { openhours: Array(7).fill({ text }), lastorderTime: 0.5, testfeature: { lastOrderClientTablet: true } };
  expect(calcLastOpenHour(shop, wallClock(`2026-03-04T${at}`))).toEqual(is);
  // Without the switch, the kitchen never counts as closed, whatever the time.
  expect(calcLastOpenHour({ ...shop, testfeature: {} }, wallClock(`2026-03-04T${at}`)).isKitchenClosed).toBe(false);
});
