import { pause } from '../held';

const PROBE_EVERY_MS = 2000;

/**
 * Left alone, the SDK tries a lost server again after up to a minute, which is long on a shop floor.
 * This looks for the server every two seconds and reconnects the moment it is back.
 */
export class Reconnect {
  /** The last look found no server. */
  serverAway = false;
  private looking = false;
  private stopped = false;

  constructor(
    private readonly origin: string | undefined,
    private readonly reconnect: () => Promise<void>,
  ) {}

  /** Call at any sign that the server may be gone. */
  async suspect() {
    if (this.looking || !this.origin) return;
    this.looking = true;
    while (!this.stopped && !(await answers(this.origin))) {
      this.serverAway = true;
      await pause(PROBE_EVERY_MS);
    }
    const wasAway = this.serverAway;
    this.serverAway = this.looking = false;
    if (wasAway && !this.stopped) await this.reconnect();
  }

  stop() {
    this.stopped = true;
  }
}

const answers = (origin: string) =>
  fetch(origin, { method: 'HEAD', mode: 'no-cors', cache: 'no-store', signal: AbortSignal.timeout(5000) }).then(
    () => true,
    () => false,
  );
