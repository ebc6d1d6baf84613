import type { PatternSegment } from './syntax';
import { Path, type RuleValue, Unknown } from './values';

/** In the path of a query: the id of any document that it may return. */
export const anyId = Symbol('any id');
/** In the path of a collection group: whatever lies above the collection. */
export const anyAncestors = Symbol('any ancestors');

export type Step = string | typeof anyId | typeof anyAncestors;

/** What each segment of the pattern matches; nothing unless the pattern covers every path that the steps stand for. */
export function matchPath(pattern: PatternSegment[], steps: Step[]): RuleValue[] | undefined {
  const captures: RuleValue[] = [];
  let at = 0;
  for (const { kind, name } of pattern) {
    if (kind === 'many') {
      const length = steps.length - pattern.length + 1;
      if (length < 0) return undefined;
      const taken = steps.slice(at, at + length);
      captures.push(taken.every(step => typeof step === 'string') ? new Path(taken) : new Unknown());
      at += length;
    } else {
      const step = steps[at++];
      if (kind === 'fixed' ? step !== name : step === anyAncestors) return undefined;
      captures.push(typeof step === 'string' ? step : new Unknown());
    }
  }
  return at === steps.length ? captures : undefined;
}
