import { computed, DestroyRef, inject, Injectable, NgZone, type Signal, signal } from '@angular/core';
import type { Release } from '#platform';

const SECOND = 1000;

/** The app's one ticking clock. It ticks on the full second and outside Angular's zone, so a tick has nothing checked. */
@Injectable({ providedIn: 'root' })
export class Ticker {
  private readonly listeners = new Set<(now: Date) => void>();
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly zone: NgZone) {}

  /** A listener that changes what a template shows has to set a signal, or enter the zone. */
  onTick(listener: (now: Date) => void): Release {
    if (!this.listeners.size) this.zone.runOutsideAngular(() => this.awaitTick());
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
      if (!this.listeners.size) clearTimeout(this.timer);
    };
  }

  private awaitTick() {
    this.timer = setTimeout(() => this.tick(), SECOND - (Date.now() % SECOND));
  }

  private tick() {
    this.awaitTick();
    const now = new Date();
    for (const listener of this.listeners) {
      try {
        listener(now);
      } catch (error) {
        console.error('A timer could not be shown; the others go on.', error);
      }
    }
  }
}

/** Calls `listener` at every tick for as long as the component or directive that is being made lives. */
export function onEveryTick(listener: (now: Date) => void) {
  inject(DestroyRef).onDestroy(inject(Ticker).onTick(listener));
}

/**
 * Like `computed`, for plain data that also depend on the time and seldom change with it: open or closed, on time or late.
 * Each change has the app checked once, so what changes every second belongs into `appLiveText`.
 */
export function ticking<T>(valueAt: (now: Date) => T): Signal<T> {
  const changes = signal(0);
  let shown: string | undefined;
  const contentOf = (value: T) => JSON.stringify([value]);
  onEveryTick(now => {
    if (shown === undefined || shown === contentOf(valueAt(now))) return;
    shown = undefined;
    changes.update(count => count + 1);
  });
  return computed(() => {
    changes();
    const value = valueAt(new Date());
    shown = contentOf(value);
    return value;
  });
}
