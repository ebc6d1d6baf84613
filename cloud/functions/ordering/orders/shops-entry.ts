import {
  type CartEntry,
  categoriesOf,
  docIn,
  flexGroupsPath,
  hasBuffet,
  inCents,
  isApproved,
  isForBuffets,
  isInHiddenGroups,
  isPriceMissing,
  isSameTable,
  type MenuCategory,
  type MenuItem,
  menuItemPath,
  type OptionSet,
  type OrderLine,
  type OrderType,
  type QrLink,
  qrLinksOf,
  type Shop,
  shopClock,
  slugOf,
  sumOf,
  tableTimersPath,
  withoutGaps,
} from '#records';
import { cartEntryOf, DEFAULT_PAX, priceLines, splitLinesByItem, termsAt } from '#records/lines';
import { linesTotal, platesTotal } from '#records/sale';
import { invalid } from '../../../errors';
import { isId } from '../../../input';
import type { Documents } from '../../documents';
import type { Resources } from '../../function';

/** Characters of options, times choices. Thirty set menus, with copies of the options of eighty dishes each, take an eighth of a second. */
const MOST_EFFORT = 60_000_000;
/** Characters of all else that the ordered dishes have. Much of it is copied to each line. */
const MOST_COPIED = 5_000_000;
/** A set of options takes as long as this many characters. */
const EFFORT_OF_SET = 1000;
/** And a choice at least this long, however little it says. */
const EFFORT_OF_CHOICE = 30;

/** Minutes from now. A price holds a little beyond its time window, and a phone's clock may be a little ahead. */
const HONOURED_MOMENTS = [0, -2, -10, 2];

interface SentCart {
  shopkey: string;
  shop: Shop;
  pickup: OrderType;
  table: number | null;
  lines: OrderLine[];
  /** The shop's own people may order what is off sale, and at prices of their own. */
  trusted: boolean;
}

interface Verdict {
  entry: CartEntry;
  /** The items that the shop does not sell now. They are not in the entry. */
  gone: string[];
  /** The lines are not all to be had for what the customer saw. */
  repriced: boolean;
}

/** A sent cart as the shop sells it: with its present settings, and the lines made again from its menu. */
export async function shopsEntry(
  { shopkey, shop, pickup, table, lines, trusted }: SentCart,
  { documents, now }: Resources,
): Promise<Verdict> {
  const entryWith = (item: OrderLine[]) => ({ ...cartEntryOf({ shopkey, shopdata: shop }), item });
  if (trusted) return { entry: entryWith(lines), gone: [], repriced: false };

  const menukeys = new Set(lines.map(line => line.menukey).filter(isId));
  // An item whose price is settled at the counter is not for customers to order.
  const priced = (item?: MenuItem) => (item && !isPriceMissing(item, pickup) ? item : undefined);
  const menus = new Map<string, MenuItem | undefined>();
  await Promise.all([...menukeys].map(async key => menus.set(key, priced(withoutGaps(await documents.get(menuItemPath(shopkey, key)))))));
  requireModestSize(lines, menus);
  for (const key of await staffsOnly(menus, { shopkey, shop, table, lines }, documents)) menus.delete(key);
  const timer = table === null ? undefined : await documents.get(docIn(tableTimersPath(shopkey), table));
  const buffet = await mayHaveBuffet(shopkey, shop, table, [...menus.values()], { documents, now });
  const clocks = HONOURED_MOMENTS.map(minutes => shopClock(shop, new Date(now.getTime() + minutes * 60_000)));
  const differing = new Map(clocks.map(clock => [termsAt(shop, clock), clock]));
  const pricings = [...differing.values()].map(clock =>
    priceLines(lines, menus, { shop, type: pickup, now: clock, buffet, pax: timer?.pax || DEFAULT_PAX }),
  );

  const asShown = pricings.find(pricing => !pricing.problems.length && cents(pricing.lines) === cents(lines));
  if (asShown) return { entry: entryWith(asShown.lines), gone: [], repriced: false };

  const [present] = pricings;
  const gone = present.problems.map(({ line }) => line);
  const splitOff = splitLinesByItem(present.lines);
  const dropped = new Set(gone.flatMap(line => [line, ...(splitOff.get(line) ?? [])]));
  return { entry: entryWith(present.lines.filter(line => !dropped.has(line))), gone: gone.map(line => line.menuname), repriced: true };
}

/** Anybody can write a menu for a shop of his own. Pricing a line takes time by what its item offers, and by what is chosen. */
function requireModestSize(lines: OrderLine[], menus: ReadonlyMap<string, MenuItem | undefined>) {
  const effortOf = (sets: OptionSet[]) => {
    const text = JSON.stringify(sets);
    return Math.max(text.length, EFFORT_OF_CHOICE * text.split('{').length) + EFFORT_OF_SET * sets.length;
  };
  const sizes = new Map([...menus].map(([key, menu]) => [key, effortOf(menu?.options ?? [])]));
  const chosenIn = ({ extra }: OrderLine) => sumOf(extra ?? [], record => 1 + (record?.nameArr?.length ?? 0));
  const effort = sumOf(lines, line => (sizes.get(line.menukey ?? '') ?? 0) * (5 + chosenIn(line)));
  const others = new Map([...menus].map(([key, menu]) => [key, JSON.stringify({ ...menu, options: null }).length]));
  const copied = sumOf(lines, line => others.get(line.menukey ?? '') ?? 0);
  if (effort > MOST_EFFORT || copied > MOST_COPIED) throw invalid('The order is too large.');
}

/** Far more than a shop has. A guest's order has them read in one go. */
const MOST_CODES = 500;

const codesOf = async (shopkey: string, shop: Shop, documents: Documents) =>
  isApproved(shop) ? documents.list({ ...qrLinksOf(shopkey), limit: MOST_CODES }) : [];

/** The categories that a code names, by their slugs. */
const shownBy = ({ displayCategory, specificCategoryToDisplay }: QrLink) => [
  ...(displayCategory ?? []).map(({ slug }) => slug),
  ...(specificCategoryToDisplay?.split(',').map(slugOf) ?? []),
];

/** The guests of a merged table keep the categories of the code that they scanned. */
export const leadsTo = (table: number | null, { do: own, mergeTableNo }: QrLink) =>
  table !== null && isSameTable(mergeTableNo || own, table);

/** Dishes of hidden categories are for staff. Guests get them if their table's code shows the category, or the code by which they chose the dish. */
async function staffsOnly(
  menus: ReadonlyMap<string, MenuItem | undefined>,
  { shopkey, shop, table, lines }: Pick<SentCart, 'shopkey' | 'shop' | 'table' | 'lines'>,
  documents: Documents,
) {
  const isHidden = (category: MenuCategory) => !(category.visible ?? true) || isInHiddenGroups(category, shop);
  const hidden = categoriesOf(shop).flatMap(category => (isHidden(category) ? slugOf(category.name) : []));
  const inHidden = [...menus].filter(([, item]) => hidden.includes(slugOf(item?.category)));
  if (!inHidden.length) return [];
  const scanned = new Set(lines.map(({ qrkey }) => qrkey));
  const links = await codesOf(shopkey, shop, documents);
  const shown = links.flatMap(({ id, data }) => (scanned.has(id) || leadsTo(table, data) ? shownBy(data) : []));
  return inHidden.flatMap(([key, item]) => (shown.includes(slugOf(item?.category)) ? [] : key));
}

/** Buffet dishes cost nothing, so they are for tables whose buffet is on, or whose code shows their category. */
async function mayHaveBuffet(
  shopkey: string,
  shop: Shop,
  table: number | null,
  items: (MenuItem | undefined)[],
  { documents, now }: Pick<Resources, 'documents' | 'now'>,
) {
  const buffets = categoriesOf(shop).flatMap(category => (isForBuffets(category, shop) ? slugOf(category.name) : []));
  const ordered = items.map(item => slugOf(item?.category)).filter(slug => buffets.includes(slug));
  if (!ordered.length) return true;
  if (table === null) return false;
  if (hasBuffet(await documents.get(docIn(flexGroupsPath(shopkey), table)), now)) return true;
  const links = await codesOf(shopkey, shop, documents);
  const shown = links.flatMap(({ data }) => (leadsTo(table, data) ? shownBy(data) : []));
  return ordered.every(slug => shown.includes(slug));
}

const cents = (lines: OrderLine[]) => inCents(linesTotal(lines) + platesTotal(lines));
