/** Keeps events with the same key a gap apart, and in the order in which they were announced. */
export class Spacing {
  private readonly last = new Map<string, number>();

  constructor(private readonly gap: number) {}

  /** When the next one may happen: at `earliest`, or a gap after the one before. */
  next(key: string, earliest: number): number {
    const time = Math.max(earliest, (this.last.get(key) ?? -Infinity) + this.gap);
    this.last.set(key, time);
    return time;
  }
}
