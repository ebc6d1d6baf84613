/*
 * Turns a tab of the shop list into a query, and a shop's status and switches into what is shown.
 * The search tab takes its query from the typed words, and the other tabs from a fixed table. A
 * shop without a status counts as pending in the badge and in the counts alike.
 */
import { type Shop, shopsPath, ShopStatus } from '#records';
import { shopsMatching } from '#records/shop-search';
import type { Listing, Tab } from '../lists/parts';

export type ShopListType = 'search' | 'recent' | '0' | 'p' | 'po' | '1';

export const TABS: Tab<ShopListType>[] = [
  { value: 'search', label: 'Search' },
  { value: 'recent', label: 'Recent' },
  { value: '0', label: 'Pending' },
  { value: 'p', label: 'P_noVote' },
  { value: 'po', label: 'P_Vote' },
  { value: '1', label: 'Temp Closed' },
];

const PENDING = ['status', '==', ShopStatus.pending] as const;

/**
 * The Record type makes the compiler ask for an entry here whenever a tab type is added. `recent`
 * needs `of` as well as `by`, since the next page starts after the value that `of` reads from the
 * last document; the others go by id.
 */
const LISTINGS: Record<Exclude<ShopListType, 'search'>, Omit<Listing<Shop>, 'collection'>> = {
  recent: { sorted: { by: 'lastupdate', direction: 'desc', of: shop => shop.lastupdate } },
  0: { where: [PENDING] },
  p: { where: [PENDING, ['orderVote', '==', false]] },
  po: { where: [PENDING, ['orderVote', '==', true]] },
  1: { where: [['status', '==', ShopStatus.temporarilyClosed]] },
};

/**
 * Undefined can come from the search alone, and PagedList then shows nothing.
 */
export const listingOf = (type: ShopListType, searchstr: string): Listing<Shop> | undefined =>
  type === 'search' ? shopsMatching(searchstr) : { collection: shopsPath, ...LISTINGS[type] };

const BADGES: Partial<Record<number, { text: string; color: string }>> = {
  [ShopStatus.pending]: { text: 'Pending', color: 'medium' },
  [ShopStatus.temporarilyClosed]: { text: 'Temporary Closed', color: 'dark' },
  [ShopStatus.open]: { text: 'Open', color: 'danger' },
};

export const statusBadge = ({ status }: Shop) => BADGES[status ?? ShopStatus.pending] ?? { text: 'Unknown', color: 'medium' };

/**
 * The total includes shops of a status not counted here: one open, one without a status and one
 * openWithoutOrders give total 3, open 1, pending 1, tempClosed 0.
 */
export function statusCounts(shops: Shop[]) {
  const count = (status: ShopStatus) => shops.filter(shop => (shop.status ?? ShopStatus.pending) === status).length;
  const { open, pending, temporarilyClosed } = ShopStatus;
  return `total: ${shops.length}, open: ${count(open)}, pending: ${count(pending)}, tempClosed: ${count(temporarilyClosed)}`;
}

export type ShopSwitch = 'deliverable' | 'takeawayable' | 'dineinable' | 'appPayable' | 'shopPayable';

/** Each is on when the shop does not have it, but for cards in the app: a new shop takes none until this is switched on. */
export const isSwitchedOn = (shop: Shop, field: ShopSwitch) => shop[field] ?? field !== 'appPayable';
