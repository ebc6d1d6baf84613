import { pause } from '../held';
import { answers } from '../patience';

const PROBE_EVERY_MS = 2000;

/**
 * Left alone, the SDK tries a lost server again after up to a minute, which is long on a shop floor.
 * This looks for the server every two seconds and reconnects the moment it is back.
 */
export class Reconnect {
  /** The last look found no server, and nothing has been heard of it since. */
  serverAway = false;
  private looking = false;
  /** How often the SDK has found the server by itself. */
  private answered = 0;
  private stopped = false;

  constructor(
    private readonly origin: string | undefined,
    private readonly reconnect: () => Promise<void>,
  ) {}

  /** Call at any sign that the server may be gone. */
  async suspect() {
    if (this.looking || !this.origin) return;
    this.looking = true;
    let wasAway = false;
    for (let { answered } = this; !this.stopped && !(await answers(this.origin)); { answered } = this) {
      wasAway = true;
      this.serverAway = answered === this.answered;
      await pause(PROBE_EVERY_MS);
    }
    this.serverAway = this.looking = false;
    if (wasAway && !this.stopped) await this.reconnect();
  }

  /** Call when the SDK has found the server, which it may do before the next look, or during one that fails. */
  heard() {
    this.serverAway = false;
    this.answered++;
  }

  stop() {
    this.stopped = true;
  }
}
