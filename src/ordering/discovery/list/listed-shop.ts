import type { Doc } from '#platform';
import { type Coordinates, hoursText, openNow, type OrderType, readable, type Shop, shopClock, ShopStatus, type WallClock } from '#records';
import { distanceKm, isWithinDelivery } from '#records/geo';
import { offersDelivery } from '#records/sale';

const USUAL_RANGE_KM = 6;
/** The slider's last step stands for everything within a day's trip. */
export const WIDEST = { range: 12, km: 100 };

type Flag = 'ok' | 'no';

export interface ListedShop extends Shop {
  id: string;
  /** The weekday whose hours are shown: yesterday while they run past midnight. */
  day: number;
  open: boolean;
  /** Km from the search point. */
  distance?: number;
  candeliver: Flag;
  cantakeaway: Flag;
  candinein: Flag;
}

export const radiusKm = (range?: number | null) => (range === WIDEST.range ? WIDEST.km : range || USUAL_RANGE_KM);

/** The shops as seen from a point now. One that awaits approval is listed only to be voted for. */
export function listedShops(found: readonly Doc<Shop>[], from: Coordinates | undefined, now: Date): ListedShop[] {
  // Reading a clock is slow, and hundreds of shops share a zone.
  const zones = new Map(found.map(({ data }) => [data.timeZoneId, data]));
  const clocks = new Map([...zones].map(([zone, shop]) => [zone, shopClock(shop, now)]));
  return readable(
    found.filter(({ data }) => data.status !== ShopStatus.pending || data.orderVote),
    doc => listedShop(doc, from, clocks.get(doc.data.timeZoneId)!),
  );
}

function listedShop({ id, data: shop }: Doc<Shop>, from: Coordinates | undefined, clock: WallClock): ListedShop {
  const point = shop.position?.geopoint;
  const distance = from && point ? distanceKm(from, point) : undefined;
  const flag = (can: boolean | undefined): Flag => (can ? 'ok' : 'no');
  return {
    ...shop,
    id,
    ...(shop.status === ShopStatus.open ? openNow(shop.openhours, clock) : { open: false, day: clock.weekday }),
    distance,
    candeliver: flag(shop.deliverable && offersDelivery(shop) && isWithinDelivery(distance)),
    cantakeaway: flag(shop.takeawayable ?? true),
    candinein: flag(shop.dineinable ?? true),
  };
}

const FLAGS = { delivery: 'candeliver', dinein: 'candinein', pickup: 'cantakeaway' } as const;
const voteRank = ({ orderVote }: ListedShop) => (orderVote == null ? 0 : orderVote ? 1 : 2);
const kmTo = ({ distance }: ListedShop) => distance ?? Number.MAX_VALUE;

/** Those that take the order type, or all: the open ones first, then the nearest. */
export const shownShops = (shops: readonly ListedShop[], type: OrderType | undefined) =>
  shops
    .filter(shop => !type || shop[FLAGS[type]] === 'ok')
    .sort((a, b) => Number(b.open) - Number(a.open) || voteRank(a) - voteRank(b) || kmTo(a) - kmTo(b));

/** What a card says of the day's hours. */
export function hoursLine({ status, open, openhours, day }: ListedShop, asStored = false): { label?: string; text?: string } {
  const hours: unknown = openhours?.[day]?.text;
  const stored = typeof hours === 'string' ? hours : '';
  const text = asStored ? stored : hoursText(stored);
  if (status === ShopStatus.temporarilyClosed) return { text: 'Temporary Closed' };
  if (status === ShopStatus.pending) return { text };
  if (status !== ShopStatus.open) return {};
  if (open) return { label: 'Open', text };
  return stored === 'Closed' ? { text: `Today ${stored}` } : { label: 'Open later', text };
}
