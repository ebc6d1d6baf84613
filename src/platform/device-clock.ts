import { inject, Injectable, NgZone } from '@angular/core';
import { onIdTokenChanged } from 'firebase/auth';
import { MINUTE_MS } from '#records';
import { Cloud } from './cloud';
import type { Release } from './held';

const WRONG_FROM_MS = 10 * MINUTE_MS;

/**
 * The device's time, but none before the server's last word to it, which its sign-in bears. With a clock that was set back, today's cash would
 * stand in the report of a day that is over.
 */
@Injectable({ providedIn: 'root' })
export class DeviceClock {
  private readonly cloud = inject(Cloud);
  private readonly zone = inject(NgZone);
  /** The server is being asked for the time. */
  private asking?: Promise<boolean | undefined>;

  now(): Date {
    return new Date(Math.max(Date.now(), this.lastHeard()));
  }

  /** In milliseconds; 0 before the sign-in is known. */
  lastHeard(): number {
    const { stsTokenManager } = (this.cloud.auth.currentUser?.toJSON() ?? {}) as { stsTokenManager?: { accessToken?: string } };
    const claims = stsTokenManager?.accessToken?.split('.')[1];
    return claims ? JSON.parse(atob(claims.replaceAll('-', '+').replaceAll('_', '/'))).iat * 1000 : 0;
  }

  /** Tells once of a clock that is wrong now, or goes wrong later: the sign-in hears the time anew each hour. */
  whenWrong(tell: () => void): Release {
    let isKnown = false;
    const look = async () => {
      const isWrong = await this.isWrong();
      if (isWrong === undefined) return;
      if (isWrong && !isKnown) this.zone.run(tell);
      isKnown = isWrong;
    };
    return onIdTokenChanged(this.cloud.auth, () => void look());
  }

  /** Whether the device shows another time than the server; undefined without a connection, as nobody can tell then. */
  isWrong(): Promise<boolean | undefined> {
    return (this.asking ??= this.compare().finally(() => (this.asking = undefined)));
  }

  private async compare() {
    const looksWrong = () => Math.abs(Date.now() - this.lastHeard()) > WRONG_FROM_MS;
    if (!looksWrong()) return false;
    // The last word may just be old.
    const heardAnew = await this.cloud.auth.currentUser?.getIdToken(true).catch(() => undefined);
    return heardAnew ? looksWrong() : undefined;
  }
}
