import { compileExpression, decide } from './compile-expression';
import { TooManyLookups } from './context';
import { functions } from './library';
import { matchPath, type Step } from './match';
import { parseRules } from './parse';
import { type Callable, type Context, type Evaluate, type Scope, withVariable } from './scope';
import { type Block, type FunctionDeclaration, type Method, type PatternSegment, RulesError } from './syntax';

/** What sets the database's rules and the file storage's apart. */
export interface Dialect {
  service: string;
  /** The functions that read documents, by name. */
  lookups: Record<string, Callable>;
}

interface Rule {
  pattern: PatternSegment[];
  methods: Method[];
  condition: Evaluate;
}

/** A rules file, checked and ready to be asked. */
export class Ruleset {
  private readonly rules: Rule[];

  constructor(source: string, dialect: Dialect) {
    this.rules = compileBlock(parseRules(source, dialect.service), [], outermostScope(dialect));
  }

  /** Any one rule that holds is enough, wherever it stands. */
  allows(method: Method, path: Step[], context: Context) {
    try {
      return this.rules.some(({ pattern, methods, condition }) => {
        const captures = methods.includes(method) && matchPath(pattern, path);
        return captures && decide(condition, { context, captures, locals: [] });
      });
    } catch (thrown) {
      if (thrown instanceof TooManyLookups) return false;
      throw thrown;
    }
  }
}

function outermostScope({ lookups }: Dialect): Scope {
  return {
    variable: name => (name === 'request' || name === 'resource' ? frame => frame.context[name] : undefined),
    callable(name) {
      const builtin = functions.get(name);
      if (builtin) return { arity: builtin.length, call: (_frame, args) => builtin(...args) };
      return Object.hasOwn(lookups, name) ? lookups[name] : undefined;
    },
  };
}

function compileBlock(block: Block, above: PatternSegment[], outer: Scope): Rule[] {
  const pattern = [...above, ...block.pattern];
  if (pattern.filter(segment => segment.kind === 'many').length > 1) throw new RulesError(block.line, 'a path has at most one {name=**}');

  const withWildcards = block.pattern.reduce(
    (scope, { kind, name }, at) => (kind === 'fixed' ? scope : withVariable(scope, name, frame => frame.captures[above.length + at])),
    outer,
  );
  const scope = withFunctions(withWildcards, block.functions);
  return [
    ...block.allows.map(({ methods, condition }) => ({ pattern, methods, condition: compileExpression(condition, scope) })),
    ...block.blocks.flatMap(inner => compileBlock(inner, pattern, scope)),
  ];
}

/** The functions of a block may call each other in any order, but never in a circle. */
function withFunctions(outer: Scope, declarations: FunctionDeclaration[]): Scope {
  const compiled = new Map<FunctionDeclaration, Callable>();
  const begun = new Set<FunctionDeclaration>();
  const scope: Scope = {
    ...outer,
    callable(name) {
      const [declaration, again] = declarations.filter(candidate => candidate.name === name);
      if (!declaration) return outer.callable(name);
      if (again) throw new RulesError(again.line, `${name}() is declared twice`);
      if (!compiled.has(declaration)) {
        if (begun.has(declaration)) throw new RulesError(declaration.line, `${name}() calls itself`);
        begun.add(declaration);
        compiled.set(declaration, compileFunction(declaration, scope));
      }
      return compiled.get(declaration);
    },
  };
  // Also those that nothing calls must be sound.
  declarations.forEach(({ name }) => scope.callable(name));
  return scope;
}

function compileFunction({ parameters, bindings, result }: FunctionDeclaration, outer: Scope): Callable {
  const localNames = [...parameters, ...bindings.map(binding => binding.name)];
  const seeing = (count: number) =>
    localNames.slice(0, count).reduce((scope, name, at) => withVariable(scope, name, frame => frame.locals[at]), outer);
  const bound = bindings.map(({ value }, at) => compileExpression(value, seeing(parameters.length + at)));
  const body = compileExpression(result, seeing(localNames.length));
  return {
    arity: parameters.length,
    call({ context, captures }, args) {
      const frame = { context, captures, locals: args };
      for (const evaluate of bound) frame.locals.push(evaluate(frame));
      return body(frame);
    },
  };
}
