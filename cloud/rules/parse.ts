import { itemsUntil, parseExpression } from './parse-expression';
import { Scanner } from './scanner';
import { type Block, type FunctionDeclaration, type Method, type PatternSegment, RulesError } from './syntax';

const methodsByName = new Map<string, Method[]>([
  ['read', ['get', 'list']],
  ['write', ['create', 'update', 'delete']],
  ...(['get', 'list', 'create', 'update', 'delete'] as const).map((method): [string, Method[]] => [method, [method]]),
]);

/** Reads a rules file for the named service, such as `cloud.firestore`. */
export function parseRules(source: string, service: string): Block {
  const scanner = new Scanner(source);
  scanner.expect('rules_version');
  scanner.expect('=');
  if (!scanner.accept('"2"')) scanner.expect("'2'");
  scanner.accept(';');

  scanner.expect('service');
  service.split(/(\.)/).forEach(piece => scanner.expect(piece));
  const root = block(scanner, []);
  if (scanner.peek()) throw scanner.unexpected('the end of the file');
  return root;
}

function block(scanner: Scanner, pattern: PatternSegment[]): Block {
  const found: Block = { line: scanner.line, pattern, functions: [], allows: [], blocks: [] };
  scanner.expect('{');
  while (!scanner.accept('}')) {
    if (scanner.accept('match')) found.blocks.push(block(scanner, matchPattern(scanner)));
    else if (scanner.accept('function')) found.functions.push(declaration(scanner));
    else if (pattern.length && scanner.accept('allow')) found.allows.push(allow(scanner));
    else throw scanner.unexpected(pattern.length ? '"match", "function", "allow" or "}"' : '"match", "function" or "}"');
  }
  return found;
}

function matchPattern(scanner: Scanner): PatternSegment[] {
  const pattern: PatternSegment[] = [];
  scanner.skipBlank();
  while (scanner.adjacent(/\//y)) {
    const text = scanner.adjacent(/[\w.-]+|\{\w+(=\*\*)?\}/y);
    if (!text) throw scanner.unexpected('a path segment');
    if (text.endsWith('=**}')) pattern.push({ kind: 'many', name: text.slice(1, -4) });
    else if (text.endsWith('}')) pattern.push({ kind: 'one', name: text.slice(1, -1) });
    else pattern.push({ kind: 'fixed', name: text });
  }
  if (!pattern.length) throw scanner.unexpected('a path');
  return pattern;
}

function allow(scanner: Scanner): Block['allows'][number] {
  const methods: Method[] = [];
  do {
    const named = methodsByName.get(scanner.peek());
    if (!named) throw scanner.unexpected([...methodsByName.keys()].join(', '));
    methods.push(...named);
    scanner.next();
  } while (scanner.accept(','));

  if (scanner.accept(';')) return { methods, condition: { kind: 'literal', line: scanner.line, value: true } };
  scanner.expect(':');
  scanner.expect('if');
  const condition = parseExpression(scanner);
  scanner.accept(';');
  return { methods, condition };
}

function declaration(scanner: Scanner): FunctionDeclaration {
  const { line } = scanner;
  const name = scanner.name();
  scanner.expect('(');
  const parameters = itemsUntil(scanner, ')', () => scanner.name());
  scanner.expect('{');

  const bindings: FunctionDeclaration['bindings'] = [];
  while (scanner.accept('let')) {
    const bound = scanner.name();
    scanner.expect('=');
    bindings.push({ name: bound, value: parseExpression(scanner) });
    scanner.expect(';');
  }
  scanner.expect('return');
  const result = parseExpression(scanner);
  scanner.accept(';');
  scanner.expect('}');

  if (parameters.length > 7 || bindings.length > 10) throw new RulesError(line, 'a function has at most 7 parameters and 10 bindings');
  return { line, name, parameters, bindings, result };
}
