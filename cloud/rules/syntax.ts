// A rules file as the parser hands it on.

export type Method = 'get' | 'list' | 'create' | 'update' | 'delete';

export type BinaryOperator = '==' | '!=' | '<' | '<=' | '>' | '>=' | 'in' | '+' | '-' | '*' | '/' | '%';

export type Expression = { line: number } & (
  | { kind: 'literal'; value: null | boolean | bigint | number | string }
  | { kind: 'name'; name: string }
  | { kind: 'list'; items: Expression[] }
  | { kind: 'map'; entries: [key: Expression, value: Expression][] }
  | { kind: 'path'; segments: Expression[] }
  | { kind: 'member'; target: Expression; key: Expression }
  | { kind: 'call'; target?: Expression; name: string; args: Expression[] }
  | { kind: 'unary'; operator: '!' | '-'; operand: Expression }
  | { kind: 'binary'; operator: BinaryOperator; left: Expression; right: Expression }
  | { kind: 'logical'; operator: '&&' | '||'; operands: Expression[] }
  | { kind: 'is'; operand: Expression; type: string }
  | { kind: 'choice'; condition: Expression; whenTrue: Expression; whenFalse: Expression }
);

/** One step of a `match` path: `order`, `{id}` or `{rest=**}`. */
export interface PatternSegment {
  kind: 'fixed' | 'one' | 'many';
  name: string;
}

export interface FunctionDeclaration {
  line: number;
  name: string;
  parameters: string[];
  bindings: { name: string; value: Expression }[];
  result: Expression;
}

export interface Block {
  line: number;
  pattern: PatternSegment[];
  functions: FunctionDeclaration[];
  allows: { methods: Method[]; condition: Expression }[];
  blocks: Block[];
}

/** What is wrong with a rules file. Such a file is never used, not even in part. */
export class RulesError extends Error {
  constructor(line: number, message: string) {
    super(`line ${line}: ${message}`);
  }
}
