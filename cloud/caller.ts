import type { IncomingMessage } from 'node:http';

/** Who is asking. The owner is this machine itself (tests, seeds, functions) and has every right. */
export type Caller = { kind: 'guest' } | { kind: 'owner' } | { kind: 'user'; uid: string; claims: Record<string, unknown> };

/** Tells the caller from the value of an `Authorization` header. Throws UNAUTHENTICATED for a forged, foreign or expired token. */
export type Identify = (authorization: string | undefined, project: string, request: IncomingMessage) => Caller;
