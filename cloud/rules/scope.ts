import type { RuleValue } from './values';

/** What rules know of one request. */
export interface Context {
  request: RuleValue;
  resource: RuleValue;
  /** The document at a path, now or once the request is carried out; null when there is none. */
  document(path: RuleValue, when: 'stored' | 'after'): RuleValue;
}

export interface Frame {
  context: Context;
  /** What each step of the rule's `match` path has matched. */
  captures: RuleValue[];
  /** The parameters and bindings of the running function. */
  locals: RuleValue[];
}

export type Evaluate = (frame: Frame) => RuleValue;

export interface Callable {
  arity: number;
  call(frame: Frame, args: RuleValue[]): RuleValue;
}

/** The names that an expression can see. They are resolved once, when the file is loaded. */
export interface Scope {
  variable(name: string): Evaluate | undefined;
  callable(name: string): Callable | undefined;
}

export function withVariable(outer: Scope, name: string, read: Evaluate): Scope {
  return { ...outer, variable: wanted => (wanted === name ? read : outer.variable(wanted)) };
}
