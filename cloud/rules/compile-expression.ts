/*
 * Compiles a parsed rule expression into a closure that computes its value for one frame. Names,
 * functions, argument counts and literal patterns are checked once, while compiling, and a mistake
 * there throws a RulesError with the expression's line. compileExpression recurses over the syntax
 * tree, handing calls to compileCall and lists of operands to compileAll. While a rule runs, a
 * value that cannot be had is signalled by throwing `noValue`, which travels up through the
 * closures until decide turns it into undefined; that is how `||` and `&&` get past it.
 */
import { methods, regularExpression } from './library';
import { member, operations } from './operators';
import type { Evaluate, Frame, Scope } from './scope';
import { type Expression, RulesError } from './syntax';
import { asBoolean, asString, fail, hasType, isNumber, noValue, Path, RuleMap, type RuleValue, typeNames } from './values';

type Of<Kind extends Expression['kind']> = Extract<Expression, { kind: Kind }>;

/** A rule that asked for anything else of these would never hold here, although it may on the hosted service. */
const supportedMembers = new Map([
  ['request', ['auth', 'method', 'query', 'resource', 'time']],
  ['request.query', ['limit']],
]);

/** Turns an expression into a function, and refuses whatever it names that does not exist. */
export function compileExpression(expression: Expression, scope: Scope): Evaluate {
  const compile = (inner: Expression) => compileExpression(inner, scope);
  switch (expression.kind) {
    case 'literal':
      return () => expression.value;
    case 'name':
      // The lookup happens while compiling, so a misspelt name stops the rules from loading
      // instead of making a rule quietly fail later.
      return scope.variable(expression.name) ?? refuse(expression, `unknown name ${expression.name}`);
    case 'list':
      return compileAll(expression.items, scope);
    case 'map': {
      const entries = expression.entries.map(entry => entry.map(compile));
      return frame => RuleMap.of(Object.fromEntries(entries.map(([key, value]) => [asString(key(frame)), value(frame)])));
    }
    case 'path': {
      const segments = compileAll(expression.segments, scope);
      // flatMap lets a segment that is itself a Path contribute all its segments, while a string
      // contributes exactly one.
      return frame => new Path(segments(frame).flatMap(pathSegments));
    }
    case 'member': {
      checkMember(expression);
      const [target, key] = [expression.target, expression.key].map(compile);
      return frame => member(target(frame), key(frame));
    }
    case 'call':
      return compileCall(expression, scope);
    case 'unary': {
      const operand = compile(expression.operand);
      return expression.operator === '!' ? frame => !asBoolean(operand(frame)) : frame => negative(operand(frame));
    }
    case 'binary': {
      const [left, right] = [expression.left, expression.right].map(compile);
      const operation = operations[expression.operator];
      // Both sides are evaluated before the operation, so if either has no value, neither has the
      // result. Short-circuiting is left to the 'logical' case.
      return frame => operation(left(frame), right(frame));
    }
    case 'logical':
      // The decisive outcome is true for `||` and false for `&&`.
      return firstThatIs(expression.operator === '||', expression.operands.map(compile));
    case 'is': {
      if (!typeNames.includes(expression.type)) refuse(expression, `unknown type ${expression.type}`);
      const operand = compile(expression.operand);
      return frame => hasType(operand(frame), expression.type);
    }
    case 'choice': {
      const [condition, whenTrue, whenFalse] = [expression.condition, expression.whenTrue, expression.whenFalse].map(compile);
      // The branch not chosen is never evaluated, so it may lack a value without harm.
      return frame => (asBoolean(condition(frame)) ? whenTrue(frame) : whenFalse(frame));
    }
  }
}

/** True, false, or undefined when the condition has no value. */
export function decide(condition: Evaluate, frame: Frame) {
  try {
    return asBoolean(condition(frame));
  } catch (thrown) {
    // Other errors, such as TooManyLookups, must pass through: swallowed here, they would let a
    // later operand of `||` still allow the request.
    if (thrown === noValue) return undefined;
    throw thrown;
  }
}

/** `||` and `&&`: one decisive operand settles it, even when another has no value. */
function firstThatIs(decisive: boolean, operands: Evaluate[]): Evaluate {
  return frame => {
    // Remembers that some operand had no value. With `||`, no value then true gives true, but no
    // value then false has no value, since the unsettled operand might have decided it.
    let open = false;
    for (const operand of operands) {
      const outcome = decide(operand, frame);
      if (outcome === decisive) return decisive;
      open ||= outcome === undefined;
    }
    return open ? fail() : !decisive;
  };
}

function compileAll(expressions: Expression[], scope: Scope) {
  const compiled = expressions.map(expression => compileExpression(expression, scope));
  return (frame: Frame) => compiled.map(evaluate => evaluate(frame));
}

function compileCall(call: Of<'call'>, scope: Scope): Evaluate {
  const { target, args } = call;
  // A target that is a plain name but no variable is a namespace: `data.get('x', 0)` is a method
  // call on `data`, while `duration.value(25, 'h')` looks up the function 'duration.value'. A
  // variable of the same name takes precedence over the namespace.
  const isMethod = target && (target.kind !== 'name' || scope.variable(target.name));
  if (isMethod) return compileMethodCall(call, target, scope);

  const name = target ? `${dottedName(target)}.${call.name}` : call.name;
  const callable = scope.callable(name) ?? refuse(call, `unknown function ${name}()`);
  checkArity(call, callable.arity);
  const values = compileAll(args, scope);
  return frame => callable.call(frame, values(frame));
}

function compileMethodCall(call: Of<'call'>, target: Expression, scope: Scope): Evaluate {
  const method = methods.get(call.name) ?? refuse(call, `unknown method ${call.name}()`);
  // A method takes its target as first parameter, hence one less. `length` leaves out rest
  // parameters and those from the first default on, so the methods in the library must declare
  // theirs without either.
  checkArity(call, method.length - 1);
  const [first] = call.args;
  // A literal pattern can be tried out while compiling; one computed from data is not checked
  // here.
  if (['matches', 'replace', 'split'].includes(call.name) && first.kind === 'literal' && !regularExpression(String(first.value))) {
    refuse(call, `the pattern ${first.value} is not supported`);
  }
  const values = compileAll([target, ...call.args], scope);
  return frame => method(...values(frame));
}

function checkArity(call: Of<'call'>, arity: number) {
  if (call.args.length !== arity) refuse(call, `${call.name}() takes ${arity} argument${arity === 1 ? '' : 's'}`);
}

function checkMember(expression: Of<'member'>) {
  // The check goes by the written name: `request.foo` is refused, while `request.auth.uid` passes
  // because its target 'request.auth' has no entry. A key computed at run time is not checked.
  const supported = supportedMembers.get(dottedName(expression.target));
  if (supported && expression.key.kind === 'literal' && !supported.includes(String(expression.key.value))) {
    refuse(expression, `${dottedName(expression)} is not supported`);
  }
}

/**
 * Gives 'request.query' for that expression and an empty string for one that is no name or literal
 * member, which then matches no entry in `supportedMembers`.
 */
function dottedName(expression: Expression): string {
  if (expression.kind === 'name') return expression.name;
  return expression.kind === 'member' && expression.key.kind === 'literal'
    ? `${dottedName(expression.target)}.${expression.key.value}`
    : '';
}

/** A string is always one segment: a stored value with a slash in it must not lead a rule to another document. */
function pathSegments(value: RuleValue) {
  if (value instanceof Path) return value.segments;
  const segment = typeof value === 'bigint' ? String(value) : asString(value);
  // An empty segment has no value either, since it would shift the alternation of collections and
  // ids.
  return segment && !segment.includes('/') ? [segment] : fail();
}

const negative = (value: RuleValue) => (isNumber(value) ? -value : fail());

function refuse({ line }: Expression, reason: string): never {
  throw new RulesError(line, reason);
}
