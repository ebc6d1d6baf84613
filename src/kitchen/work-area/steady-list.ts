import { Steady } from './steady';

/** A write is answered a moment before the feed shows it. */
const FEED_LAG_MS = 100;

/** A live list whose entries are tapped away. One that has gone keeps its place, without effect, until the fingers have left. */
export class SteadyList<Entry extends { key: string }> {
  private readonly steady = new Steady<Entry>();
  private wanted: Entry[] = [];
  private listed = new Set<string>();
  private readonly leaving = new Set<string>();

  get shown() {
    return this.steady.shown;
  }

  follow(entries: Entry[]) {
    if (entries === this.wanted) return;
    this.wanted = entries;
    this.listed = new Set(entries.map(({ key }) => key));
    for (const key of this.leaving) if (!this.listed.has(key)) this.leaving.delete(key);
    this.steady.arrange(entries, performance.now());
  }

  hold() {
    this.steady.isHeld = true;
  }

  letGo() {
    this.steady.isHeld = false;
    this.steady.arrange(this.wanted, performance.now());
  }

  isGone({ key }: Entry) {
    return this.leaving.has(key) || !this.listed.has(key);
  }

  /** False for a tap on what has gone, or has only just slid under the finger. */
  takesTap(entry: Entry) {
    return !this.isGone(entry) && !this.steady.hasJustMoved(entry.key, performance.now());
  }

  /** Shows an entry as gone at once. It is back if it is still listed after the write. */
  async tapAway({ key }: Entry, write: Promise<unknown>) {
    this.leaving.add(key);
    await write;
    setTimeout(() => this.leaving.delete(key), FEED_LAG_MS);
  }
}
