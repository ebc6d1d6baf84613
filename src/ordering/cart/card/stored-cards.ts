import { inject, Injectable } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { CloudFunctions, Database, DeviceStorage, serverTime } from '#platform';
import { docPath, guestMark, type Stamp } from '#records';
import type { OrderDraft } from '#records/sale';
import { GUEST_CARD_MS } from '#records/payment';
import { Messages } from '#ui';

export interface StoredCard {
  shopperRef: string;
  /** Where a guest's last invoice went. */
  email?: string | null;
  /** The guest's `guestMark`, where the cart had asked for name and number. */
  guest?: number;
  lastUpdateDate?: Stamp;
}

/** Who is at the screen, as far as they have typed it. */
type Typed = Partial<Record<'name' | 'contact' | 'email', string | null>>;

const storedCardPath = (uid: string) => docPath<StoredCard>('savePaymethod', uid);

/** The reference of the customer's card at the payment platform: with their account, or for a guest on the device. Nothing here fails. */
@Injectable({ providedIn: 'root' })
export class StoredCards {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);

  async find(shopkey: string): Promise<StoredCard | undefined> {
    const uid = this.gv.user?.uid;
    if (await this.isOthers(shopkey)) return undefined;
    return (uid ? this.db.get(storedCardPath(uid)) : this.guestsCard()).catch(warn('read'));
  }

  async keep({ shopperRef, email = null }: StoredCard, { orderinfo: { uid, name, contact }, detail }: OrderDraft) {
    if (await this.isOthers(detail.shopkey)) return;
    if (uid) void this.db.set(storedCardPath(uid), { lastUpdateDate: serverTime(), shopperRef }).catch(warn('kept'));
    else this.storage.save(deviceKeys.tempPMData, { createdDate: Date.now(), shopperRef, email, guest: guestMark(name, contact) });
  }

  /** A hotel's tablet or a family's phone has another guest by now: a guest's card is only for who types the same details again. */
  isOf({ guest, email }: StoredCard, typed: Typed): boolean {
    if (this.gv.user?.uid) return true;
    const isSameAddress = !!email && email.toLowerCase() === typed.email?.trim().toLowerCase();
    return isSameAddress || (guest !== undefined && guest === guestMark(typed.name, typed.contact));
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

  /**
   * Whoever pays may not be who is signed in: it is the shop's own staff, perhaps on the counter's device, where each guest pays with a card
   * of his own; or a till on which somebody orders from another shop.
   */
  private async isOthers(shopkey: string) {
    return this.gv.user?.shopkey === shopkey || !!(await this.storage.get(deviceKeys.isShared));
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
