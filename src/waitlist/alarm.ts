import { inject, Injectable, NgZone } from '@angular/core';
import type { Release } from '#platform';
import { Ticker } from '#ui/clock';

/** Goes by the clock, not by a timer: one that was set for hours would be late by all the time that the device has slept. */
@Injectable({ providedIn: 'root' })
export class WaitlistAlarm {
  private readonly ticker = inject(Ticker);
  private readonly zone = inject(NgZone);

  at(moment: Date, action: () => void): Release {
    const release = this.ticker.onTick(now => {
      if (now < moment) return;
      release();
      this.zone.run(action);
    });
    return release;
  }
}
