import { inject, Injectable } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { CloudFunctions, Database, DeviceStorage, serverTime } from '#platform';
import { docPath, type Stamp } from '#records';
import { GUEST_CARD_MS } from '#records/payment';
import { Messages } from '#ui';

interface StoredCard {
  shopperRef: string;
  /** Where a guest's last invoice went. */
  email?: string | null;
  lastUpdateDate?: Stamp;
}

const storedCardPath = (uid: string) => docPath<StoredCard>('savePaymethod', uid);

/** The reference of the customer's card at the payment platform: with their account, or for a guest on the device. Nothing here fails. */
@Injectable({ providedIn: 'root' })
export class StoredCards {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);

  async find(): Promise<StoredCard | undefined> {
    const uid = this.gv.user?.uid;
    return (uid ? this.db.get(storedCardPath(uid)) : this.guestsCard()).catch(warn('read'));
  }

  keep({ shopperRef, email = null }: StoredCard, uid: string | null | undefined) {
    if (uid) void this.db.set(storedCardPath(uid), { lastUpdateDate: serverTime(), shopperRef }).catch(warn('kept'));
    else this.storage.save(deviceKeys.tempPMData, { createdDate: Date.now(), shopperRef, email });
  }

  forget() {
    const uid = this.gv.user?.uid;
    void this.storage.remove(deviceKeys.tempPMData).catch(warn('forgotten'));
    if (uid) void this.db.delete(storedCardPath(uid)).catch(warn('forgotten'));
  }

  async disableShopper(shopperRef: string) {
    await this.functions
      .post('/adDisableShopper', { shopperRef })
      .then(() => this.messages.toast('Card removed!', { duration: 2500 }), warn('removed at the payment platform'));
  }

  private async guestsCard() {
    const stored = await this.storage.get(deviceKeys.tempPMData);
    if (stored && Date.now() - stored.createdDate < GUEST_CARD_MS) return stored;
    if (stored) await this.storage.remove(deviceKeys.tempPMData);
    return undefined;
  }
}

const warn = (what: string) => (error: unknown) => {
  console.warn(`The stored card was not ${what}.`, error);
  return undefined;
};
