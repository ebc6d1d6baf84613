import { inject, Injectable } from '@angular/core';
import { DeviceStorage } from '#platform';
import { deviceKeys } from '../device-keys';

const FREE_TRIES = 5;
const PAUSE_MS = 60_000;

/** A guest or waiter has all evening to try four digits. So after a few wrong ones each try waits its turn, also across a reload. */
@Injectable({ providedIn: 'root' })
export class PasswordTries {
  private readonly storage = inject(DeviceStorage);
  private wrong = { count: 0, at: 0 };

  constructor() {
    void this.storage.get(deviceKeys.wrongExitCodes).then(stored => (this.wrong = stored ?? this.wrong));
  }

  /** A text says that the try does not count. */
  judge(isRight: boolean): boolean | string {
    const { count, at } = this.wrong;
    if (count >= FREE_TRIES && Math.abs(Date.now() - at) < PAUSE_MS) return 'Too many wrong passwords. Please try again in a minute.';
    this.wrong = isRight ? { count: 0, at: 0 } : { count: count + 1, at: Date.now() };
    this.storage.save(deviceKeys.wrongExitCodes, this.wrong);
    return isRight;
  }
}
