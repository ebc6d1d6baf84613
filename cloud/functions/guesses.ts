import type { Allowance, Limits } from './function';

/**
 * Judges a guess at a secret, and fails once there were too many wrong ones under any of the `counts`.
 * Each is counted before it is judged, or thousands sent at once would all be judged before the first counts.
 * What could not be judged does not stay counted.
 */
export async function limitGuesses<Found>(
  limits: Limits,
  counts: Record<string, Allowance>,
  judge: () => Found | Promise<Found>,
): Promise<Found> {
  for (const [what, allowance] of Object.entries(counts)) await limits.spend(what, allowance);
  const giveBack = () => Promise.all(Object.keys(counts).map(what => limits.giveBack(what)));
  try {
    const found = await judge();
    if (found) await giveBack();
    return found;
  } catch (error) {
    await giveBack();
    throw error;
  }
}
