/** Runs work with the same key one piece after another, whatever became of the piece before. */
export class Turns {
  private readonly last = new Map<string, Promise<unknown>>();

  take<T>(key: string, work: () => Promise<T>): Promise<T> {
    const turn = (this.last.get(key) ?? Promise.resolve()).then(work, work);
    this.last.set(key, turn);
    return turn;
  }
}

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
