/**
 * Keeps the latest things of each address, such as requests or channels, and ends the oldest beyond its share. A new one is never refused:
 * else one phone on a café's network could keep its tills out.
 */
export class Latest<Thing> {
  private readonly kept = new Map<string, { amounts: Map<Thing, number>; sum: number }>();
  private sumOfAll = 0;

  constructor(
    private readonly most: number,
    private readonly end: (oldest: Thing) => void,
    /** Of all addresses together, as one machine can have hundreds. Whoever has most gives way. */
    private readonly mostOfAll = Infinity,
  ) {}

  /** What is there already grows by the amount, and keeps its age. */
  add(address: string, thing: Thing, amount = 1) {
    const own = this.kept.get(address) ?? { amounts: new Map<Thing, number>(), sum: 0 };
    this.kept.set(address, own);
    own.amounts.set(thing, (own.amounts.get(thing) ?? 0) + amount);
    own.sum += amount;
    this.sumOfAll += amount;
    while (own.sum > this.most) this.endOldest(address);
    while (this.sumOfAll > this.mostOfAll) this.endOldest(this.fullest());
  }

  private endOldest(address: string) {
    const [oldest] = this.kept.get(address)!.amounts.keys();
    this.remove(address, oldest);
    this.end(oldest);
  }

  private fullest() {
    const [[address]] = [...this.kept].sort(([, one], [, other]) => other.sum - one.sum);
    return address;
  }

  /** All of it, or as much of its amount. */
  remove(address: string, thing: Thing, amount = Infinity) {
    const own = this.kept.get(address);
    const before = own?.amounts.get(thing);
    if (!own || before === undefined) return;
    const left = Math.max(0, before - amount);
    own.sum -= before - left;
    this.sumOfAll -= before - left;
    if (left) own.amounts.set(thing, left);
    else own.amounts.delete(thing);
    if (!own.amounts.size) this.kept.delete(address);
  }
}
