import { uuid } from '#records';

/** The app in one tab, from its start to its end. What it notes on the device as its own, other tabs leave alone until then. */
export class AppRun {
  readonly name = `run ${uuid()}`;

  constructor() {
    // The browser frees the lock when the tab ends, however it ends.
    globalThis.navigator?.locks?.request(this.name, () => new Promise(() => undefined)).catch(error => console.warn(error));
  }

  /** Says of a run whether it still goes on in another tab. */
  async elsewhere(): Promise<(run: string | undefined) => boolean> {
    const locks = await globalThis.navigator?.locks?.query().catch(() => undefined);
    return run => run !== this.name && !!locks?.held?.some(({ name }) => name === run);
  }
}
