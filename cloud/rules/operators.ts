import { fitsInteger } from '../firestore/values';
import { equal, includes, ordered, provenToContain } from './compare';
import type { BinaryOperator } from './syntax';
import { asInteger, asMap, asString, fail, isNumber, itemsOf, Path, RuleMap, type RuleValue, Time, Unknown } from './values';

type Operation = (left: RuleValue, right: RuleValue) => RuleValue;

/** Whole numbers stay whole; with a float on either side, both count as floats. */
const arithmetic =
  (whole: (left: bigint, right: bigint) => bigint, float: (left: number, right: number) => number): Operation =>
  (left, right) => {
    if (typeof left === 'bigint' && typeof right === 'bigint') return within64Bits(whole(left, right));
    return isNumber(left) && isNumber(right) ? float(Number(left), Number(right)) : fail();
  };

const within64Bits = (value: bigint) => (fitsInteger(value) ? value : fail());

// prettier-ignore
const numeric = {
  '+': arithmetic((a, b) => a + b, (a, b) => a + b),
  '-': arithmetic((a, b) => a - b, (a, b) => a - b),
  '*': arithmetic((a, b) => a * b, (a, b) => a * b),
  '/': arithmetic((a, b) => a / (b || fail()), (a, b) => a / b),
  '%': arithmetic((a, b) => a % (b || fail()), (a, b) => a % b),
};

function add(left: RuleValue, right: RuleValue) {
  if (typeof left === 'string') return left + asString(right);
  if (!(left instanceof Time && right instanceof Time)) return numeric['+'](left, right);
  if (left.type === 'timestamp' && right.type === 'timestamp') fail();
  return new Time(left.type === right.type ? 'duration' : 'timestamp', left.milliseconds + right.milliseconds);
}

function subtract(left: RuleValue, right: RuleValue) {
  if (!(left instanceof Time && right instanceof Time)) return numeric['-'](left, right);
  if (left.type === 'duration' && right.type === 'timestamp') fail();
  return new Time(left.type === right.type ? 'duration' : 'timestamp', left.milliseconds - right.milliseconds);
}

function isIn(item: RuleValue, collection: RuleValue) {
  if (collection instanceof RuleMap) return collection.get(asString(item)) !== undefined;
  if (!(collection instanceof Unknown)) return includes(itemsOf(collection), item);
  return provenToContain(collection, item) || collection.fields.has(asString(item)) || fail();
}

export const operations: Record<BinaryOperator, Operation> = {
  ...numeric,
  '+': add,
  '-': subtract,
  '==': equal,
  '!=': (left, right) => !equal(left, right),
  '<': (left, right) => ordered(left, '<', right),
  '<=': (left, right) => ordered(left, '<=', right),
  '>': (left, right) => ordered(left, '>', right),
  '>=': (left, right) => ordered(left, '>=', right),
  in: isIn,
};

/** `target.key` and `target[key]`. */
export function member(target: RuleValue, key: RuleValue): RuleValue {
  if (target instanceof Unknown) return target.field(asString(key));
  const sequence = target instanceof Path ? target.segments : target;
  const found = Array.isArray(sequence) ? sequence[Number(asInteger(key))] : asMap(target).get(asString(key));
  return found === undefined ? fail() : found;
}
