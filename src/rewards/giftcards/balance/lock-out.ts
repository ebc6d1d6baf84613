import { inject, Injectable } from '@angular/core';
import { DeviceStorage, type StorageKey } from '#platform';
import { addDays, toDate } from '#records';

const MOST_FAILURES = 20;
const FAILURE: StorageKey<number> = { name: 'failure' };
const FAILURE_DATE: StorageKey<Date> = { name: 'failureDate' };

/** A device that has failed too many checks waits a day. What really stops guessing are the cloud's own limits. */
@Injectable({ providedIn: 'root' })
export class LockOut {
  private readonly storage = inject(DeviceStorage);

  /** The first refusal starts the day; the first one after it ends the lock-out. */
  async refuses(now: Date): Promise<boolean> {
    if (((await this.storage.get(FAILURE)) ?? 0) < MOST_FAILURES) return false;
    const since = toDate(await this.storage.get(FAILURE_DATE));
    if (!since) await this.storage.set(FAILURE_DATE, now);
    else if (now >= addDays(since, 1)) await this.clearFailureCount();
    return true;
  }

  async incrementFailureCount() {
    await this.storage.set(FAILURE, ((await this.storage.get(FAILURE)) ?? 0) + 1);
  }

  async clearFailureCount() {
    await Promise.all([this.storage.remove(FAILURE), this.storage.remove(FAILURE_DATE)]);
  }
}
