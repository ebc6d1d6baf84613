import { Injectable } from '@angular/core';
import { CloudFunctions } from '#platform';

const HOUR = 3_600_000;

/** Times that the device's own clock and zone do not give. */
@Injectable({ providedIn: 'root' })
export class ServerTimeService {
  constructor(private readonly functions: CloudFunctions) {}

  getUserTimezone(): string {
    const zone = (options?: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(undefined, options).resolvedOptions().timeZone;
    return zone() || zone({ timeZoneName: 'short' }) || 'unkown';
  }

  /** For showing only: a date that reads on this device as the clocks of `timeZone` read now. An unknown zone gives the device's time. */
  getTime(timeZone: string | null | undefined): Date {
    const now = new Date();
    try {
      return new Date(now.toLocaleString('en-US', { timeZone: timeZone ?? undefined }).replace(/\s/g, ' '));
    } catch {
      return now;
    }
  }

  /** `offset` is in hours ahead of UTC. */
  calcTime(place: string, offset: number) {
    return `The time of ${place}: ${new Date(Date.now() + offset * HOUR).toLocaleString(undefined, { timeZone: 'UTC' })}`;
  }

  async getServerTime(): Promise<Date> {
    const answer = await this.functions.call<{ serverTime?: string | number } | null>('getServerTime');
    if (!answer?.serverTime) throw new Error('Failed to get server time');
    return new Date(answer.serverTime);
  }

  getServerTimeFetch() {
    return this.functions.get<unknown>('/getServerTime');
  }
}
