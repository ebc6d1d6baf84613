import type { Doc } from '#platform';
import { type Order, OrderState, type OrderType, serviceTypeOf, type Shop } from '#records';

export interface BoardEntry {
  id: string;
  state: OrderState;
  label: string;
  /** An order with a short number is a round badge. */
  isRound: boolean;
}

const LISTED_FROM: OrderState[] = [OrderState.new, OrderState.preparing, OrderState.ready];

/** Counts characters, so that none is cut in half. */
const first = (text: string, length: number) => Array.from(text).slice(0, length).join('');
const cut = (word: string, length: number) => (first(word, length) === word ? word : `${first(word, length)}-`);

/** Enough of a name for its owner to know it: "Chris-.S-". */
export function transformName(name: string): string {
  if (name.includes('@')) {
    const at = name.indexOf('@');
    return `${first(name.slice(0, at), 8)}${at ? '-' : ''}@${first(name.slice(at + 1), 1)}`;
  }
  const words = name.split(/\s+/);
  if (words.length === 1) return cut(name, 8);
  return words
    .filter((_, at) => at < 3 || at === words.length - 1)
    .map((word, at) => cut(word, at ? 1 : 5))
    .filter(Boolean)
    .join('.');
}

const transformPhone = (contact: string | number) => String(contact).slice(-4);

/** What an order has in place of a name. */
const NAMELESS = ['Kiosk Order', 'Table Order', 'Takeaway Guest'];

export function labelOf({ name, contact, customerorder, shortno, orderno }: Order['orderinfo'], showsNames: boolean): string {
  // A guest who calls himself "57" would stand there as somebody else's order.
  const isName = /\p{L}/u.test(String(name)) && !NAMELESS.includes(String(name));
  const initial = showsNames && customerorder !== false && name && isName && transformName(String(name));
  const contactHide = showsNames && contact && transformPhone(contact);
  return String(initial || shortno || contactHide || `#${orderno ?? ''}`);
}

const isOfListedType = (type: OrderType | null | undefined, { pickupboard_ordertype: listed }: Shop) =>
  !listed || (!!type && !!listed[serviceTypeOf(type)]);

/** The board after a result: entries keep their places, new ones come last, and only a known one can become ready. */
export function merge(before: readonly BoardEntry[], orders: readonly Doc<Order>[], shop: Shop) {
  const present = new Map<string, BoardEntry>();
  for (const { id, data } of orders) {
    const { orderinfo, detail } = data;
    if (!isOfListedType(orderinfo.pickup, shop)) continue;
    present.set(id, { id, state: detail.state, label: labelOf(orderinfo, !!shop.pickupboard_displayname), isRound: !!orderinfo.shortno });
  }
  const known = new Set(before.map(({ id }) => id));
  const added = [...present.values()].filter(({ id, state }) => !known.has(id) && LISTED_FROM.includes(state));
  return {
    entries: [...before.flatMap(({ id }) => present.get(id) ?? []), ...added],
    becameReady: before.some(({ id, state }) => state < OrderState.ready && present.get(id)?.state === OrderState.ready),
  };
}

/** The weights of the panes of ready and of preparing orders. */
export function orderRatioCount(ready: number, preparing: number): [ready: number, preparing: number] {
  const counts = [ready || 1, preparing || 1];
  const [fewer, more] = counts.toSorted((a, b) => a - b);
  const weigh = (count: number) => (more - fewer <= 5 || count === more ? 1 : (2 * fewer) / more);
  return [weigh(counts[0]), weigh(counts[1])];
}

interface Pane {
  kind: 'ready' | 'preparing';
  title: string;
  entries: BoardEntry[];
  /** The other pane is not asked for, so the entries are larger. */
  isAlone: boolean;
  weight: number;
}

export function panesOf(entries: readonly BoardEntry[], shop: Shop): Pane[] {
  const flags = shop.pickupboard_orderstate ?? {};
  const having = (...states: OrderState[]) => entries.filter(({ state }) => states.includes(state));
  const [ready, preparing] = [having(OrderState.ready), having(OrderState.preparing)];
  const hasBoth = flags.ready !== false && flags.preparing !== false;
  const weights = shop.pickupboard_adjustsize && hasBoth ? orderRatioCount(ready.length, preparing.length) : [1, 1];
  const panes: Pane[] = [
    { kind: 'ready', title: 'Ready to Collect', entries: ready, isAlone: !flags.preparing, weight: flags.ready ? weights[0] : 1 },
    {
      kind: 'preparing',
      title: 'Preparing Order',
      entries: flags.neworder ? having(OrderState.new, OrderState.preparing) : preparing,
      isAlone: !flags.ready,
      weight: flags.preparing ? weights[1] : 1,
    },
  ];
  return panes.filter(({ kind }) => flags[kind] !== false);
}
