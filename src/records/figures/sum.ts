/*
 * Fills stored reports up to complete figures, and adds several such figures into one. The lists
 * of field names steer both: they say which fields are read as numbers or lists, and which may
 * simply be added or joined. An empty report read the same way is the zero that a sum starts from.
 * Dishes, categories, groups and plates are merged entry by entry, and their ratios are worked out
 * only when the last part is in.
 */
import { allTakings, type ByOrderKind, type MenuCategory, type SalesFigures, slugOf } from '..';
import { addEntry, byTitle, isSameItem, underPresentName, withOption, withRatios } from './entries';

/**
 * Fields for which plain addition is right. One that is named neither here nor in the other lists
 * is dropped when a report is read, unless `storedFigures` handles it by itself.
 */
const SUMS = [
  ...allTakings,
  'docketsurcharge',
  'todayreceived',
  'todaychanges',
  'itemdiscount',
  'itemrefund',
  'itemsurcharge',
  'billdiscount',
  'billrefund',
  'billsurcharge',
  'count_itemdc',
  'count_itemrf',
  'count_billdc',
  'count_billrf',
  'billtips',
  'cashtips',
  'cardtips',
  'cashtipCount',
  'cardtipCount',
  'billCount',
  'billTotal',
  'gstfreeAmount',
  'pax',
  'totalamount_withoutdc',
  'leftOut',
  'otherHours',
] as const;
/**
 * The highest and the lowest bill are numbers to read but not to add, so they stay out of `SUMS`.
 */
const NUMBERS = [...SUMS, 'highestBill', 'lowestBill'] as const;

/**
 * Lists that a sum only strings together, in the order of its parts. The others in `LISTS` are
 * merged by key or stay empty.
 */
export const DETAIL_LISTS = [
  'itemdiscountList',
  'itemrefundList',
  'itemsurchargeList',
  'billdiscountList',
  'billrefundList',
  'billsurchargeList',
] as const;
const LISTS = [...DETAIL_LISTS, 'groupcatnames', 'platenames', 'unsoldMenulist', 'barChartLabels', 'barChartData'] as const;

const KINDS = ['delivery', 'takeaway', 'dinein', 'missing'] as const;

const each = <Key extends string, Value>(keys: readonly Key[], valueOf: (key: Key) => Value) =>
  Object.fromEntries(keys.map(key => [key, valueOf(key)])) as Record<Key, Value>;

/**
 * Hands back the stored array itself, not a copy, so a change to it also reaches the report.
 */
const listIn = <Entry>(stored: Entry[] | undefined) => (Array.isArray(stored) ? stored : []);
const kindsIn = (stored: ByOrderKind | undefined) => each(KINDS, kind => Number(stored?.[kind]) || 0);

/** The figures of a stored report and nothing else of it. What an older report lacks is 0 or empty. */
export const storedFigures = (report: Partial<SalesFigures>): SalesFigures => ({
  ...each(NUMBERS, field => Number(report[field]) || 0),
  ...(each(LISTS, field => listIn<unknown>(report[field])) as Pick<SalesFigures, (typeof LISTS)[number]>),
  ordertypes: kindsIn(report.ordertypes),
  ordertypesTotal: kindsIn(report.ordertypesTotal),
  moneyData: {
    data: listIn(report.moneyData?.data).map(entry => ({
      ...entry,
      options: listIn(entry.options).map(option => ({ ...option, qty: option.qty || 1 })),
    })),
    catdata: listIn(report.moneyData?.catdata),
  },
});

/** The discounts, refunds and surcharges one by one. */
export const detailsIn = (figures: SalesFigures) =>
  each(DETAIL_LISTS, list => figures[list]) as Pick<SalesFigures, (typeof DETAIL_LISTS)[number]>;

/**
 * Each call makes new objects and arrays. `sumOfFigures` depends on that, as it pushes into them.
 */
export const noFigures = () => storedFigures({});

/**
 * Several days, or several bills, as one. A day's sales stand under the names that the shop's `categories` had then. The chart and the
 * unsold items are left to the caller.
 */
export function sumOfFigures(parts: SalesFigures[], categories: readonly MenuCategory[] = []): SalesFigures {
  const sum = noFigures();
  for (const part of parts) {
    // Every part needs all these fields, as `storedFigures` provides them: a single undefined
    // would turn the sum into NaN.
    for (const field of SUMS) sum[field] += part[field];
    for (const field of DETAIL_LISTS) (sum[field] as unknown[]).push(...part[field]);
    for (const kind of KINDS) {
      sum.ordertypes[kind] += part.ordertypes[kind];
      sum.ordertypesTotal[kind] += part.ordertypesTotal[kind];
    }
    if (!sum.highestBill || sum.highestBill < part.highestBill) sum.highestBill = part.highestBill;
    // A lowest bill of 0 means that there was none, so it is passed over: 0, 12 and 8 give 8.
    if (part.lowestBill > 0 && (!sum.lowestBill || part.lowestBill < sum.lowestBill)) sum.lowestBill = part.lowestBill;
    addSales(sum, part, categories);
  }
  const { data, catdata } = sum.moneyData;
  return {
    ...sum,
    moneyData: { data: withRatios(data.map(entry => ({ ...entry, options: byTitle(entry.options) }))), catdata: withRatios(catdata) },
    groupcatnames: withRatios(sum.groupcatnames),
  };
}

function addSales(sum: SalesFigures, { moneyData, groupcatnames, platenames }: SalesFigures, categories: readonly MenuCategory[]) {
  for (const sold of moneyData.data) {
    const entry = underPresentName(sold, categories);
    const present = addEntry(sum.moneyData.data, entry, other => isSameItem(other, entry));
    if (!present) continue;
    // The name in the last part wins, so the order of the parts decides what a dish is called.
    present.menuname = entry.menuname;
    for (const option of entry.options) present.options = withOption(present.options, option);
  }
  for (const sold of moneyData.catdata) {
    const entry = underPresentName(sold, categories);
    // Must come before the search below, which goes by slug. A category that keeps its name keeps
    // its stored slug too.
    if (entry.category !== sold.category) entry.slug = slugOf(entry.category);
    addEntry(sum.moneyData.catdata, entry, other => other.slug === entry.slug);
  }
  for (const entry of groupcatnames) addEntry(sum.groupcatnames, entry, other => other.groupCate_slug === entry.groupCate_slug);
  // The key decides where there is one. Without it the names must also agree, or all plates
  // without a key would become one.
  for (const entry of platenames)
    addEntry(sum.platenames, entry, other => other.menukey === entry.menukey && (!!entry.menukey || other.menuname === entry.menuname));
}
