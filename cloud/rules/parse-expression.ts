import type { Scanner } from './scanner';
import { type BinaryOperator, type Expression, RulesError } from './syntax';

/** From the loosest binding to the tightest. */
const precedence = [['||'], ['&&'], ['==', '!='], ['is'], ['in'], ['<', '<=', '>', '>='], ['+', '-'], ['*', '/', '%']];

const constants = new Map([
  ['true', true],
  ['false', false],
  ['null', null],
]);

const escapes: Record<string, string> = { n: '\n', r: '\r', t: '\t', '\\': '\\', "'": "'", '"': '"' };

export function parseExpression(scanner: Scanner): Expression {
  const condition = operation(scanner, 0);
  if (!scanner.accept('?')) return condition;
  const whenTrue = parseExpression(scanner);
  scanner.expect(':');
  return { kind: 'choice', line: condition.line, condition, whenTrue, whenFalse: parseExpression(scanner) };
}

/** Reads items with commas between them, and the bracket that closes them. */
export function itemsUntil<T>(scanner: Scanner, closing: string, item: (scanner: Scanner) => T): T[] {
  const items: T[] = [];
  while (!scanner.accept(closing)) {
    items.push(item(scanner));
    if (scanner.peek() !== closing && !scanner.accept(',')) throw scanner.unexpected(`"," or "${closing}"`);
  }
  return items;
}

function operation(scanner: Scanner, level: number): Expression {
  if (level === precedence.length) return unary(scanner);
  let left = operation(scanner, level + 1);
  while (precedence[level].includes(scanner.peek())) {
    const { line } = scanner;
    const operator = scanner.next();
    if (operator === 'is') {
      left = { kind: 'is', line, operand: left, type: scanner.name() };
    } else if (operator === '&&' || operator === '||') {
      const earlier = left.kind === 'logical' && left.operator === operator ? left.operands : [left];
      left = { kind: 'logical', line, operator, operands: [...earlier, operation(scanner, level + 1)] };
    } else {
      left = { kind: 'binary', line, operator: operator as BinaryOperator, left, right: operation(scanner, level + 1) };
    }
  }
  return left;
}

function unary(scanner: Scanner): Expression {
  const { line } = scanner;
  if (scanner.accept('!')) return { kind: 'unary', line, operator: '!', operand: unary(scanner) };
  if (scanner.accept('-')) return { kind: 'unary', line, operator: '-', operand: unary(scanner) };
  return withSuffixes(scanner, primary(scanner));
}

function withSuffixes(scanner: Scanner, target: Expression): Expression {
  const { line } = scanner;
  if (scanner.accept('[')) {
    const key = parseExpression(scanner);
    scanner.expect(']');
    return withSuffixes(scanner, { kind: 'member', line, target, key });
  }
  if (!scanner.accept('.')) return target;
  const name = scanner.name();
  return withSuffixes(
    scanner,
    scanner.accept('(')
      ? { kind: 'call', line, target, name, args: itemsUntil(scanner, ')', parseExpression) }
      : { kind: 'member', line, target, key: { kind: 'literal', line, value: name } },
  );
}

function primary(scanner: Scanner): Expression {
  const { line } = scanner;
  const text = scanner.peek();
  if (text === '/') return path(scanner);
  if (scanner.accept('(')) return untilParenthesis(scanner);
  if (scanner.accept('[')) return { kind: 'list', line, items: itemsUntil(scanner, ']', parseExpression) };
  if (scanner.accept('{')) return { kind: 'map', line, entries: itemsUntil(scanner, '}', mapEntry) };
  if (!/^(\w|['"].)/.test(text)) throw scanner.unexpected('a value');

  scanner.next();
  const value = literal(text, line);
  if (value !== undefined) return { kind: 'literal', line, value };
  if (scanner.accept('(')) return { kind: 'call', line, name: text, args: itemsUntil(scanner, ')', parseExpression) };
  return { kind: 'name', line, name: text };
}

function literal(text: string, line: number) {
  if (/^\d+$/.test(text)) return BigInt(text);
  if (/^\d/.test(text)) return Number(text);
  if (/^\w/.test(text)) return constants.get(text);
  return text.slice(1, -1).replace(/\\(.)/g, (escape, character: string) => {
    if (!escapes[character]) throw new RulesError(line, `the escape ${escape} is not supported`);
    return escapes[character];
  });
}

function untilParenthesis(scanner: Scanner) {
  const inner = parseExpression(scanner);
  scanner.expect(')');
  return inner;
}

function mapEntry(scanner: Scanner): [Expression, Expression] {
  const key = parseExpression(scanner);
  scanner.expect(':');
  return [key, parseExpression(scanner)];
}

function path(scanner: Scanner): Expression {
  const { line } = scanner;
  const segments: Expression[] = [];
  scanner.skipBlank();
  while (scanner.adjacent(/\//y)) {
    const fixed = scanner.adjacent(/[\w-]+|\(default\)/y);
    if (fixed) segments.push({ kind: 'literal', line, value: fixed });
    else if (scanner.adjacent(/\$\(/y)) segments.push(untilParenthesis(scanner));
    else throw scanner.unexpected('a path segment');
  }
  return { kind: 'path', line, segments };
}
