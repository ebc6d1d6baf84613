/** Ends a live query, a timer or a subscription. */
export type Release = () => void;

export const pause = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms));

/**
 * What a screen or service keeps running, by name. Taking a name again first releases what it held.
 * A released `wait` or `latest` never settles, so not even a `finally` behind it runs: leave no lock or spinner to one.
 */
export class Held {
  private readonly releases = new Map<string, Release>();

  /** With its owner's `DestroyRef`, everything is released when the owner goes. */
  constructor(owner?: { onDestroy(callback: () => void): unknown }) {
    owner?.onDestroy(() => this.releaseAll());
  }

  has(name: string) {
    return this.releases.has(name);
  }

  open(name: string, start: () => Release | { unsubscribe(): void }) {
    this.release(name);
    const running = start();
    this.releases.set(name, typeof running === 'function' ? running : () => running.unsubscribe());
  }

  after(name: string, ms: number, action: () => void) {
    this.open(name, () => {
      const timer = setTimeout(() => {
        this.releases.delete(name);
        action();
      }, ms);
      return () => clearTimeout(timer);
    });
  }

  every(name: string, ms: number, action: () => void) {
    this.open(name, () => {
      const timer = setInterval(action, ms);
      return () => clearInterval(timer);
    });
  }

  /** Never ends when it is released first, so what follows the wait does not happen on a screen that was left. */
  wait(name: string, ms: number): Promise<void> {
    return new Promise(resolve => this.after(name, ms, resolve));
  }

  /** The outcome of `work`, unless the name was released or taken by a newer load meanwhile: then it never ends. */
  latest<T>(name: string, work: Promise<T>): Promise<T> {
    let wanted = true;
    this.open(name, () => () => (wanted = false));
    return new Promise((resolve, reject) => {
      work.then(
        value => wanted && resolve(value),
        error => wanted && reject(error),
      );
    });
  }

  release(...names: string[]) {
    for (const name of names) {
      const release = this.releases.get(name);
      this.releases.delete(name);
      release?.();
    }
  }

  releaseAll() {
    this.release(...this.releases.keys());
  }
}
