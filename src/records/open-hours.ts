import { HOUR_MS } from './durations';
import type { WallClock } from './shop-clock';
import { type DayName, dayNames, isInRanges } from './time-text';
import { twoDigits } from './time-words';

/** One of the seven entries of the shop's `openhours`, Sunday first. */
export interface OpenHoursDay {
  day?: DayName;
  /** "AM 11:00~PM 2:30, PM 5:00~PM 9:00", "Closed", or empty when not set. */
  text?: string;
  memo?: string;
}

/** Whether the hours hold now, and whose they are: `day` (0 is Sunday) is yesterday while its hours run past midnight. */
export function openNow(openhours: readonly OpenHoursDay[] | null | undefined, now: WallClock): { open: boolean; day: number } {
  const today = now.weekday;
  const yesterday = (today + 6) % 7;
  if (isInRanges(openhours?.[today]?.text, now)) return { open: true, day: today };
  if (isInRanges(openhours?.[yesterday]?.text, now, true)) return { open: true, day: yesterday };
  return { open: false, day: today };
}

/** Whether guests find the door open. A shop without hours may be open at any time, but not on a day that says "Closed". */
export function isDoorOpen(openhours: readonly OpenHoursDay[] | null | undefined, at: WallClock): boolean {
  const hasHours = openhours?.some(day => String(day?.text).includes('~'));
  return hasHours ? openNow(openhours, at).open : openhours?.[at.weekday]?.text !== 'Closed';
}

/** The half hours at which the door is open on any weekday, as "18:30"; in a shop without hours, those from 11 am to 10:30 pm. */
export function openHalfHours(openhours?: readonly OpenHoursDay[] | null): string[] {
  const isOpen = (half: number) =>
    dayNames.some((_, weekday) => openNow(openhours, { text: '', weekday, time: (half * HOUR_MS) / 2 }).open);
  const day = Array.from({ length: 48 }, (_, half) => half);
  const open = day.filter(isOpen);
  return (open.length ? open : day.slice(22, 46)).map(half => `${twoDigits(Math.floor(half / 2))}:${half % 2 ? '30' : '00'}`);
}

/** A day's hours as people read them. A line breaks between two ranges only. */
export const hoursText = (stored: string) =>
  ['AM 0:00~AM 12:00', 'AM 0:00~AM 0:00'].includes(stored) ? '24 Hours' : stored.replace(/([AP]M) /g, '$1\u00a0');

/** 1.5 hours are 1 hour and 30 minutes. */
export function calcLastOrderTime(time: number) {
  const hours = Math.trunc(time);
  return { hours, minutes: Math.round(Number((time - hours).toFixed(2)) * 60) };
}
