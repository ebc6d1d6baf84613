import { RulesError } from './syntax';

const blank = /(?:\s|\/\/.*|\/\*[^]*?\*\/)*/y;
const token = /[A-Za-z_]\w*|\d+(?:\.\d+)?(?:[eE][+-]?\d+)?|'(?:[^'\\\n]|\\.)*'|"(?:[^"\\\n]|\\.)*"|&&|\|\||[=!<>]=|\S/y;

/** Hands out the tokens of a rules file one at a time, since only the parser knows whether a slash divides or begins a path. */
export class Scanner {
  private position = 0;
  private linesPassed = 0;

  constructor(private readonly source: string) {}

  /** The line of the next token. */
  get line() {
    return this.linesPassed + this.source.slice(this.position, this.nextStart()).split('\n').length;
  }

  /** The next token as it is written; empty at the end. */
  peek() {
    return this.textAt(this.nextStart(), token) ?? '';
  }

  next() {
    this.skipBlank();
    return this.adjacent(token) ?? '';
  }

  accept(text: string) {
    const found = this.peek() === text;
    if (found) this.next();
    return found;
  }

  expect(text: string) {
    if (!this.accept(text)) throw this.unexpected(`"${text}"`);
  }

  name() {
    if (!/^[A-Za-z_]/.test(this.peek())) throw this.unexpected('a name');
    return this.next();
  }

  skipBlank() {
    this.linesPassed = this.line - 1;
    this.position = this.nextStart();
  }

  /** Takes text that follows with no space before it, as the pieces of a path do. The pattern must be sticky. */
  adjacent(pattern: RegExp) {
    const text = this.textAt(this.position, pattern);
    this.position += text?.length ?? 0;
    return text;
  }

  unexpected(wanted: string) {
    const found = this.peek();
    return new RulesError(this.line, `expected ${wanted} but found ${found ? `"${found}"` : 'the end of the file'}`);
  }

  private nextStart() {
    return this.position + (this.textAt(this.position, blank)?.length ?? 0);
  }

  private textAt(position: number, pattern: RegExp) {
    pattern.lastIndex = position;
    return pattern.exec(this.source)?.[0];
  }
}
