import { DestroyRef, inject, Injectable } from '@angular/core';
import { Database, Held, keepWatchingDoc, type Release } from '#platform';
import { type DeviceRefresh, deviceRefreshPath } from '#records';

/** Raised and lowered back to back, a pulse could reach a device as no change at all. */
export const PULSE_MS = 3000;

/** The signal by which one device of a shop calls on all the others. */
@Injectable({ providedIn: 'root' })
export class Pulse {
  private readonly db = inject(Database);
  private readonly held = new Held(inject(DestroyRef));

  /** Fails without a connection: only the devices that are listening now can hear it. */
  async send(shopkey: string, change: Omit<DeviceRefresh, 'refresh'> = {}) {
    const path = deviceRefreshPath(shopkey);
    this.held.release(path);
    try {
      await this.db.transaction(async transaction => transaction.set(path, { refresh: true, ...change }));
    } finally {
      this.held.after(path, PULSE_MS, () => {
        this.db.set(path, { refresh: false }).catch(error => console.warn('The pulse stays up.', error));
      });
    }
  }

  /** A pulse that is already up at the start was left by a sender that was switched off, and may be days old. */
  follow(shopkey: string, heard: (pulse: DeviceRefresh) => void): Release {
    let started = false;
    return keepWatchingDoc(this.db, deviceRefreshPath(shopkey), {
      next: (pulse, { fromCache }) => {
        if (fromCache) return;
        if (started && pulse?.refresh === true) heard(pulse);
        started = true;
      },
    });
  }
}
