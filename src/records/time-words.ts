import { countText } from './words';

export const twoDigits = (count: number) => String(count).padStart(2, '0');

/** "9:05 AM" */
export const clockTime = (date: Date) =>
  `${date.getHours() % 12 || 12}:${twoDigits(date.getMinutes())} ${date.getHours() < 12 ? 'AM' : 'PM'}`;

/** "2nd", "11th", "21st" */
export const ordinal = (count: number) => count + ((Math.floor(count / 10) % 10 !== 1 && ['', 'st', 'nd', 'rd'][count % 10]) || 'th');

/**
 * "Just now", "5 minutes ago", "2 years ago"; a month has 30 days. The short form is "5m ago" and knows no months,
 * the exact one adds the months to the years.
 */
export function timeAgo(then: Date, now: Date, form: 'long' | 'short' | 'exact' = 'long'): string {
  const minutes = Math.floor((now.getTime() - then.getTime()) / 60_000);
  const days = Math.floor(minutes / 1440);
  const months = Math.floor(days / 30);
  const years = Math.floor(days / 365);
  const units = { year: years, month: form === 'short' ? 0 : months, day: days, hour: Math.floor(minutes / 60), minute: minutes };
  const [unit, count] = Object.entries(units).find(([, amount]) => amount >= 1) ?? [];
  if (!unit || !count) return 'Just now';
  if (form === 'short') return `${count}${unit[0]} ago`;
  const moreMonths = form === 'exact' && years ? months - 12 * years : 0;
  return `${countText(count, unit)}${moreMonths ? ` ${countText(moreMonths, 'month')}` : ''} ago`;
}

/** "1h 05min 07sec", "5min 07sec", " 42sec"; with less than a second left, `endText`. */
export function timeLeftText(seconds: number, endText: string): string {
  if (!(seconds >= 1)) return endText;
  const whole = Math.floor(seconds);
  const hours = Math.floor(whole / 3600);
  const minutes = Math.floor(whole / 60) % 60;
  if (hours) return `${hours}h ${twoDigits(minutes)}min ${twoDigits(whole % 60)}sec`;
  return minutes ? `${minutes}min ${twoDigits(whole % 60)}sec` : ` ${whole}sec`;
}
