import { type Order, readyTime, toDate, twoDigits } from '#records';

const minutesText = (minutes: number) => (minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${twoDigits(minutes % 60)}m`);

function roughly(seconds: number) {
  if (seconds >= 3600) return `${Math.floor(seconds / 3600)}h`;
  return seconds >= 60 ? `${Math.floor(seconds / 60)}m` : `${seconds}s`;
}

/** What staff see of an order in preparation: "1h 05m" to go, or "12m passed"; without a promised time, how long ago it came. */
export function countdown({ orderinfo, detail }: Pick<Order, 'orderinfo' | 'detail'>, now: Date): string {
  const ready = readyTime(detail);
  if (!ready) {
    const waited = now.getTime() - (toDate(orderinfo.orderdate) ?? now).getTime();
    return minutesText(Math.max(Math.floor(waited / 60_000), 1));
  }
  const seconds = Math.floor((ready.getTime() - now.getTime()) / 1000);
  return seconds < 0 ? `${roughly(-seconds)} passed` : minutesText(Math.max(Math.floor(seconds / 60), 1));
}
