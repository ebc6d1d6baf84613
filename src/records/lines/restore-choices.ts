import type { OrderLine, OrderLineExtra } from '../cart';
import { choiceCost, type OptionChoice } from '../menu-option';
import { inCents } from '../money';
import type { OrderType } from '../order-type';
import { countedName, followLinks, isSingleChoice, type MarkedSet, selectedChoices, unmarkedSets } from './option-choices';

/** A split-off line as a record again. It has lost its set's title; older lines do not know their set at all. */
type SplitRecord = OrderLineExtra & Pick<OrderLine, 'optionSetIndex'>;

/** The record of each set, by the set's position. */
type Arrangement = (OrderLineExtra | undefined)[];

/** Enough for any real item; it ends the search among dozens of equal sets. */
const MOST_STEPS = 2000;

/** What the search may still cost, in choices looked at. Orders are checked for strangers, from menus that strangers can write. */
export interface SearchEffort {
  left: number;
}

/**
 * Chooses in `sets` what a line and its split-off lines say, and returns what no set accounts for: common options,
 * staff's add-ons, choices that have left the menu. With `keepCosts` a single choice keeps the price it was ordered at.
 */
export function restoreChoices(
  sets: MarkedSet[],
  line: OrderLine,
  splitLines: readonly OrderLine[],
  keepCosts = false,
  effort: SearchEffort = { left: Infinity },
): OrderLineExtra[] {
  const own = line.extra ?? [];
  const split = splitLines.map(splitRecordOf);
  const fitting = [...arrangements(sets, own, split, effort)].filter(arrangement => followsLinks(sets, arrangement));
  const asOrdered = fitting.find(arrangement => hasSameTerms(sets, arrangement)) ?? fitting.at(0);
  const left = new Set([...own, ...split].filter(saysSomething));

  followLinks(sets, (set, position) => {
    // The menu has changed since: a set takes the nearest thing to what was ordered.
    const likely = () => [split.find(record => record.optionSetIndex === position), own[position], ...left];
    const record = asOrdered ? asOrdered[position] : likely().find(record => record && left.has(record) && belongsTo(set, record));
    if (!record) return;
    left.delete(record);
    choose(set, record, keepCosts);
  });
  return [...left];
}

const splitRecordOf = ({ menuname, menuprice, category, optionSetIndex }: OrderLine): SplitRecord => ({
  name: menuname,
  price: menuprice,
  printCategory: category,
  optionSetIndex,
});

const saysSomething = (record: OrderLineExtra | null | undefined) =>
  !!record && !!(record.name || record.nameArr?.length || Number(record.price));

/**
 * A line is made with one record for each set, in their order, and those that are split off leave that list.
 * These are the ways to put them back so that every record stands at a set which offers it.
 */
function* arrangements(
  sets: MarkedSet[],
  own: readonly OrderLineExtra[],
  split: readonly SplitRecord[],
  effort: SearchEffort,
): Generator<Arrangement> {
  const costOfStep = sets.reduce((sum, { items }) => sum + items.length + split.length + 1, 1);
  const open: Arrangement[] = [[]];
  for (let steps = 0, begun = open.pop(); begun && steps < MOST_STEPS && effort.left > 0; steps++, begun = open.pop()) {
    effort.left -= costOfStep;
    const placed = begun;
    const waiting = split.filter(record => !placed.includes(record));
    const set = sets.at(placed.length);
    if (!set) {
      if (!waiting.length) yield placed;
      continue;
    }
    const named = waiting.find(record => record.optionSetIndex === placed.length);
    const nextOwn = own.at(placed.length - (split.length - waiting.length));
    for (const record of named ? [named] : [nextOwn, ...waiting.filter(record => record.optionSetIndex === undefined).slice(0, 1)]) {
      if (record && !saysSomething(record)) open.push([...placed, undefined]);
      else if (record && belongsTo(set, record)) open.push([...placed, record]);
    }
  }
}

/** Only sets that its choices show have a record, and each of them that takes one choice has. */
function followsLinks(sets: MarkedSet[], arrangement: Arrangement): boolean {
  const tried = unmarkedSets(sets);
  const shown = followLinks(tried, (set, position) => arrangement[position] && choose(set, arrangement[position], false));
  const needsChoice = (set: MarkedSet) => isSingleChoice(set) && !selectedChoices(set).length && set.items.some(choice => !choice.soldout);
  return tried.every((set, position) => (shown.has(set) ? !needsChoice(set) : !arrangement[position]));
}

const hasSameTerms = (sets: MarkedSet[], arrangement: Arrangement) =>
  sets.every((set, position) => {
    const record = arrangement[position];
    return !record || !isSingleChoice(set) || !!choicesIn(set, record)?.every(offer => isOnTermsOf(record, offer));
  });

const ORDER_TYPES: OrderType[] = ['pickup', 'dinein', 'delivery'];

/** The choice prints where the record says, and costs that for some order type. */
const isOnTermsOf = (record: OrderLineExtra, { choice, qty }: { choice: OptionChoice; qty: number }) =>
  (choice.printCategory || null) === (record.printCategory || null) &&
  ORDER_TYPES.some(type => inCents(choiceCost(choice, type) * qty) === inCents(Number(record.price)));

function choose(set: MarkedSet, record: OrderLineExtra, keepCosts: boolean) {
  set.tappedLast = record;
  for (const { choice, qty } of choicesIn(set, record) ?? []) {
    Object.assign(choice, { selected: true, qty: qty > 1 ? qty : undefined });
    if (keepCosts && isSingleChoice(set)) choice.agreedCost = (Number(record.price) || 0) / qty;
  }
}

function belongsTo(set: MarkedSet, record: OrderLineExtra): boolean {
  if (record.randomkey || record.quickoption || record.paxArr) return false;
  const splitOff = record.title === undefined && !!record.printCategory;
  if (!splitOff && (record.title ?? '') !== (set.name ?? '')) return false;
  if (set.type) return !splitOff && !!set.days?.some(day => day.name === record.name);
  const choices = choicesIn(set, record);
  if (!choices || choices.length > Math.max(set.multiselect ?? 1, 1)) return false;
  return !splitOff || (isSingleChoice(set) && !!choices[0].choice.printCategory);
}

/** The choices that a record names, with their counts; nothing unless the set offers every one of them that often. Price tells namesakes apart. */
function choicesIn(set: MarkedSet, record: OrderLineExtra) {
  const names = record.nameArr?.map((name, at) => countedName({ name, qty: record.qtyArr?.[at] })) ?? [record.name];
  const found = names.map(name => {
    const named = set.items.flatMap(choice => {
      const qty = countIn(name, choice);
      return qty ? { choice, qty } : [];
    });
    return named.find(offer => isOnTermsOf(record, offer)) ?? named.at(0);
  });
  return found.length && found.every(offer => !!offer) ? found : undefined;
}

/** How many of the choice "Egg x 2" means; nothing if it means another, or more than there can be. */
function countIn(counted: string | undefined, { name, duplicatable }: OptionChoice): number | undefined {
  if (counted === name) return 1;
  const qty = typeof counted === 'string' ? Number(counted.slice(counted.lastIndexOf(' ') + 1)) : 0;
  return qty > 1 && qty <= (duplicatable ?? 1) && countedName({ name, qty }) === counted ? qty : undefined;
}
