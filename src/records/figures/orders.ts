// What a day's orders tell: the dishes sold, the order types, and the online payments that have no bill.
import {
  type ByOrderKind,
  type MenuCategory,
  type MenuSalesEntry,
  type Order,
  type OrderLine,
  type OrderLineExtra,
  OrderState,
  type OrderType,
  roundToCent,
  type SalesFigures,
  slugOf,
  sumOf,
} from '..';
import { addEntry, byTitle, isSameItem, totalOf, underPresentName, withOption, withRatios } from './entries';
import { momentIn, numberIn, type Stored } from './reading';

/**
 * An order whose `pickup` is none of these keys is counted as 'missing' by `saleOf`. It asks
 * `Object.hasOwn`, so an inherited name such as "toString" finds nothing here either.
 */
const KINDS: Record<OrderType, keyof ByOrderKind> = { delivery: 'delivery', pickup: 'takeaway', dinein: 'dinein' };
/**
 * All in lower case, because `isWorthListing` lowers a name before it looks here. The empty text
 * stands for an extra without a name.
 */
const PLACEHOLDERS = ['', 'n/a', 'none', 'basic', 'default', 'normal'];

/** Any mark counts, also that of a payment which has failed. */
export const isSale = ({ orderinfo, detail }: Order) => !!orderinfo.paid && detail.state !== OrderState.cancelled;

export type CountedSale = ReturnType<typeof saleOf>;

/** Throws when the order cannot be read. */
export function saleOf({ id, data: { orderinfo, detail } }: Stored<Order>) {
  const { paid, toMerchant, orderkeyArr } = orderinfo;
  // Cancelled lines drop out before anything is added up, so they are missing from the totals, the
  // GST-free amount and the dishes alike.
  const lines = detail.item.filter(line => !line.canceled);
  // Read for every order, so a refund that is no number makes the whole order unreadable. `online`
  // below takes off this raw amount, while the field `refunded` may become 0 or the item total.
  // With `orderkeyArr` [a, b] and a refund of 5, a reports 0 and b reports 5.
  const refunded = numberIn(orderinfo.refundamount);
  // A card that was only announced may never be charged.
  const isOnline = paid === 'app-paid' && !toMerchant;
  const online = isOnline ? numberIn(orderinfo.ordertotal) + numberIn(orderinfo.platetotal) : 0;
  // The surcharge is a percentage: 200 online at 1.5 gives 3, so `online` becomes 203 less the
  // refund. Other orders have 0 here, as their `online` is 0.
  const surcharge = (online * numberIn(orderinfo.surcharge)) / 100;
  // Plate items and lines with a selected plate add nothing to this total, though `soldLine` still
  // passes them on as dishes.
  const itemTotal = lines.reduce((sum, line) => sum + (line.plateitem || line.selectedPlate ? 0 : numberIn(line.total)), 0);
  return {
    at: momentIn(orderinfo.orderdate),
    kind: Object.hasOwn(KINDS, orderinfo.pickup) ? KINDS[orderinfo.pickup] : 'missing',
    itemTotal,
    // Every order of a bill carries the refunds of the whole bill, with its fees, tips and discounts.
    refunded: orderinfo.refunded ? itemTotal : orderkeyArr?.includes(id) && orderkeyArr.at(-1) !== id ? 0 : refunded,
    online: isOnline ? online + surcharge - refunded : 0,
    surcharge,
    gstfree: isOnline
      ? sumOf(
          lines.filter(line => line.gstfree),
          line => numberIn(line.total),
        )
      : 0,
    lines: lines.map(soldLine),
  };
}

/**
 * An extra with a price above 0 is listed whatever its name. A free one, or one that lowers the
 * price, needs a name that says something.
 */
const isWorthListing = ({ price, name }: OrderLineExtra) => Number(price) > 0 || !PLACEHOLDERS.includes(String(name ?? '').toLowerCase());

/**
 * Makes one order line into its menu entry, and keeps the bare amounts beside it for the category
 * and group totals.
 */
function soldLine(line: OrderLine & { edittotalkey?: string }) {
  const { selectedPlate, selectedPlateIdx, edittotalkey, platecolor } = line;
  const category = String(line.category || '');
  const count = numberIn(line.quantity);
  const extras = (line.extra ?? []).filter(Boolean);
  // A selected plate is charged by its own price: 12 for a count of 3 gives 36. `optdiscount` is 1
  // per line with a negative extra, whatever the count. `ratio` stays 0 until `addSales` has seen
  // all sales.
  const amounts = {
    total: selectedPlate ? numberIn(selectedPlate.price) * count : numberIn(line.total),
    count,
    optdiscount: Number(extras.some(({ price }) => Number(price) < 0)),
    ratio: 0,
  };
  // Index 0 is a real place, hence the comparison with 0 instead of a test for truth. A missing
  // index becomes -1 and leaves no key.
  const plate = { ...(selectedPlate && { selectedPlate }), ...((selectedPlateIdx ?? -1) >= 0 && { selectedPlateIdx: selectedPlateIdx! }) };
  const options = extras.filter(isWorthListing).map(({ title, name, qty }) => ({
    title: String(title ?? ''),
    name: String(name ?? ''),
    qty: Number(qty) || count || 1,
  }));
  const entry: MenuSalesEntry = {
    menukey: line.menukey || null,
    menuname: String(line.menuname ?? ''),
    ...(line.menukey && !line.printSeparateItem && { isDish: true }),
    ...(category && { category }),
    ...amounts,
    ...plate,
    options,
    ...(edittotalkey && { edittotalkey }),
    ...(line.plateitem && !selectedPlate && { plateitem: true, platecolor }),
    ...(line.quickmenu && { quickmenu: true }),
  };
  return { line, entry, amounts, plate, slug: slugOf(category) };
}

type SoldLine = ReturnType<typeof soldLine>;

/** `sales` are oldest first. */
export function addSales(figures: SalesFigures, sales: CountedSale[], categories: MenuCategory[]) {
  // Goes from the newest sale to the oldest, on a copy, so the caller's list keeps its order. The
  // amounts are added to what `figures` already holds.
  for (const { kind, itemTotal, refunded, online, surcharge, gstfree, lines } of sales.toReversed()) {
    figures.totalamount_withoutdc += itemTotal;
    figures.ordertypes[kind]++;
    // Net of refunds, unlike `totalamount_withoutdc`, which takes the full item total.
    figures.ordertypesTotal[kind] += itemTotal - refunded;
    figures.todayapppay += online;
    figures.docketsurcharge += surcharge;
    figures.gstfreeAmount += gstfree;
    for (const line of lines) {
      const entry = underPresentName(line.entry, categories);
      const sold = { ...line, entry, slug: slugOf(entry.category) };
      addToMenu(figures, sold);
      addToCategory(figures, sold);
      addToGroups(figures, sold, categories);
    }
  }
  const { data, catdata } = figures.moneyData;
  figures.moneyData = {
    data: withRatios(data.map(entry => ({ ...entry, options: byTitle(entry.options) }))),
    catdata: withRatios(catdata),
  };
  // Measured against the total of the categories, not of the groups: a category may be in several
  // groups or in none, so the groups need not add up to the day's sales.
  figures.groupcatnames = withRatios(figures.groupcatnames, totalOf(catdata));
  // Rounded once after the loop, so that the cents lost or gained by rounding do not pile up sale
  // by sale.
  figures.todayapppay = roundToCent(figures.todayapppay);
  figures.docketsurcharge = roundToCent(figures.docketsurcharge);
}

function addToMenu({ moneyData }: SalesFigures, { line, entry, slug }: SoldLine) {
  // The same item in another category is an entry of its own, except for a line with `addlcharge`,
  // where an equal name is enough.
  const fits = (other: MenuSalesEntry) =>
    isSameItem(other, entry) &&
    (slugOf(other.category) === slug || (!!line.addlcharge && slugOf(other.menuname) === slugOf(entry.menuname)));
  const present = addEntry(moneyData.data, entry, fits);
  if (!present) return;
  for (const option of entry.options) {
    const qty = present.options.length ? entry.count || 1 : option.qty;
    present.options = withOption(present.options, { ...option, qty }, Math.max(option.qty, entry.count));
  }
}

function addToCategory({ moneyData: { catdata } }: SalesFigures, { line, entry, amounts, plate, slug }: SoldLine) {
  const category = entry.category ?? 'No Category';
  const fits = (other: { category: string }) => other.category.toLowerCase() === category.toLowerCase();
  // A plate item joins a category that is already listed but never opens one, so the order in
  // which lines arrive matters.
  if (!line.plateitem || catdata.some(fits)) addEntry(catdata, { category, slug: slug || 'nocategory', ...amounts, ...plate }, fits);
}

function addToGroups({ groupcatnames }: SalesFigures, { amounts, slug }: SoldLine, categories: MenuCategory[]) {
  // The full amounts go to each group of the category; a category without groups adds nothing.
  // `slug` must be that of the present name, which `addSales` has set before.
  for (const group of categories.flatMap(category => (category.slug === slug && category.groupCate) || []))
    addEntry(
      groupcatnames,
      { groupCate_name: group.name, groupCate_slug: group.slug, ...amounts },
      other => other.groupCate_slug === group.slug,
    );
}
