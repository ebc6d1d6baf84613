import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type StoredTime, toDate, twoDigits } from '#records';

type Elapsed = number | StoredTime | null | undefined;

function millisecondsOf(elapsed: Elapsed): number {
  return typeof elapsed === 'number' ? elapsed : Date.now() - (toDate(elapsed)?.getTime() ?? NaN);
}

/** Elapsed milliseconds, or the time since a moment, as "8m", "1h 05m" or "3d 4h". The short form keeps the first unit. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'dateAgo' })
export class DateAgoPipe implements PipeTransform {
  transform(elapsed: Elapsed, _unused?: unknown, short = false): string {
    // Another device's clock may be a little ahead.
    const minutes = Math.max(0, Math.floor(millisecondsOf(elapsed) / 60_000));
    if (Number.isNaN(minutes)) return '';
    const hours = Math.floor(minutes / 60);
    const days = Math.floor(hours / 24);
    if (days) return short ? `${days}d` : `${days}d ${hours % 24}h`;
    if (hours) return short ? `${hours}h` : `${hours}h ${twoDigits(minutes % 60)}m`;
    return `${minutes}m`;
  }
}
