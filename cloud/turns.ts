import { AsyncLocalStorage } from 'node:async_hooks';
import { setImmediate as immediate, setTimeout as pause } from 'node:timers/promises';

/** What one may take of the cloud's time. */
interface Terms {
  /** For long. */
  share: number;
  inOneGoMs: number;
  longestRestMs: number;
}
/** All behind one address together. They may be a café's guests, who wait for each other then. */
const STRANGERS: Terms = { share: 0.1, inOneGoMs: 30_000, longestRestMs: 120_000 };
/** Each member of an approved shop. No till and no report comes near it, but a waiter's script does, however it goes about it. */
const STAFF: Terms = { share: 0.5, inOneGoMs: 60_000, longestRestMs: 20_000 };
/** What triggers do at an approved shop. A day's thousand bookings may come in at once. */
const SHOP: Terms = { ...STAFF, inOneGoMs: 300_000 };
/** All staff of a shop, whose owner can take on thirty accounts. It may be the only one that there is, so just what others notice counts. */
const CREW: Terms = { ...STAFF, share: 1, inOneGoMs: 600_000 };
/** What keeps everybody else waiting for longer than this counts for more: twice as long, four times as much. */
const UNNOTICED_MS = 100;
const MOST_KEPT = 10_000;

interface Person {
  /** By which they are counted. */
  address: string;
  isStranger: boolean;
  isShop?: boolean;
  isCrew?: boolean;
  /** The platform's own tools have none. */
  uid?: string;
  /** The approved shop of whoever is no stranger. */
  crew?: string;
}

/** For whom something is done. Triggers and all else that comes of it count too. */
const onBehalfOf = new AsyncLocalStorage<Person[]>();
/** Until when each would have to rest, if nothing were allowed in one go. */
const rests = new Map<string, number>();

function termsFor({ isStranger, isShop, isCrew }: Person) {
  if (isCrew) return CREW;
  if (isShop) return SHOP;
  return isStranger ? STRANGERS : STAFF;
}

/** The next turn of the event loop, in which others may go first. */
export async function nextTurn() {
  await immediate();
  measure();
}

/** Counts the time until nothing more can be done in this turn. */
function measure() {
  const people = onBehalfOf.getStore();
  if (!people) return;
  const start = performance.now();
  process.nextTick(() => {
    const now = performance.now();
    const ms = now - start;
    const weighted = ms * Math.max(1, ms / UNNOTICED_MS);
    for (const person of people) {
      const { share, inOneGoMs, longestRestMs } = termsFor(person);
      const end = Math.max(rests.get(person.address) ?? 0, now) + weighted / share;
      rests.set(person.address, Math.min(end, now + inOneGoMs / share + longestRestMs));
    }
    if (rests.size > MOST_KEPT) for (const [other, until] of rests) if (until < now) rests.delete(other);
  });
}

async function rest(person: Person) {
  const { share, inOneGoMs } = termsFor(person);
  const ms = (rests.get(person.address) ?? 0) - performance.now() - inOneGoMs / share;
  if (ms > 0) await pause(ms, undefined, { ref: false });
}

/** Whatever is asked for: the work begins once whoever asks has rested from what they took before. */
export async function workFor<Result>(person: Person, work: () => Result | Promise<Result>): Promise<Result> {
  if (person.isStranger) await inLine(`rest of ${person.address}`, () => nextTurn().then(() => rest(person)));
  else if (person.uid) return rest(person).then(() => workInCrew(person, work));
  else return work();
  return counting([person], work);
}

async function workInCrew<Result>(person: Person, work: () => Result | Promise<Result>) {
  const crew = { address: `crew of ${person.crew}`, isStranger: false, isCrew: true };
  // Nobody waits for a colleague before half of it is used up.
  const isTired = () => (rests.get(crew.address) ?? 0) - performance.now() > CREW.inOneGoMs / 2;
  await inLine(`rest of ${crew.address}`, async () => isTired() && nextTurn().then(() => rest(crew)));
  return counting([person, crew], work);
}

/**
 * For what a trigger does at an approved shop. One request of its staff can set off hundreds of heavy runs, long before they have to rest. So
 * these count for the shop too, and it rests between them.
 */
export async function workAt<Result>(shop: string, work: () => Result | Promise<Result>): Promise<Result> {
  const line = { address: shop, isStranger: false, isShop: true };
  await rest(line);
  const others = (onBehalfOf.getStore() ?? []).filter(({ address }) => address !== shop);
  return counting([...others, line], work);
}

const counting = <Result>(people: Person[], work: () => Result) =>
  onBehalfOf.run(people, () => {
    measure();
    return work();
  });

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
