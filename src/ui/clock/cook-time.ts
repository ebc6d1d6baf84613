import { type OrderDetail, type OrderInfo, readyTime, toDate, twoDigits } from '#records';

export interface TimedOrder {
  orderinfo: Partial<Pick<OrderInfo, 'orderdate'>>;
  detail: Pick<OrderDetail, 'cooktime' | 'takeorderdate'>;
}

/** Seconds as "1:05", "12:34", "1h 02:05". */
export function clockText(seconds: number): string {
  const whole = Math.floor(Math.max(seconds, 0));
  const hours = Math.floor(whole / 3600);
  const minutes = Math.floor(whole / 60) % 60;
  return `${hours ? `${hours}h ${twoDigits(minutes)}` : minutes}:${twoDigits(whole % 60)}`;
}

/** Counts down to the promised time; for an order without one, up from its placing. */
export function cookTimeText({ orderinfo, detail }: TimedOrder, now: Date): string {
  const ready = readyTime(detail);
  if (ready) return ready < now ? 'done' : clockText((ready.getTime() - now.getTime()) / 1000);
  return clockText((now.getTime() - (toDate(orderinfo.orderdate) ?? now).getTime()) / 1000);
}
