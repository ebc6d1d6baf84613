import type { OrderLine, OrderLineExtra } from '../cart';
import { choiceCost } from '../menu-option';
import { inCents } from '../money';
import type { OrderType } from '../order-type';
import { formerNames, isOrWas } from '../renamed';
import {
  countedName,
  followLinks,
  isSingleChoice,
  type MarkedChoice,
  type MarkedSet,
  selectedChoices,
  unmarkedSets,
} from './option-choices';

/** A split-off line as a record again. It has lost its set's title; older lines do not know their set at all. */
type SplitRecord = OrderLineExtra & Pick<OrderLine, 'optionSetIndex'>;

/** Which record stands for which set, by the set's position. None where nothing was chosen. */
type Arrangement = (OrderLineExtra | undefined)[];

/** "Egg x 2" of the set's choice "Egg", which may have another name by now. */
type CountedChoice = { choice: MarkedChoice; qty: number; name: string };

/** Enough for any real item; it ends the search among dozens of equal sets. */
const MOST_STEPS = 2000;

/** What the search may still cost, in choices looked at. A stranger's menu must not make it endless. */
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
  const arrangement = asOrdered(sets, own, split, effort);
  const unused = new Set([...own, ...split].filter(saysSomething));

  followLinks(sets, (set, position) => {
    // Without an arrangement the menu has changed since: a set takes the nearest thing to what was ordered.
    const likely = () => [split.find(record => record.optionSetIndex === position), own[position], ...unused];
    const nearest = () => likely().find(record => record && unused.has(record) && belongsTo(set, record));
    const record = arrangement ? arrangement[position] : nearest();
    if (!record) return;
    unused.delete(record);
    choose(set, record, keepCosts);
  });
  return [...unused];
}

const splitRecordOf = ({ menuname, menuprice, category, optionSetIndex }: OrderLine): SplitRecord => ({
  name: menuname,
  price: menuprice,
  printCategory: category,
  optionSetIndex,
});

const saysSomething = (record: OrderLineExtra | null | undefined) =>
  !!record && !!(record.name || record.nameArr?.length || Number(record.price));

/** The arrangement that the line was made with; none if the menu has changed so much that its records fit no more. */
function asOrdered(sets: MarkedSet[], own: OrderLineExtra[], split: SplitRecord[], effort: SearchEffort) {
  const possible = arrangements(sets, own, split, effort).filter(arrangement => followsLinks(sets, arrangement));
  return possible.find(arrangement => hasSameTerms(sets, arrangement)) ?? possible.at(0);
}

/**
 * A line is made with one record for each set, in their order, and those that are split off leave that list.
 * These are the ways to put them back so that every record stands at a set which offers it.
 */
function arrangements(sets: MarkedSet[], own: OrderLineExtra[], split: SplitRecord[], effort: SearchEffort): Arrangement[] {
  const costOfStep = sets.reduce((sum, { items }) => sum + items.length + split.length + 1, 1);
  const complete: Arrangement[] = [];
  /** Each holds the records of the first sets, and is continued set by set. */
  const begun: Arrangement[] = [[]];
  for (let steps = 0; begun.length && steps < MOST_STEPS && effort.left > 0; steps++) {
    effort.left -= costOfStep;
    const arrangement = begun.pop()!;
    const position = arrangement.length;
    const splitLeft = split.filter(record => !arrangement.includes(record));
    if (position === sets.length) {
      if (!splitLeft.length) complete.push(arrangement);
      continue;
    }

    const splitFromHere = splitLeft.find(record => record.optionSetIndex === position);
    const nextOwn = own.at(position - (split.length - splitLeft.length));
    const nextOfUnknownSet = splitLeft.find(record => record.optionSetIndex === undefined);
    for (const record of splitFromHere ? [splitFromHere] : [nextOwn, nextOfUnknownSet]) {
      if (record && !saysSomething(record)) begun.push([...arrangement, undefined]);
      else if (record && belongsTo(sets[position], record)) begun.push([...arrangement, record]);
    }
  }
  return complete;
}

/** A set that no choice shows has no record, and a shown one that takes a single choice has one, unless all are sold out. */
function followsLinks(sets: MarkedSet[], arrangement: Arrangement): boolean {
  const copies = unmarkedSets(sets);
  const shown = followLinks(copies, (set, position) => {
    const record = arrangement[position];
    if (record) choose(set, record, false);
  });
  return copies.every((set, position) => {
    if (!shown.has(set)) return !arrangement[position];
    return !isSingleChoice(set) || selectedChoices(set).length > 0 || set.items.every(choice => choice.soldout);
  });
}

const hasSameTerms = (sets: MarkedSet[], arrangement: Arrangement) =>
  sets.every((set, position) => {
    const record = arrangement[position];
    return !record || !isSingleChoice(set) || !!choicesIn(set, record)?.every(counted => isOnTermsOf(record, counted));
  });

const ORDER_TYPES: OrderType[] = ['pickup', 'dinein', 'delivery'];

/** The choice prints where the record says, and costs that for some order type. */
const isOnTermsOf = (record: OrderLineExtra, { choice, qty }: CountedChoice) =>
  (choice.printCategory || null) === (record.printCategory || null) &&
  ORDER_TYPES.some(type => inCents(choiceCost(choice, type) * qty) === inCents(Number(record.price)));

function choose(set: MarkedSet, record: OrderLineExtra, keepCosts: boolean) {
  set.tappedLast = record;
  for (const { choice, qty, name } of choicesIn(set, record) ?? []) {
    // The line keeps the words that the guest has read.
    Object.assign(choice, { selected: true, qty: qty > 1 ? qty : undefined, name });
    if (keepCosts && isSingleChoice(set)) choice.agreedCost = (Number(record.price) || 0) / qty;
  }
}

/** Whether the record can have been made of the set's choices. */
function belongsTo(set: MarkedSet, record: OrderLineExtra): boolean {
  if (record.randomkey || record.quickoption || record.paxArr) return false;
  const isSplitOff = record.title === undefined && !!record.printCategory;
  if (isSplitOff ? !isSingleChoice(set) : !isOrWas(set, record.title)) return false;
  if (set.type) return !!set.days?.some(day => day.name === record.name);
  const choices = choicesIn(set, record);
  if (!choices || choices.length > Math.max(set.multiselect ?? 1, 1)) return false;
  return !isSplitOff || !!choices[0].choice.printCategory;
}

/** The choices that a record names; nothing unless the set offers every one of them that often. Price tells namesakes apart. */
function choicesIn(set: MarkedSet, record: OrderLineExtra): CountedChoice[] | undefined {
  const names = record.nameArr?.map((name, at) => countedName({ name, qty: record.qtyArr?.[at] })) ?? [record.name];
  const found = names.map(name => {
    const called = (namesOf: (choice: MarkedChoice) => string[]) =>
      set.items.flatMap(choice => namesOf(choice).flatMap(own => countedAs(name, own, choice) ?? []));
    const present = called(choice => [choice.name]);
    const namesakes = present.length ? present : called(formerNames);
    return namesakes.find(counted => isOnTermsOf(record, counted)) ?? namesakes.at(0);
  });
  return found.length && found.every(counted => !!counted) ? found : undefined;
}

/** How many of the choice of that name "Egg x 2" means; nothing if it means another, or more than there can be. */
function countedAs(counted: string | undefined, name: string, choice: MarkedChoice): CountedChoice | undefined {
  if (counted === name) return { choice, qty: 1, name };
  const qty = typeof counted === 'string' ? Number(counted.slice(counted.lastIndexOf(' ') + 1)) : 0;
  const isMeant = qty > 1 && qty <= (choice.duplicatable ?? 1) && countedName({ name, qty }) === counted;
  return isMeant ? { choice, qty, name } : undefined;
}
