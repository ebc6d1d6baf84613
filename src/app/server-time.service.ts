import { Injectable } from '@angular/core';
import { CloudFunctions } from '#platform';
import { HOUR_MS } from '#records';

/** An instant as the clocks of one time zone show it. */
export class ZonedTime {
  private readonly format: Intl.DateTimeFormat;

  constructor(
    readonly instant: Date,
    readonly timeZone: string,
  ) {
    this.format = new Intl.DateTimeFormat('en-US', {
      timeZone,
      weekday: 'short',
      month: 'short',
      day: '2-digit',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
      hourCycle: 'h23',
      timeZoneName: 'longOffset',
    });
  }

  /** "Sat Dec 26 2026 20:53:00 GMT+1000" */
  toString() {
    const parts = Object.fromEntries(this.format.formatToParts(this.instant).map(({ type, value }) => [type, value]));
    const { weekday, month, day, year, hour, minute, second, timeZoneName } = parts;
    const offset = timeZoneName.replace(/GMT|:/g, '') || '+0000';
    return `${weekday} ${month} ${day} ${year} ${hour}:${minute}:${second} GMT${offset}`;
  }
}

/** Times that the device's own clock and zone do not give. */
@Injectable({ providedIn: 'root' })
export class ServerTimeService {
  constructor(private readonly functions: CloudFunctions) {}

  getUserTimezone(): string {
    const zone = (options?: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(undefined, options).resolvedOptions().timeZone;
    return zone() || zone({ timeZoneName: 'short' }) || 'unkown';
  }

  /** Fails for a name that is no time zone. */
  getTime(timeZone: string) {
    return new ZonedTime(new Date(), timeZone);
  }

  /** `offset` is in hours ahead of UTC. */
  calcTime(place: string, offset: number) {
    return `The time of ${place}: ${new Date(Date.now() + offset * HOUR_MS).toLocaleString(undefined, { timeZone: 'UTC' })}`;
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
