import { inject, Injectable } from '@angular/core';
import { Database, DeviceClock } from '#platform';
import { isEqual, userPath, type WrongCodes } from '#records';
import { GlobalVarService } from '../global-var.service';

/** Nobody mistypes as often in a rush. Guests type at all of a shop's tablets, which may be signed in as one person. */
const FREE_TRIES = { wrongCodes: 10, wrongExitCodes: 50 };
const PAUSE_MS = 60_000;

/**
 * A waiter has all evening at home to try a shop's four digits. So after some wrong ones each try waits a minute. The count stands in the
 * person's document, as a private window or another device would start anew. It goes by the time that this page has run and by the server's
 * word, since the device's clock can be set ahead. A right entry does not end it: the waiter may have a shop of his own.
 */
@Injectable({ providedIn: 'root' })
export class PasswordTries {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly clock = inject(DeviceClock);

  /** The counts as this page saw them last, and since when. */
  private readonly seen: { [Counter in keyof typeof FREE_TRIES]?: { stored?: WrongCodes | null; since: number } } = {};

  /** A text says that the try does not count. */
  judge(isRight: boolean, counter: keyof typeof FREE_TRIES = 'wrongCodes'): boolean | string {
    const { user } = this.gv;
    if (!user) return isRight;
    const stored = user[counter];
    const [now, heard] = [performance.now(), this.clock.lastHeard()];
    const seen = this.seen[counter];
    const since = seen && isEqual(seen.stored, stored) ? seen.since : now;
    this.seen[counter] = { stored, since };

    const { count = 0, at = 0 } = stored ?? {};
    const wrong = Math.max(0, count - Math.floor(Math.max(now - since, heard - at) / PAUSE_MS));
    // What is counted without a connection goes with a private window. So a new one has but one try there, and another for each minute.
    const free = this.db.offline ? Math.max(1, Math.min(now / PAUSE_MS, FREE_TRIES[counter])) : FREE_TRIES[counter];
    if (wrong >= free) return 'Too many wrong passwords. Please try again in a minute.';
    if (isRight) return true;

    const next = (user[counter] = { count: wrong + 1, at: Math.max(heard, at) });
    this.seen[counter] = { stored: next, since: now };
    this.db.update(userPath(user.uid), { [counter]: next }).catch(error => console.warn('A wrong password was not counted.', error));
    return false;
  }
}
