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

/**
 * Keeps the latest things of each address, such as requests or sockets, and ends the oldest beyond its share. A new one is never refused:
 * else one phone on a café's network could keep its tills out.
 */
export class Latest<Thing> {
  private readonly kept = new Map<string, { amounts: Map<Thing, number>; sum: number }>();

  constructor(
    private readonly most: number,
    private readonly end: (oldest: Thing) => void,
  ) {}

  /** What is there already grows by the amount, and keeps its age. */
  add(address: string, thing: Thing, amount = 1) {
    const own = this.kept.get(address) ?? { amounts: new Map<Thing, number>(), sum: 0 };
    this.kept.set(address, own);
    own.amounts.set(thing, (own.amounts.get(thing) ?? 0) + amount);
    own.sum += amount;
    while (own.sum > this.most) {
      const [oldest] = own.amounts.keys();
      this.remove(address, oldest);
      this.end(oldest);
    }
  }

  remove(address: string, thing: Thing) {
    const own = this.kept.get(address);
    if (!own) return;
    own.sum -= own.amounts.get(thing) ?? 0;
    own.amounts.delete(thing);
    if (!own.amounts.size) this.kept.delete(address);
  }
}
