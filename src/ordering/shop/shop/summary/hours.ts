import { dayNames, hoursText, type Shop, sellsByUnit, ShopStatus } from '#records';

interface StatusLine {
  tone: 'open' | 'waiting' | 'closed';
  state: string;
  hours: string;
}

const wording = {
  restaurant: { open: 'Open', later: 'Open later', closed: 'Close', dayOff: 'Today Closed' },
  market: { open: 'Order available', later: 'Order will available later', closed: 'Order Closed', dayOff: 'Check out order day' },
};

export function statusLine(shop: Shop, open: boolean, day: number): StatusLine | undefined {
  const today = shop.openhours?.[day]?.text ?? '';
  if (shop.status === ShopStatus.pending) return { tone: 'waiting', state: 'Pending', hours: hoursText(today) };
  if (shop.status === ShopStatus.temporarilyClosed) return { tone: 'closed', state: 'Close', hours: 'Temporary Closed' };
  if ((shop.status ?? 0) < ShopStatus.openWithoutOrders) return undefined;

  const words = wording[sellsByUnit(shop) ? 'market' : 'restaurant'];
  const hours = hoursText(today);
  if (open) return { tone: 'open', state: words.open, hours };
  return today === 'Closed' ? { tone: 'closed', state: words.closed, hours: words.dayOff } : { tone: 'waiting', state: words.later, hours };
}

const weeks = dayNames.map((_, first) => [...dayNames.slice(first), ...dayNames.slice(0, first)]);

/** The seven day names, beginning with `day` (0 is Sunday). */
export const firstDayCalc = (day: number) => weeks[day];
