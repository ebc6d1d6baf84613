import { AsyncLocalStorage } from 'node:async_hooks';
import { setImmediate as immediate, setTimeout as pause } from 'node:timers/promises';

/** The part of the cloud's time that the strangers behind one address may take for long, and what they may take of it in one go. */
const STRANGERS_SHARE = 0.1;
const MOST_IN_ONE_GO_MS = 30_000;
/** What keeps everybody else waiting for longer than this counts for more: twice as long, four times as much. */
const UNNOTICED_MS = 100;
/** The others behind the same address wait too: they may be a café's guests. */
const LONGEST_REST_MS = 120_000;
const MOST_KEPT = 10_000;

/** The address for whose strangers something is done. Triggers and all else that comes of it count too. */
const onBehalfOf = new AsyncLocalStorage<string>();
/** Until when each of them would have to rest, if nothing were allowed in one go. */
const rests = new Map<string, number>();
const ALLOWED_MS = MOST_IN_ONE_GO_MS / STRANGERS_SHARE;

/** The next turn of the event loop, in which others may go first. */
export async function nextTurn() {
  await immediate();
  measure();
}

/** Counts the time until nothing more can be done in this turn. */
function measure() {
  const address = onBehalfOf.getStore();
  if (!address) return;
  const start = performance.now();
  process.nextTick(() => {
    const now = performance.now();
    const ms = now - start;
    const weighted = ms * Math.max(1, ms / UNNOTICED_MS);
    const end = Math.max(rests.get(address) ?? 0, now) + weighted / STRANGERS_SHARE;
    rests.set(address, Math.min(end, now + ALLOWED_MS + LONGEST_REST_MS));
    if (rests.size > MOST_KEPT) for (const [other, until] of rests) if (until < now) rests.delete(other);
  });
}

async function rest(address: string) {
  const ms = (rests.get(address) ?? 0) - performance.now() - ALLOWED_MS;
  if (ms > 0) await pause(ms, undefined, { ref: false });
}

/** Whatever is asked for: a stranger's work begins once his address has rested from what it took before. Staff never wait. */
export async function workFor<Result>(
  { address, isStranger }: { address: string; isStranger: boolean },
  work: () => Result | Promise<Result>,
): Promise<Result> {
  if (!isStranger) return work();
  await inLine(`rest of ${address}`, () => nextTurn().then(() => rest(address)));
  return onBehalfOf.run(address, () => {
    measure();
    return work();
  });
}

/** The addresses take turns: however much one of them asks for, one piece of its work begins in each turn of the event loop. */
export const turnOf = (address: string) => inLine(`turn of ${address}`, nextTurn);

const lines = new Map<string, Promise<unknown>>();

/** Begins when all is done that was given to the same line before. */
export function inLine<Result>(line: string, begin: () => Promise<Result>): Promise<Result> {
  const done = (lines.get(line) ?? Promise.resolve()).then(begin, begin);
  lines.set(line, done);
  const leave = () => lines.get(line) === done && lines.delete(line);
  done.then(leave, leave);
  return done;
}
