import { setImmediate as nextTurn } from 'node:timers/promises';
import { CloudError } from './errors';

/** Counts what each network address has of something, so that one machine cannot use up what is there for all. */
export class Shares {
  private readonly taken = new Map<string, number>();

  constructor(private readonly most: number) {}

  /** Fails if the address would have more than its share. */
  take(address: string, amount = 1) {
    const sum = (this.taken.get(address) ?? 0) + amount;
    if (sum > this.most) throw new CloudError('RESOURCE_EXHAUSTED', 'Too much is under way from your network. Try again in a moment.');
    this.taken.set(address, sum);
  }

  giveBack(address: string, amount = 1) {
    const left = (this.taken.get(address) ?? 0) - amount;
    if (left > 0) this.taken.set(address, left);
    else this.taken.delete(address);
  }
}

const lines = new Map<string, Promise<void>>();

/** The addresses take turns: however much one of them asks for, one piece of its work begins in each turn of the event loop. */
export function turnOf(address: string): Promise<void> {
  const turn = (lines.get(address) ?? Promise.resolve()).then(() => nextTurn());
  lines.set(address, turn);
  void turn.then(() => lines.get(address) === turn && lines.delete(address));
  return turn;
}
