import { type Order, toDate } from '#records';

/** "1:05", "12:34", "1h 02:05". */
export function clockText(seconds: number): string {
  const whole = Math.floor(Math.max(seconds, 0));
  const hours = Math.floor(whole / 3600);
  const minutes = Math.floor(whole / 60) % 60;
  const twoDigits = (count: number) => String(count).padStart(2, '0');
  return `${hours ? `${hours}h ${twoDigits(minutes)}` : minutes}:${twoDigits(whole % 60)}`;
}

/** Counts down to the promised time; for an order that nobody has confirmed, up from its placing. `first` is the text before any tick. */
export function cookTimeText({ orderinfo, detail }: Order, now: Date, first = false): string {
  const confirmed = toDate(detail.takeorderdate);
  if (confirmed && detail.cooktime) {
    const left = (confirmed.getTime() - now.getTime()) / 1000 + Number(detail.cooktime) * 60;
    if (first) return clockText(left - 1);
    return left < 0 ? 'done' : clockText(left);
  }
  const waited = (now.getTime() - (toDate(orderinfo.orderdate) ?? now).getTime()) / 1000;
  return first && waited <= 6 ? ' ' : clockText(waited);
}
