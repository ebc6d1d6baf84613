// The rules of the staff's cart. Each hands back new lines and leaves the given ones as they are.
import {
  hasNoPrice,
  type MenuCategory,
  type MenuItem,
  type OrderLine,
  type OrderType,
  type PlateItem,
  priceFor,
  roundToCent,
  serviceTypeOf,
  slugOf,
} from '#records';
import {
  activeLines,
  addOnsOf,
  canTake,
  comboOf,
  linesFor,
  priceLines,
  type Pricing,
  splitLinesOf,
  withAddOns,
  withQuantity,
} from '#records/lines';
import type { PricedItem } from '#menu/listing';

export const QUICK_MENU = 'Quick Menu';

/** An item that cannot be sold opens its detail, which says so. */
export const needsDetail = (item: MenuItem, type: OrderType) => !!item.options?.length || !item.menustatus || hasNoPrice(item, type);

/** One unit, as it is. Its price goes by the guests only where they were counted. */
export function oneTouchLine(item: PricedItem, type: OrderType, pax: number | null, plates?: readonly PlateItem[]): OrderLine {
  const menu = pax ? item : { ...item, optionsByPax: undefined };
  return linesFor({ menukey: item.id, menu, menuprice: item[`finalPrice_${serviceTypeOf(type)}`], extra: [], quantity: 1, pax, plates })[0];
}

export function plateLine(plate: PlateItem, type: OrderType): OrderLine {
  // Older plates have a price for each order type, like an item.
  const menuprice = priceFor({ price_pickup: plate.price, ...plate }, type);
  return {
    menukey: plate.key,
    menuname: plate.name,
    menuprice,
    requirePrice: false,
    total: menuprice,
    category: 'Plate Item',
    category_slug: 'plateitem',
    extra: null,
    quantity: 1,
    comment: null,
    imgthumb: null,
    plateitem: true,
    platecolor: plate.color,
  };
}

export function quickLine(name: string, menuprice: number, quantity: number): OrderLine {
  return {
    category: QUICK_MENU,
    comment: '',
    exp_print: null,
    extra: null,
    imgthumb: null,
    menukey: '',
    menuname: name.trim() || QUICK_MENU,
    menuprice,
    name_kitchen: '',
    quantity,
    requirePrice: false,
    total: roundToCent(menuprice * quantity),
    quickmenu: true,
  };
}

/** A typed line also joins an item's line of its name and price. */
function takes(line: OrderLine, added: OrderLine) {
  const asTyped = added.quickmenu && line.menuname === added.menuname ? { ...added, menukey: line.menukey } : added;
  return canTake(line, asTyped);
}

const withUnitsOf = (line: OrderLine, added: OrderLine): OrderLine => ({
  ...line,
  ...(added.additional && { additional: true }),
  ...withQuantity(line, line.quantity + added.quantity),
});

export function withLine(lines: readonly OrderLine[], added: OrderLine): OrderLine[] {
  const at = lines.findIndex(line => takes(line, added));
  return at < 0 ? [...lines, added] : lines.with(at, withUnitsOf(lines[at], added));
}

export function withOnePlateLess(lines: readonly OrderLine[], { key }: PlateItem): OrderLine[] {
  const at = lines.findLastIndex(line => line.plateitem && line.menukey === key && !line.canceled && !line.extra?.length);
  if (at < 0) return [...lines];
  const left = lines[at].quantity - 1;
  return left > 0 ? lines.with(at, { ...lines[at], ...withQuantity(lines[at], left) }) : lines.toSpliced(at, 1);
}

/** How many of each item and plate the lines order, by `menukey`. */
export function countsOf(lines: readonly OrderLine[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { menukey, quantity, nosum, printSeparateItem } of activeLines(lines))
    if (menukey && !nosum && !printSeparateItem) counts.set(menukey, (counts.get(menukey) ?? 0) + quantity);
  return counts;
}

/** In the order of the categories, then the lines of any other, and last the typed lines, equal ones joined. */
export function sortedByCategory(lines: readonly OrderLine[], categories: readonly MenuCategory[]): OrderLine[] {
  const placeOf = (line: OrderLine) => {
    const at = categories.findIndex(({ name }) => slugOf(name) === slugOf(line.category));
    return at < 0 ? categories.length : at;
  };
  const ofMenu = lines.filter(line => !line.quickmenu).sort((a, b) => placeOf(a) - placeOf(b));
  return [...ofMenu, ...lines.filter(line => line.quickmenu).reduce(withLine, [])];
}

/** At the menu's prices for another order type, with all their options and add-ons. What the menu does not know keeps its price. */
export function repriced(lines: readonly OrderLine[], menus: ReadonlyMap<string, MenuItem>, pricing: Pricing): OrderLine[] {
  return lines.flatMap(line => {
    const [main] = comboOf(lines, line);
    if (main.canceled) return line;
    if (main !== line) return [];
    const [priced, ...splitOff] = priceLines([withAddOns(line, []), ...splitLinesOf(lines, line)], menus, pricing).lines;
    return [withAddOns({ ...line, ...priced }, addOnsOf(line)), ...splitOff];
  });
}
