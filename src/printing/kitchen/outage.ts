import { pause } from '#platform';
import type { Messages, Notice } from '#ui';
import type { StaffAlerts } from '../staff-alerts';

/** Long enough for the cloud to restart, and for a walk through a dead corner. After that, people may have told the kitchen themselves. */
const PATIENCE_MS = 60_000;
const LOOK_EVERY_MS = 500;
const AWAY = 'No connection to the printers. What they have to print waits until it is back.';

/** The time in which this device has no connection: no printer can be blamed, and no answer helps. One notice says so. */
export class Outage {
  private since?: number;
  private endedAt = -Infinity;
  private notice?: Notice;

  constructor(
    private readonly messages: Messages,
    private readonly staff: StaffAlerts,
    private readonly begins: () => void,
  ) {}

  get isOn() {
    return this.since !== undefined;
  }

  /** Whether it has kept back what was due at that time. */
  hasDelayed(due: number) {
    return this.isOn || due <= this.endedAt;
  }

  tell() {
    if (!this.staff.areElsewhere) this.notice = this.messages.toast(AWAY, { position: 'top', duration: 10_000, color: 'warning' });
  }

  /** Waits a moment. False once it has gone on for too long to print what waits without asking. */
  async outwait(): Promise<boolean> {
    if (this.since === undefined) {
      this.tell();
      this.since = performance.now();
      this.begins();
    }
    if (performance.now() - this.since >= PATIENCE_MS) return false;
    await pause(LOOK_EVERY_MS);
    return true;
  }

  end() {
    if (!this.isOn) return;
    this.endedAt = performance.now();
    this.since = undefined;
    this.notice?.dismiss();
    this.notice = undefined;
  }
}
