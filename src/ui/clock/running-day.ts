import { inject, Injectable, NgZone } from '@angular/core';
import { Held, type Release, Shell } from '#platform';
import { type BusinessDay, businessDay } from '#records';

/** Timers stand still while a device sleeps, and know nothing of a clock that is set, so the time is looked at again. */
const LOOK_AT_CLOCK_MS = 60_000;

/** The business day, for a screen that is never switched off. */
@Injectable({ providedIn: 'root' })
export class RunningDay {
  private readonly shell = inject(Shell);
  private readonly zone = inject(NgZone);

  /** Tells the running day at once, and the next one at each reset hour, or on waking after it. */
  follow(resettime: number | null | undefined, began: (day: BusinessDay) => void): Release {
    const held = new Held();
    let start: number | undefined;
    const lookAtClock = () => {
      const day = businessDay(new Date(), resettime);
      const pause = Math.min(day.end.getTime() - Date.now(), LOOK_AT_CLOCK_MS);
      this.zone.runOutsideAngular(() => held.after('clock', pause, lookAtClock));
      if (start === day.start.getTime()) return;
      start = day.start.getTime();
      this.zone.run(() => began(day));
    };
    lookAtClock();
    held.open('waking', () => this.shell.app.paused$.subscribe(paused => paused || lookAtClock()));
    return () => held.releaseAll();
  }
}
