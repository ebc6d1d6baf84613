import { Injectable, NgZone, type OnDestroy, signal } from '@angular/core';
import { Database } from '#platform';
import { Ticker } from '#ui/clock';

/** Every start reads from the device first, which is no trouble. */
const GRACE_SECONDS = 2;
const LOOK_EVERY_SECONDS = 4;

/** Whether a screen still hears of new orders. A till or a kitchen that has gone deaf would otherwise look like a quiet evening. */
@Injectable()
export class Connection implements OnDestroy {
  readonly isLost = signal(false);
  private readonly stalled = new Set<string>();
  private secondsLost = 0;
  private ticks = 0;
  private readonly release: () => void;

  constructor(
    private readonly db: Database,
    ticker: Ticker,
    private readonly zone: NgZone,
  ) {
    this.release = ticker.onTick(() => this.tick());
  }

  note(feed: string, isLive: boolean) {
    this.stalled[isLive ? 'delete' : 'add'](feed);
  }

  ngOnDestroy() {
    this.release();
  }

  private tick() {
    if (++this.ticks % LOOK_EVERY_SECONDS === 0) this.db.lookForServer();
    this.secondsLost = this.db.offline || this.stalled.size ? this.secondsLost + 1 : 0;
    const isLost = this.secondsLost > GRACE_SECONDS;
    if (isLost !== this.isLost()) this.zone.run(() => this.isLost.set(isLost));
  }
}
