// Equality and order. For an unknown value they answer only what its facts prove, and otherwise have no value.

import { fail, isNumber, MapDiff, Opaque, Path, RuleMap, RuleSet, type RuleValue, Time, Unknown } from './values';

type Inequality = '<' | '<=' | '>' | '>=';

const mirrored = { '<': '>', '<=': '>=', '>': '<', '>=': '<=' } as const;
const negated = { '<': '>=', '<=': '>', '>': '<=', '>=': '<' } as const;

export function equal(left: RuleValue, right: RuleValue): boolean {
  if (left instanceof Unknown) return provenDifferent(left, right) ? false : fail();
  if (right instanceof Unknown) return equal(right, left);
  if (typeof left === 'number' || typeof right === 'number') return isNumber(left) && isNumber(right) && left >= right && left <= right;
  if (typeof left !== 'object' || left === null) return left === right;
  if (Array.isArray(left)) return Array.isArray(right) && left.length === right.length && left.every((item, at) => same(item, right[at]));
  if (left instanceof RuleMap) return right instanceof RuleMap && equalMaps(left, right);
  if (left instanceof RuleSet) return right instanceof RuleSet && hasAll(left.items, right.items) && hasAll(right.items, left.items);
  if (left instanceof Path) return right instanceof Path && equal(left.segments, right.segments);
  if (left instanceof MapDiff) return fail();
  if (left instanceof Time) return right instanceof Time && left.type === right.type && left.milliseconds === right.milliseconds;
  return right instanceof Opaque && left.type === right.type && left.text === right.text;
}

/** Like `equal`, but a stored NaN is the same as itself: a document that holds one is not changed by every write. */
export const same = (left: RuleValue, right: RuleValue) => (Number.isNaN(left) && Number.isNaN(right)) || equal(left, right);

function equalMaps(left: RuleMap, right: RuleMap) {
  const keys = left.keys();
  return keys.length === right.keys().length && keys.every(key => sameEntry(left, right, key));
}

export function sameEntry(left: RuleMap, right: RuleMap, key: string) {
  // What a write leaves alone is the stored value itself. To compare a large order's lines with themselves takes long.
  if (Object.hasOwn(left.source, key) && left.source[key] === right.source[key]) return true;
  const [one, other] = [left.get(key), right.get(key)];
  return one !== undefined && other !== undefined && same(one, other);
}

export const includes = (items: RuleValue[], wanted: RuleValue) => items.some(item => equal(item, wanted));

/** Of values that are no strings. */
const MOST_COMPARISONS = 10_000;

/** Tells which of the `asked` values a list holds. Comparing each with each would keep the process busy for minutes, given two long lists. */
export function finderIn(items: RuleValue[], asked: RuleValue[]): (value: RuleValue) => boolean {
  const strings = new Set(items.filter(item => typeof item === 'string'));
  const others = items.filter(item => typeof item !== 'string');
  if (others.length * asked.length > MOST_COMPARISONS) fail();
  return value => (typeof value === 'string' && strings.has(value)) || includes(value instanceof Unknown ? items : others, value);
}

export const hasAll = (items: RuleValue[], wanted: RuleValue[]) => wanted.every(finderIn(items, wanted));

export function ordered(left: RuleValue, operator: Inequality, right: RuleValue): boolean {
  if (left instanceof Unknown) {
    if (provenInRange(left, operator, right)) return true;
    return provenInRange(left, negated[operator], right) ? false : fail();
  }
  if (right instanceof Unknown) return ordered(right, mirrored[operator], left);

  const [one, other] = magnitudes(left, right) ?? fail();
  if (operator === '<') return one < other;
  if (operator === '>') return one > other;
  return operator === '<=' ? one <= other : one >= other;
}

/** Two values as numbers in the same order; nothing when their types have no common order. */
function magnitudes(left: RuleValue, right: RuleValue) {
  if (isNumber(left) && isNumber(right)) return [left, right];
  if (typeof left === 'string' && typeof right === 'string') return [Buffer.compare(Buffer.from(left), Buffer.from(right)), 0];
  if (left instanceof Time && right instanceof Time && left.type === right.type) return [left.milliseconds, right.milliseconds];
  return undefined;
}

function provenInRange(unknown: Unknown, operator: Inequality, limit: RuleValue) {
  return unknown.facts.some(({ relation, value }) => {
    if (relation[0] !== operator[0] || !magnitudes(value, limit)) return false;
    const leavesOutItsBound = relation === '<' || relation === '>';
    return ordered(value, operator, limit) || (leavesOutItsBound && equal(value, limit));
  });
}

function provenDifferent(unknown: Unknown, other: RuleValue) {
  // Every filter but `== null` passes over documents whose field is null or missing.
  if (other === null) return unknown.facts.length > 0 || unknown.fields.size > 0;
  if (other instanceof Unknown) return false;
  return (
    unknown.facts.some(fact => fact.relation === '!=' && equal(fact.value, other)) ||
    provenInRange(unknown, '<', other) ||
    provenInRange(unknown, '>', other)
  );
}

export const provenToContain = (unknown: Unknown, item: RuleValue) =>
  unknown.facts.some(fact => fact.relation === 'contains' && equal(fact.value, item));
