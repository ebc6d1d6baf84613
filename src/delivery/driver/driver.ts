import { inject } from '@angular/core';
import { GlobalVarService, ServerTimeService } from '#app';
import { Held, Shell } from '#platform';
import type { Coordinates } from '#records';
import { Messages } from '#ui';

const SLOW_ANSWER_MS = 5000;

/** Who drives: where he is, and how he is told something. */
export class Driver {
  readonly gv = inject(GlobalVarService);
  readonly shell = inject(Shell);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 3000 } });
  private readonly serverTime = inject(ServerTimeService);
  /** What runs while the page is open. */
  readonly held = new Held();

  /** In degrees. */
  curlat: number | null = null;
  curlng: number | null = null;
  /** How far the server's clock, which stamps orders and notices, is ahead of the device's, in ms. */
  clockOffset = 0;

  get position(): Coordinates | undefined {
    return this.curlat === null || this.curlng === null ? undefined : { latitude: this.curlat, longitude: this.curlng };
  }

  async compareClocks() {
    const asked = Date.now();
    const told = await this.serverTime.getServerTime().catch(() => undefined);
    // After a slow answer nobody knows when the server looked at its clock.
    if (told && Date.now() - asked < SLOW_ANSWER_MS) this.clockOffset = told.getTime() - (asked + Date.now()) / 2;
  }
}
