// The methods and functions that rules may call. A file that names any other is refused when it is loaded.

import { distanceKm } from '#records/geo';
import { finderIn, hasAll, includes, provenToContain, sameEntry } from './compare';
import {
  Opaque,
  asInteger,
  asList,
  asMap,
  asSet,
  asString,
  fail,
  isNumber,
  itemsOf,
  MapDiff,
  RuleMap,
  RuleSet,
  type RuleValue,
  Time,
  Unknown,
} from './values';

/** Its declared parameters are the arguments that a call must give. */
type Builtin = (...args: RuleValue[]) => RuleValue;

const millisecondsByUnit = new Map(Object.entries({ w: 604_800_000, d: 86_400_000, h: 3_600_000, m: 60_000, s: 1000, ms: 1 }));

export const functions = new Map(
  Object.entries<Builtin>({
    'duration.value': (amount, unit) =>
      new Time('duration', Number(asInteger(amount)) * (millisecondsByUnit.get(asString(unit)) ?? fail())),
    'timestamp.value': milliseconds => new Time('timestamp', Number(asInteger(milliseconds))),
    'math.abs': value => (isNumber(value) ? (value < 0 ? -value : value) : fail()),
    string: textOf,
  }),
);

/** The first parameter of each is the value that it is called on. */
export const methods = new Map(
  Object.entries<Builtin>({
    size,

    get: (map, key, fallback) => entryAt(map, Array.isArray(key) ? key : [key], fallback),
    keys: map => asMap(map).keys().sort(),
    values: map =>
      asMap(map)
        .keys()
        .sort()
        .map(key => entryAt(map, [key], null)),
    diff: (after, before) => new MapDiff(asMap(after), asMap(before)),
    addedKeys: diff => keysThatAre(diff, ['added']),
    removedKeys: diff => keysThatAre(diff, ['removed']),
    changedKeys: diff => keysThatAre(diff, ['changed']),
    unchangedKeys: diff => keysThatAre(diff, ['unchanged']),
    affectedKeys: diff => keysThatAre(diff, ['added', 'removed', 'changed']),

    hasAll: (items, wanted) => itemsOf(wanted).every(holderOf(items, wanted)) || (items instanceof Unknown && fail()),
    hasAny: (items, wanted) => itemsOf(wanted).some(holderOf(items, wanted)) || (items instanceof Unknown && fail()),
    hasOnly: (items, allowed) => hasAll(itemsOf(allowed), itemsOf(items)),
    concat: (list, more) => [...asList(list), ...asList(more)],
    removeAll: (list, unwanted) => without(asList(list), asList(unwanted)),
    join: (list, separator) => asList(list).map(textOf).join(asString(separator)),
    toSet: list => toSet(asList(list)),
    union: (set, other) => toSet([...asSet(set).items, ...asSet(other).items]),
    difference: (set, other) => new RuleSet(without(asSet(set).items, asSet(other).items)),
    intersection: (set, other) => new RuleSet(asSet(set).items.filter(item => includes(asSet(other).items, item))),

    matches: (text, pattern) => (regularExpression(`^(?:${asString(pattern)})$`) ?? fail()).test(asString(text)),
    split: (text, pattern) => asString(text).split(regularExpression(asString(pattern)) ?? fail()),
    replace: (text, pattern, by) => asString(text).replace(regularExpression(asString(pattern), 'g') ?? fail(), () => asString(by)),
    lower: text => asString(text).toLowerCase(),
    upper: text => asString(text).toUpperCase(),
    trim: text => asString(text).trim(),

    distance: (from, to) => distanceKm(asPoint(from), asPoint(to)) * 1000,
    toMillis: time => BigInt(momentOf(time)),
    month: time => BigInt(new Date(momentOf(time)).getUTCMonth() + 1),
  }),
);

const momentOf = (time: RuleValue) => (time instanceof Time && time.type === 'timestamp' ? time.milliseconds : fail());

function asPoint(value: RuleValue) {
  const [latitude, longitude] = value instanceof Opaque && value.type === 'latlng' ? value.text.split(',').map(Number) : fail();
  return { latitude, longitude };
}

/** Nothing for a faulty pattern, or for one that looks around or refers back, which the hosted service cannot do. */
export function regularExpression(pattern: string, flags = '') {
  try {
    return /\(\?<?[=!]|\\[1-9k]/.test(pattern) ? undefined : new RegExp(pattern, `u${flags}`);
  } catch {
    return undefined;
  }
}

/** A list, a map or a time has none. */
function textOf(value: RuleValue) {
  if (value !== null && typeof value === 'object') return fail();
  return Number.isInteger(value) ? (value as number).toFixed(1) : String(value);
}

function size(value: RuleValue) {
  if (typeof value === 'string') return BigInt(Array.from(value).length);
  return BigInt((value instanceof RuleMap ? value.keys() : itemsOf(value)).length);
}

function entryAt(map: RuleValue, [key, ...deeper]: RuleValue[], fallback: RuleValue): RuleValue {
  const found = map instanceof Unknown ? map.field(asString(key)) : asMap(map).get(asString(key));
  if (found === undefined) return fallback;
  return deeper.length ? entryAt(found, deeper, fallback) : found;
}

/** False also where a query leaves it open. */
const holderOf = (items: RuleValue, asked: RuleValue) =>
  items instanceof Unknown ? (item: RuleValue) => provenToContain(items, item) : finderIn(itemsOf(items), itemsOf(asked));

function without(items: RuleValue[], unwanted: RuleValue[]) {
  const isUnwanted = finderIn(unwanted, items);
  return items.filter(item => !isUnwanted(item));
}

function toSet(items: RuleValue[]) {
  // Strings, the usual case, are told apart at once, so that a long list cannot keep the process busy.
  const strings = new Set(items.filter(item => typeof item === 'string'));
  const others = items.filter(item => typeof item !== 'string');
  return new RuleSet([...strings, ...others.filter((item, at) => !includes(others.slice(0, at), item))]);
}

type Change = 'added' | 'removed' | 'changed' | 'unchanged';

function keysThatAre(diff: RuleValue, changes: Change[]) {
  if (!(diff instanceof MapDiff)) fail();
  const [before, after] = [new Set(diff.before.keys()), new Set(diff.after.keys())];
  const changeOf = (key: string): Change => {
    if (!before.has(key)) return 'added';
    if (!after.has(key)) return 'removed';
    return sameEntry(diff.before, diff.after, key) ? 'unchanged' : 'changed';
  };
  return new RuleSet([...new Set([...before, ...after])].filter(key => changes.includes(changeOf(key))));
}
