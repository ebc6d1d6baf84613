import { createHmac, timingSafeEqual } from 'node:crypto';

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const HEADER = encode({ alg: 'HS256', typ: 'JWT' });

/** Signs JSON web tokens of one purpose, and reads back only those. */
export class Signer<Claims extends object> {
  constructor(
    private readonly key: string,
    private readonly purpose: string,
  ) {}

  sign(claims: Claims): string {
    const content = `${HEADER}.${encode(claims)}`;
    return `${content}.${this.signature(content)}`;
  }

  read(token: string): Claims | undefined {
    const content = token.slice(0, token.lastIndexOf('.'));
    const given = Buffer.from(token.slice(content.length + 1));
    const expected = Buffer.from(this.signature(content));
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
    return JSON.parse(Buffer.from(content.slice(HEADER.length + 1), 'base64url').toString()) as Claims;
  }

  private signature(content: string) {
    return createHmac('sha256', `${this.purpose}:${this.key}`).update(content).digest('base64url');
  }
}
