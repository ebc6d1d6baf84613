import type { Release } from '#platform';

/** How far a resting finger may wander, in px. */
const SLACK = 10;

/**
 * Tells `held` when a finger has rested on the element for `delay()` milliseconds.
 * Lifting, moving away or scrolling ends a hold, and the release of a long one is no tap.
 */
export function watchLongPress(element: EventTarget, delay: () => number, held: (start: PointerEvent) => void): Release {
  const watching = new AbortController();
  let start: PointerEvent | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasLong = false;

  const on = (type: string, listener: (event: PointerEvent) => void) =>
    element.addEventListener(type, listener as EventListener, { capture: true, signal: watching.signal });
  const end = () => {
    clearTimeout(timer);
    start = undefined;
  };

  on('pointerdown', event => {
    end();
    wasLong = false;
    if (event.button) return;
    start = event;
    timer = setTimeout(() => {
      wasLong = true;
      held(event);
    }, delay());
  });
  on('pointermove', ({ clientX, clientY }) => {
    if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > SLACK) end();
  });
  for (const type of ['pointerup', 'pointercancel']) on(type, end);
  on('pointerleave', event => event.target === element && end());
  on('keydown', () => (wasLong = false));
  // A phone would answer the same hold with its own menu.
  on('contextmenu', event => start && event.preventDefault());
  on('click', event => {
    if (!wasLong) return;
    wasLong = false;
    event.preventDefault();
    event.stopImmediatePropagation();
  });

  return () => {
    end();
    watching.abort();
  };
}
