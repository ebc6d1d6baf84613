import { countText, minutesOfDay, type Shop, type WallClock } from '#records';

const MINUTES_A_DAY = 1440;
const WARNING_MINUTES = 30;

export interface KitchenHours {
  isShopOpened: boolean;
  isKitchenClosed: boolean;
  /** Whole minutes until the last order; only during the half hour before it. */
  lastorderCountDown?: number;
}

/** A day's ranges in minutes from today's midnight. One that does not end after its start ends on the next day. */
function rangesOf(text: string | undefined, daysAgo: number) {
  return (text ?? '').split(',').flatMap(range => {
    const [start, end = NaN] = range.split('~').map(minutesOfDay);
    const shift = daysAgo * MINUTES_A_DAY;
    return Number.isNaN(start + end) ? [] : { start: start - shift, end: (end > start ? end : end + MINUTES_A_DAY) - shift };
  });
}

/** The kitchen stops `lastorderTime` hours before the end of each range. A shop without the switch, or a day without hours, never does. */
export function calcLastOpenHour({ openhours, lastorderTime, testfeature }: Shop, clock: WallClock): KitchenHours {
  const today = rangesOf(openhours?.[clock.weekday]?.text, 0);
  const lastNight = rangesOf(openhours?.[(clock.weekday + 6) % 7]?.text, 1);
  const now = clock.time / 60_000;
  const running = [...today, ...lastNight].find(({ start, end }) => start <= now && now <= end);
  if (!testfeature?.lastOrderClientTablet || !lastorderTime) return { isShopOpened: !!running, isKitchenClosed: false };
  if (!running) return { isShopOpened: false, isKitchenClosed: today.length > 0 };

  const left = running.end - Math.round(lastorderTime * 60) - now;
  return {
    isShopOpened: true,
    isKitchenClosed: left < 0,
    ...(left > 0 && left < WARNING_MINUTES && { lastorderCountDown: Math.floor(left) }),
  };
}

export const timeLeftText = (minutes: number) => (minutes ? countText(minutes, 'minute') : 'Few seconds');
