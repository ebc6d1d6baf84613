import { inject, Injectable } from '@angular/core';
import { HOUR_MS } from '#records';
import { Cloud } from './cloud';

const HOURS_OFF_MS = 3 * HOUR_MS;

/**
 * The device's time, but none before the server's last word to it, which its sign-in bears. With a clock that was set back, today's cash would
 * stand in the report of a day that is over.
 */
@Injectable({ providedIn: 'root' })
export class DeviceClock {
  private readonly cloud = inject(Cloud);

  now(): Date {
    return new Date(Math.max(Date.now(), this.lastHeard()));
  }

  /** In milliseconds; 0 before the sign-in is known. */
  lastHeard(): number {
    const { stsTokenManager } = (this.cloud.auth.currentUser?.toJSON() ?? {}) as { stsTokenManager?: { accessToken?: string } };
    const claims = stsTokenManager?.accessToken?.split('.')[1];
    return claims ? JSON.parse(atob(claims.replaceAll('-', '+').replaceAll('_', '/'))).iat * 1000 : 0;
  }

  /** Whether the device shows another time than the server, by hours. Nobody can tell without a connection. */
  async isHoursOff(): Promise<boolean> {
    const looksOff = () => Math.abs(Date.now() - this.lastHeard()) > HOURS_OFF_MS;
    if (!looksOff()) return false;
    // The last word may just be old.
    const heardAnew = await this.cloud.auth.currentUser?.getIdToken(true).catch(() => undefined);
    return !!heardAnew && looksOff();
  }
}
