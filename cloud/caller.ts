import type { IncomingMessage } from 'node:http';

/** Who is asking. The owner is this machine itself (tests, seeds, functions) and has every right. */
export type Caller = { kind: 'guest' } | { kind: 'owner' } | { kind: 'user'; uid: string; claims: Record<string, unknown> };

/** Tells the caller from the value of an `Authorization` header. Throws UNAUTHENTICATED for a forged, foreign or expired token. */
export type Identify = (authorization: string | undefined, project: string, request: IncomingMessage) => Caller;

/**
 * The phone number that the caller has proved to be theirs with a code. Anybody has many network addresses and accounts, but few phones: who has
 * one goes on where strangers together have used something up, counted by this number.
 */
export const phoneOf = (caller: Caller): string | undefined =>
  caller.kind === 'user' ? (caller.claims['phone_number'] as string | undefined) : undefined;
