/*
 * Plays rows of pointer events and waits to `watchLongPress` on a bare event target with fake
 * timers, and compares the presses and taps heard, in order.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { watchLongPress } from './long-press';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A step is an event, a wait in milliseconds, or a move to the given px. */
it.each([
  { why: 'a tap stays a tap', steps: ['pointerdown', 400, 'pointerup', 'click', 600], heard: ['tap'] },
  { why: 'a hold presses once and is no tap', steps: ['pointerdown', { x: 4 }, 1200, 'pointerup', 'click'], heard: ['press'] },
  { why: 'a second touch starts the time again', steps: ['pointerdown', 400, 'pointerdown', 400], heard: [] },
  { why: 'moving away ends a hold', steps: ['pointerdown', { x: 30 }, 600], heard: [] },
  { why: 'scrolling ends a hold', steps: ['pointerdown', 'pointercancel', 600], heard: [] },
  {
    why: 'a hold that ends in no click costs no later tap',
    steps: ['pointerdown', 600, 'pointerup', 'pointerdown', 'pointerup', 'click'],
    heard: ['press', 'tap'],
  },
])('$why', ({ steps, heard }) => {
  const element = new EventTarget();
  const events: string[] = [];
  watchLongPress(
    element,
    () => 500,
    () => events.push('press'),
  );
  // Added after the watcher, whose own click listener then runs first and can keep the click that
  // ends a long hold from getting here.
  element.addEventListener('click', () => events.push('tap'));
  // A plain Event has no coordinates, so they are put on by hand. A move to 4 stays within the
  // slack of 10 px; one to 30 ends the hold.
  const send = (type: string, clientX = 0) => element.dispatchEvent(Object.assign(new Event(type), { clientX, clientY: 0 }));

  for (const step of steps) {
    if (typeof step === 'number') vi.advanceTimersByTime(step);
    else if (typeof step === 'string') send(step);
    else send('pointermove', step.x);
  }
  expect(events).toEqual(heard);
});
