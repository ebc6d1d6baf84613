import { inject, Injectable } from '@angular/core';
import { DeviceStorage } from '#platform';
import type { Shop, UserProfile } from '#records';
import { deviceKeys } from '../device-keys';
import { withoutCodes } from './shop-codes';

interface KnownSession {
  uid: string;
  profile: UserProfile;
  shop?: Shop;
}

/**
 * Who was signed in when the app last ran. At start the SDK checks its stored sign-in with the server, and until then it
 * serves nothing, not even its cache; on a bad line that takes up to a minute. This copy fills the screen meanwhile.
 */
@Injectable({ providedIn: 'root' })
export class LastSession {
  private readonly storage = inject(DeviceStorage);

  read() {
    return this.storage.get<KnownSession>(deviceKeys.lastSession.name);
  }

  keep({ uid, profile, shop }: KnownSession) {
    this.storage.save(deviceKeys.lastSession, { uid, profile, shop: shop && withoutCodes(shop) });
  }

  forget() {
    this.storage.remove(deviceKeys.lastSession).catch(error => console.warn('The last session stays on the device.', error));
  }
}
