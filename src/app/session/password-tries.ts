import { inject, Injectable } from '@angular/core';
import { Database, DeviceClock, DeviceStorage } from '#platform';
import { isEqual, userPath, type WrongCodes } from '#records';
import { deviceKeys } from '../device-keys';
import { GlobalVarService } from '../global-var.service';

/**
 * Nobody mistypes as often in a rush. Guests type at all of a shop's tablets, which may be signed in as one person. So each tablet has a
 * count of its own too, or the guests of one would keep staff from unlocking the others.
 */
const FREE_TRIES = { wrongCodes: 10, wrongExitCodes: 50, device: 5 };
const PAUSE_MS = 60_000;

type Counter = keyof typeof FREE_TRIES;

/**
 * A waiter has all evening at home to try a shop's four digits, and a guest has it at his table. So after some wrong ones each try waits a
 * minute. The count stands in the person's document, as a private window or another device would start anew. It goes by the time that this
 * page has run and by the server's word, since the device's clock can be set ahead. A right entry ends only the tablet's own count: the
 * waiter may have a shop of his own.
 */
@Injectable({ providedIn: 'root' })
export class PasswordTries {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly clock = inject(DeviceClock);

  /** The counts as this page saw them last, and since when. */
  private readonly seen: { [counter in Counter]?: { stored?: WrongCodes | null; since: number } } = {};

  /** A text says that the try does not count. */
  judge(isRight: boolean, counters: Counter[] = ['wrongCodes']): boolean | string {
    if (!this.gv.user) return isRight;
    const wrong = counters.map(counter => this.wrongOf(counter));
    if (counters.some((counter, at) => wrong[at] >= this.freeOf(counter))) return 'Too many wrong passwords. Please try again in a minute.';
    if (isRight) this.storage.save(deviceKeys.wrongExitCodes, (this.gv.wrongExitCodes = null));
    else counters.forEach((counter, at) => this.keep(counter, wrong[at] + 1));
    return isRight;
  }

  private keep(counter: Counter, count: number) {
    const next = { count, at: Math.max(this.clock.lastHeard(), this.stored(counter)?.at ?? 0) };
    this.seen[counter] = { stored: next, since: performance.now() };
    if (counter === 'device') return this.storage.save(deviceKeys.wrongExitCodes, (this.gv.wrongExitCodes = next));
    const user = this.gv.user!;
    user[counter] = next;
    this.db.update(userPath(user.uid), { [counter]: next }).catch(error => console.warn('A wrong password was not counted.', error));
  }

  private stored(counter: Counter) {
    return counter === 'device' ? this.gv.wrongExitCodes : this.gv.user?.[counter];
  }

  private wrongOf(counter: Counter) {
    const stored = this.stored(counter);
    const now = performance.now();
    const seen = this.seen[counter];
    const since = seen && isEqual(seen.stored, stored) ? seen.since : now;
    this.seen[counter] = { stored, since };
    const { count = 0, at = 0 } = stored ?? {};
    return Math.max(0, count - Math.floor(Math.max(now - since, this.clock.lastHeard() - at) / PAUSE_MS));
  }

  /** What is counted without a connection goes with a private window. So a new one has but one try there, and another for each minute. */
  private freeOf(counter: Counter) {
    const free = FREE_TRIES[counter];
    return this.db.offline ? Math.max(1, Math.min(performance.now() / PAUSE_MS, free)) : free;
  }
}
