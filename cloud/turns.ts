import { AsyncLocalStorage } from 'node:async_hooks';
import { setImmediate as immediate } from 'node:timers/promises';
import { Lines } from './lines';
import { isStranger, type Sender } from './sender';

/** Of one turn of the event loop, for the pieces of all strangers' work together: hundreds of addresses can belong to one machine. */
const STRANGERS_TURN_MS = 20;

/** Whether something is done for a stranger. Triggers and all else that comes of it count too. */
const forStranger = new AsyncLocalStorage<boolean>();
const lines = new Lines();
let takenByStrangers = 0;

/** The next turn of the event loop, in which others may go first. */
export async function nextTurn() {
  await immediate();
  if (!forStranger.getStore()) return;
  await roomForStrangers();
  measure();
}

async function roomForStrangers() {
  while (takenByStrangers > STRANGERS_TURN_MS) await immediate();
}

/** Counts the time until nothing more can be done in this turn. */
function measure() {
  const start = performance.now();
  process.nextTick(() => {
    if (!takenByStrangers) setImmediate(() => (takenByStrangers = 0));
    takenByStrangers += performance.now() - start;
  });
}

export async function workFor<Result>(sender: Sender, work: () => Result | Promise<Result>): Promise<Result> {
  if (!isStranger(sender)) return forStranger.run(false, work);
  await roomForStrangers();
  return forStranger.run(true, () => {
    measure();
    return work();
  });
}

/** For what others have set off, such as news of their commits. It counts only for whoever gets them. */
export const onOwnAccount = (sender: Sender, work: () => void) =>
  forStranger.exit(() => turnOf(sender.countedAs).then(() => workFor(sender, work)));

/** The addresses take turns: however much one of them asks for, one piece of its work begins in each turn of the event loop. Whoever has gone takes none. */
export const turnOf = (address: string, isGone = () => false) =>
  lines.join(`turn of ${address}`, async () => {
    if (!isGone()) await nextTurn();
  });
