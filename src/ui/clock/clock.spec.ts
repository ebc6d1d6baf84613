/*
 * Checks the live texts, classes and cook times against a faked clock that stands still until a
 * test advances it. Most tests build a fresh ticker in a small injector, create directives or
 * values in its context and then let seconds pass. No template is rendered, so inputs are set and
 * change detection is called by hand.
 */
import {
  createEnvironmentInjector,
  ElementRef,
  type EnvironmentInjector,
  Injector,
  NgZone,
  runInInjectionContext,
  signal,
} from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { order, stamp } from '#testing/records';
import { cookTimeText } from './cook-time';
import { LiveClassDirective, LiveTextDirective } from './live.directives';
import { Ticker, ticking } from './ticker';

const START = Date.parse('2026-03-04T12:00:00.400Z');
const ago = (seconds: number) => stamp(START - seconds * 1000);
/**
 * Rounded, so that a tick up to nearly half a second off still counts as its second: 600 ms after
 * START gives 1.
 */
const secondsOn = (now: Date) => Math.round((now.getTime() - START) / 1000);

beforeEach(() => void vi.useFakeTimers({ now: START }));
afterEach(() => void vi.useRealTimers());

function screenWith(nativeElement: object = {}) {
  const ticker = new Ticker({ runOutsideAngular: work => work() } as NgZone);
  const providers = [
    { provide: Ticker, useValue: ticker },
    { provide: ElementRef, useValue: { nativeElement } },
  ];
  // Without a parent, whatever is made here can inject just what stands above, besides what the
  // injector itself offers.
  const injector = createEnvironmentInjector(providers, Injector.NULL as EnvironmentInjector);
  return { ticker, make: <T>(create: () => T) => runInInjectionContext(injector, create), leave: () => injector.destroy() };
}

it('runs one timer for all texts, writes a text only when it changes, and stops with the last', () => {
  const write = vi.fn();
  const { make, leave } = screenWith(Object.defineProperty({}, 'textContent', { set: write }));
  for (const name of ['a', 'b']) {
    const text = make(() => new LiveTextDirective());
    text.appLiveText = now => `${name} ${Math.floor(secondsOn(now) / 60)}m`;
    // Writes the first text at once, at 0 seconds, without waiting for a tick.
    text.ngDoCheck();
  }
  vi.advanceTimersByTime(90_000);
  expect([write.mock.calls.flat(), vi.getTimerCount()]).toEqual([['a 0m', 'b 0m', 'a 1m', 'b 1m'], 1]);
  leave();
  expect(vi.getTimerCount()).toBe(0);
});

it('changes its own classes and leaves the others', () => {
  const classes = new Set(['docket']);
  const classList = {
    add: (...names: string[]) => names.forEach(name => classes.add(name)),
    remove: (...names: string[]) => names.forEach(name => classes.delete(name)),
  };
  const colour = screenWith({ classList }).make(() => new LiveClassDirective());
  // From "fresh" to "late blinking", two names replace one, while "docket" was never the
  // directive's to remove.
  colour.appLiveClass = now => (secondsOn(now) < 5 ? 'fresh' : 'late blinking');
  vi.advanceTimersByTime(6000);
  expect([...classes]).toEqual(['docket', 'late', 'blinking']);
});

it('goes on for the others when one listener fails', () => {
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
  const { ticker } = screenWith();
  const heard = vi.fn();
  // Throws at each tick, and is registered first, so that an error which ended the round would
  // keep the second listener from being called.
  ticker.onTick(() => JSON.parse('{'));
  ticker.onTick(heard);
  vi.advanceTimersByTime(1000);
  expect(heard).toHaveBeenCalledOnce();
});

it('keeps a ticking value until the time or a signal changes it', () => {
  const limit = signal(10);
  const state = screenWith().make(() => ticking(now => ({ late: secondsOn(now) >= limit() })));
  const first = state();
  vi.advanceTimersByTime(5000);
  // Compared by identity: an equal but new object would fail here.
  expect(state()).toBe(first);
  vi.advanceTimersByTime(6000);
  expect(state()).toEqual({ late: true });
  // No time passes after this, so the signal alone must bring the new value: 11 seconds are below
  // 20.
  limit.set(20);
  expect(state()).toEqual({ late: false });
});

// With 15 minutes promised, 900 - 870.5 leaves 29.5 seconds, cut to 0:29. In the third, 5400 -
// 1675 = 3725 seconds. The last has no promised time and counts from its placing, 3 seconds ago,
// not from its taking.
it.each([
  { detail: { cooktime: 15, takeorderdate: ago(870.5) }, text: '0:29' },
  { detail: { cooktime: 15, takeorderdate: ago(901) }, text: 'done' },
  { detail: { cooktime: 90, takeorderdate: ago(1675) }, text: '1h 02:05' },
  { detail: { cooktime: 15 }, orderdate: ago(754.3), text: '12:34' },
  { detail: { cooktime: 'asrequest' as const, takeorderdate: ago(1) }, orderdate: ago(3), text: '0:03' },
])('the cook time reads $text', ({ text, ...fields }) => expect(cookTimeText(order(fields), new Date())).toBe(text));
