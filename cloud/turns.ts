import { AsyncLocalStorage } from 'node:async_hooks';
import { setImmediate as immediate, setTimeout as pause } from 'node:timers/promises';
import { Lines } from './lines';
import { isStranger, type Sender } from './sender';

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
/** All staff of a shop, whose owner can take on thirty accounts. It may be the only one that there is, so just what others notice counts. */
const ALL_STAFF: Terms = { ...STAFF, share: 1, inOneGoMs: 200_000 };
/** What triggers do at an approved shop. A day's thousand bookings may come in at once. */
const TRIGGERS: Terms = { ...STAFF, inOneGoMs: 300_000 };
/** What keeps everybody else waiting for longer than this counts for more: twice as long, four times as much. */
const UNNOTICED_MS = 100;
/** Each ms beyond this is remembered for a tenth of a second. Whoever has more than a few seconds of it is slow. */
const QUICK_MS = 50;
const REMEMBERED = 100;
const SLOW_MS = 5000;
const LONGEST_MEMORY_MS = 60_000;
/** Of one turn of the event loop, for the pieces of all strangers' work together: hundreds of addresses can belong to one machine. */
const STRANGERS_TURN_MS = 20;
/** A request goes through so many turns of the event loop. */
const TURNS_OF_A_REQUEST = 4;
const MOST_KEPT = 10_000;

/** One or many whose time is counted together. */
interface Worker {
  name: string;
  terms: Terms;
}

/** Milliseconds by clocks that nobody sets. */
export const stopwatch = {
  now: () => process.uptime() * 1000,
  /** Of the processor's time. */
  worked() {
    const { user, system } = process.cpuUsage();
    return (user + system) / 1000;
  },
};

/** For whom something is done. Triggers and all else that comes of it count too. */
const onBehalfOf = new AsyncLocalStorage<Worker[]>();
/** Until when each would have to rest, if nothing were allowed in one go. */
const rests = new Map<string, number>();
/** Until when it is remembered that each was slow. */
const slow = new Map<string, number>();
const lines = new Lines();
let takenByStrangers = 0;

/** The next turn of the event loop, in which others may go first. The slow begin one by one, and a till's whole request fits in between. */
export async function nextTurn() {
  const isSlow = onBehalfOf.getStore()?.some(({ name }) => (slow.get(name) ?? 0) > stopwatch.now() + SLOW_MS);
  await (isSlow ? lines.join('the slow', letOthersPass) : immediate());
  if (onBehalfOf.getStore()?.some(isOfStrangers)) await roomForStrangers();
  measure();
}

const isOfStrangers = ({ terms }: Worker) => terms === STRANGERS;

async function roomForStrangers() {
  while (takenByStrangers > STRANGERS_TURN_MS) await immediate();
}

async function letOthersPass() {
  for (let turn = 0; turn < TURNS_OF_A_REQUEST; turn++) await immediate();
}

/** Counts the time until nothing more can be done in this turn. */
function measure() {
  const workers = onBehalfOf.getStore();
  if (!workers) return;
  const [start, before] = [stopwatch.now(), stopwatch.worked()];
  process.nextTick(() => {
    const now = stopwatch.now();
    const ms = now - start;
    if (ms && workers.some(isOfStrangers)) takeFromStrangers(ms);
    // When the disk or the whole machine has stood still, that is nobody's doing.
    const weighted = ms * Math.max(1, Math.min(ms, stopwatch.worked() - before) / UNNOTICED_MS);
    for (const worker of workers) {
      addToRest(worker, weighted, now);
      if (ms > QUICK_MS) rememberSlow(worker, ms - QUICK_MS, now);
    }
    for (const kept of [rests, slow]) if (kept.size > MOST_KEPT) forgetPast(kept, now);
  });
}

function takeFromStrangers(ms: number) {
  if (!takenByStrangers) setImmediate(() => (takenByStrangers = 0));
  takenByStrangers += ms;
}

function addToRest({ name, terms: { share, inOneGoMs, longestRestMs } }: Worker, ms: number, now: number) {
  const end = Math.max(rests.get(name) ?? 0, now) + ms / share;
  rests.set(name, Math.min(end, now + inOneGoMs / share + longestRestMs));
}

function rememberSlow({ name }: Worker, ms: number, now: number) {
  const end = Math.max(slow.get(name) ?? 0, now) + ms * REMEMBERED;
  slow.set(name, Math.min(end, now + LONGEST_MEMORY_MS));
}

function forgetPast(kept: Map<string, number>, now: number) {
  for (const [name, until] of kept) if (until < now) kept.delete(name);
}

const owedBy = ({ name }: Worker) => (rests.get(name) ?? 0) - stopwatch.now();

async function rest(worker: Worker) {
  const ms = owedBy(worker) - worker.terms.inOneGoMs / worker.terms.share;
  if (ms > 0) await pause(ms, undefined, { ref: false });
}

/** Each in a turn of its own, or all that had to rest would begin at once. */
const restInLine = (worker: Worker) => lines.join(`rest of ${worker.name}`, () => nextTurn().then(() => rest(worker)));

/** Whatever is asked for: the work begins once whoever asks has rested from what they took before. */
export async function workFor<Result>(sender: Sender, work: () => Result | Promise<Result>): Promise<Result> {
  const { countedAs, uid, workplace } = sender;
  if (isStranger(sender)) {
    const strangers = { name: countedAs, terms: STRANGERS };
    await restInLine(strangers);
    await roomForStrangers();
    return counting([strangers], work);
  }
  // The platform's own tools.
  if (!uid) return work();
  const member = { name: countedAs, terms: STAFF };
  const staff = { name: `staff of ${workplace}`, terms: ALL_STAFF };
  await rest(member);
  // Nobody waits for a colleague before half of it is used up.
  if (owedBy(staff) > ALL_STAFF.inOneGoMs / 2) await restInLine(staff);
  return counting([member, staff], work);
}

/** For what others have set off, such as news of their commits. It counts only for whoever gets them. */
export const onOwnAccount = (sender: Sender, work: () => void) =>
  onBehalfOf.exit(() => turnOf(sender.countedAs).then(() => workFor(sender, work)));

/**
 * For what a trigger does at an approved shop. One request of its staff can set off hundreds of heavy runs, long before they have to rest. So
 * these count for the shop too, and it rests between them.
 */
export async function workAt<Result>(shop: string, work: () => Result | Promise<Result>): Promise<Result> {
  const triggers = { name: shop, terms: TRIGGERS };
  await rest(triggers);
  const others = (onBehalfOf.getStore() ?? []).filter(({ name }) => name !== shop);
  return counting([...others, triggers], work);
}

const counting = <Result>(workers: Worker[], work: () => Result) =>
  onBehalfOf.run(workers, () => {
    measure();
    return work();
  });

/** The addresses take turns: however much one of them asks for, one piece of its work begins in each turn of the event loop. Whoever has gone takes none. */
export const turnOf = (address: string, isGone = () => false) =>
  lines.join(`turn of ${address}`, async () => {
    if (!isGone()) await nextTurn();
  });
