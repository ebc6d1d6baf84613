import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type StoredTime, toDate } from '#records';
import { type List, valueAt } from './path';

type OneOrMore<Value> = Value | readonly Value[];
/** Anything but "desc" is ascending. */
type Direction = string | boolean | null | undefined;
type SortKey = string | number | boolean | undefined;

function sortKey(value: unknown): SortKey {
  if (value == null || Number.isNaN(value)) return undefined;
  return typeof value === 'object' ? toDate(value as StoredTime)?.getTime() : (value as SortKey);
}

function ascending(a: SortKey, b: SortKey): number {
  if (a === undefined || b === undefined) return Number(a === undefined) - Number(b === undefined);
  return a < b ? -1 : Number(a > b);
}

/** A sorted copy, in which equal elements keep their order. A missing value counts as the greatest. */
export function orderBy<Element>(list: List<Element>, paths: OneOrMore<string>, directions?: OneOrMore<Direction>): Element[] {
  const fields = [paths].flat().map(path => path.split('.'));
  const signs = fields.map((_, at) => ([directions].flat()[at] === 'desc' ? -1 : 1));
  return (list ?? [])
    .map(element => ({ element, keys: fields.map(path => sortKey(valueAt(element, path))) }))
    .sort((a, b) => signs.reduce((order, sign, at) => order || sign * ascending(a.keys[at], b.keys[at]), 0))
    .map(({ element }) => element);
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'orderBy' })
export class OrderByPipe implements PipeTransform {
  readonly transform = orderBy;
}

/** The sort for lists that change in place. */
@Pipe({ name: 'orderByPF', pure: false })
export class OrderByPF implements PipeTransform {
  readonly transform = orderBy;
}
