import { inject } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { Database, DeviceStorage, serverTime, within } from '#platform';
import { changedFields, isPlatformStaff, mergedRecord, shopPath, shopRolesPath, type Shop, ShopStatus, userPath } from '#records';
import { withShopJoined } from '#records/members';
import { Messages, tellFailure, tellIfQueued } from '#ui';
import type { ShopDetails } from './details';
import type { EditedShop } from './edited-shop';
import { weekOf } from './hours';
import type { HoursEditing } from './hours-editing';
import type { ShopImage } from './image';
import type { ShopPlace } from './place';
import { isShopEmail } from './shop-email';

const PATIENCE_MS = 15_000;
/** An empty field in place of a missing one is no change, and neither are other blanks. */
const WORDS = ['name', 'contact', 'email', 'shortinfo'] as const;
const NO_SERVICE = { selfdelivery: null, QRtakeaway: null, QRtable: null, clienttablet: null, onlineorder: null, booking: null };
const NO_OPTIONS = { POS_options: {}, KDS_options: {}, addorder_option: {}, cart_option: {}, shop_options: {}, clienttablet_options: {} };

/** Stores the shop as the form has it. */
export class Saving {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);

  isSaving = false;
  /** It is not the new one that the settings would show. */
  staysInShop = false;

  constructor(
    private readonly shop: EditedShop,
    private readonly details: ShopDetails,
    private readonly image: ShopImage,
    private readonly place: ShopPlace,
    private readonly hours: HoursEditing,
    private readonly leave: () => Promise<unknown>,
  ) {}

  get isComplete() {
    const { name, shortinfo, contact } = this.details;
    return (
      !!this.image.img && !!this.place.position && this.place.addressConfirmed && [name, shortinfo, contact].every(text => text.trim())
    );
  }

  async save() {
    if (!this.isComplete || this.isSaving) return;
    const { objection } = this;
    if (objection) await this.messages.alert({ ...objection, buttons: ['Ok'] });
    else await this.saveprocess();
  }

  private get objection() {
    if (!this.mayHaveName)
      return { header: 'Shop name error', message: 'Please choose a name without "Servora" and without a phone number.' };
    if (!isShopEmail(this.details.email.trim()))
      return { header: 'Email address error', message: 'Please double check the email address.' };
    return undefined;
  }

  /** Mails and texts go out in a shop's name, so the access rules refuse these. A shop that has such a name already may keep it. */
  private get mayHaveName() {
    const { name } = this.details;
    const isRefused = /servora/i.test(name) || /\d{8}/.test(name.replace(/[^\da-z]/gi, ''));
    return !isRefused || name.trim() === this.shop.stored?.name || isPlatformStaff(this.gv.user);
  }

  private async saveprocess() {
    this.isSaving = true;
    // Also a save that seems to have failed may have been stored.
    this.image.imageIsUnsaved = false;
    try {
      await (this.shop.isNew ? this.createShop() : this.updateShop());
    } catch (error) {
      this.isSaving = false;
      return tellFailure(this.messages, 'The shop was not saved.', error);
    }
    this.gv.reloadlist = true;
    await this.leave();
  }

  private get fields() {
    const { deliverable, takeawayable, dineinable } = this.shop.stored ?? {};
    return {
      ...this.details.fields,
      ...this.place.fields,
      ...this.hours.fields,
      img: this.image.img,
      imgthumb: this.image.imgthumb,
      servicestatus: { ...NO_SERVICE, delivery: deliverable || null, takeaway: takeawayable || null, dinein: dineinable || null },
    } satisfies Shop;
  }

  private get signature() {
    const { user } = this.gv;
    return { lastupdate: serverTime(), lastupdateUser: { name: user?.name ?? null, uid: user?.uid ?? '' } };
  }

  /** Writes only what differs from the shop as it was read, so that changes made elsewhere meanwhile stay. */
  private async updateShop() {
    const { shop, details, hours } = this;
    const stored = shop.stored ?? {};
    const status = hours.status === (stored.status ?? ShopStatus.pending) ? undefined : hours.status;
    const isTyped = (field: (typeof WORDS)[number]) => details[field].trim() !== String(stored[field] ?? '').trim();
    const untouched = Object.fromEntries(WORDS.filter(field => !isTyped(field)).map(field => [field, undefined]));
    const changes = { ...changedFields<Shop>(stored, { ...this.fields, ...untouched }), status, ...this.signature };
    if (changes.openhours) changes.openhours = await this.mergedWeek();
    tellIfQueued(this.messages, await shop.update(changes), 'Update applied.');
  }

  /** With what another owner has set for other days meanwhile. */
  private async mergedWeek() {
    const { stored } = this.shop;
    const shop = await this.shop.current().catch(() => stored);
    const [read, now] = [stored, shop].map(shop => weekOf(shop?.openhours));
    return this.hours.openhours.map((day, at) => mergedRecord(day, read[at], now[at]));
  }

  /** Shop, roles and owner in one commit. The form keeps its key, so a second try after a lost answer makes no second shop. */
  private async createShop() {
    const { shopkey, fromregpage } = this.shop;
    const fields = { ...this.fields, ...this.signature, lastorderTime: this.hours.lastorderTime || undefined };
    const { uid } = fields.lastupdateUser;
    // All tills are often signed in alike. They would leave the shop that they work for, in the middle of its evening.
    this.staysInShop = !!this.gv.user?.shopkey && !!(await this.storage.get(deviceKeys.isShared));
    const creation = this.db.transaction(async transaction => {
      const [earlier, user] = await Promise.all([transaction.get(shopPath(shopkey)), transaction.get(userPath(uid))]);
      if (earlier) return transaction.update(shopPath(shopkey), fields);
      transaction.set(shopPath(shopkey), {
        ...fields,
        uid,
        members: [uid],
        status: ShopStatus.pending,
        createdDate: serverTime(),
        pricelevel: null,
        itemcount: 0,
        resettime: 0,
        deliverable: true,
        takeawayable: true,
        dineinable: true,
        ...NO_OPTIONS,
      });
      transaction.set(shopRolesPath(shopkey), { [uid]: 'owner' });
      const entry = { shopkey, shopname: fields.name, role: 'owner' } as const;
      transaction.merge(userPath(uid), withShopJoined(user ?? {}, entry, { switching: !this.staysInShop }));
    });
    await within(PATIENCE_MS, creation);
    const done = fromregpage === 'adm' ? 'Shop added.' : fromregpage ? 'Your shop is uploaded.' : 'Added on the list.';
    if (this.staysInShop)
      this.messages.toast('Your shop is uploaded. To work in it, tap the picture beside your name.', { duration: 8000 });
    else this.messages.toast(done);
  }
}
