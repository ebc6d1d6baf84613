import { CloudError } from './errors';
import type { Allowance } from './functions/function';

const MOST_KEYS = 10_000;

/** `ends` are the moments at which the uses stop counting. Throws when the allowance is spent. */
export function withOneMore(ends: number[], { times, minutes }: Allowance, now: number): number[] {
  const counting = ends.filter(end => end > now);
  if (counting.length >= times) {
    throw new CloudError('RESOURCE_EXHAUSTED', `Too many attempts. Try again in ${Math.ceil((counting[0] - now) / 1000)} seconds.`);
  }
  return [...counting, now + minutes * 60_000];
}

/** Counts what must not happen too often: guesses, text messages, mails. */
export class Limits {
  /** For each key, the moments at which its uses stop counting. */
  private readonly uses = new Map<string, number[]>();

  /** Counts one use, or refuses it when the allowance is spent. */
  spend(key: string, allowance: Allowance, now = Date.now()) {
    const ends = withOneMore(this.uses.get(key) ?? [], allowance, now);
    if (!this.uses.has(key) && this.uses.size >= MOST_KEYS) this.makeRoom(now);
    this.uses.set(key, ends);
  }

  giveBack(key: string) {
    this.uses.get(key)?.pop();
  }

  forget(key: string) {
    this.uses.delete(key);
  }

  /** Drops the half of the keys that is used least, so that a flood of new keys neither lifts a block nor locks others out. */
  private makeRoom(now: number) {
    const counts = [...this.uses].map(([key, ends]) => ({ key, count: ends.filter(end => end > now).length }));
    for (const { key } of counts.sort((a, b) => a.count - b.count).slice(0, MOST_KEYS / 2)) this.uses.delete(key);
  }
}
