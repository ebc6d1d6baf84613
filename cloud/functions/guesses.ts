import type { Allowance, Context, Limits } from './function';

type Counts = Record<string, Allowance>;

/** Counts one use under each of the `counts`, or fails and counts none. Gives the way to take them back. */
async function spendAll(limits: Limits, counts: Counts) {
  const counted: string[] = [];
  const giveBack = () => Promise.all(counted.map(what => limits.giveBack(what)));
  try {
    for (const [what, allowance] of Object.entries(counts)) {
      await limits.spend(what, allowance);
      counted.push(what);
    }
    return giveBack;
  } catch (error) {
    await giveBack();
    throw error;
  }
}

interface Judging<Found> {
  /** Whatever is found, unless told otherwise. */
  isRight?(found: Found): boolean;
  /** Tells somebody, or fails with a better reason. */
  whenUsedUp?(): Promise<unknown>;
}

/**
 * Judges a guess at a secret, and fails once there were too many wrong ones under any of the `counts`.
 * Each is counted before it is judged, or thousands sent at once would all be judged before the first counts.
 * What could not be judged does not stay counted.
 */
export async function limitGuesses<Found>(
  limits: Limits,
  counts: Counts,
  judge: () => Found | Promise<Found>,
  { isRight = Boolean, whenUsedUp }: Judging<Found> = {},
): Promise<Found> {
  const giveBack = await spendAll(limits, counts).catch(async (error: unknown) => {
    await whenUsedUp?.();
    throw error;
  });
  let isWrong = false;
  try {
    const found = await judge();
    isWrong = !isRight(found);
    return found;
  } finally {
    if (!isWrong) await giveBack();
  }
}

export const isUsedUp = (counts: Counts, { limits }: Pick<Context, 'limits'>) =>
  limitGuesses(limits, counts, () => true).then(
    () => false,
    () => true,
  );
