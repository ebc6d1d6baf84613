import { inject } from '@angular/core';
import { barrierTo, GlobalVarService } from '#app';
import { Database, type Held } from '#platform';
import { HOUR_MS, pictureOfShop, type Shop, type ShoplistEntry, shopPath, shopsPath, ShopStatus, userPath } from '#records';
import { askOnce, Messages, orderBy, tellFailure } from '#ui';
import { readReportShop, type ReportShop } from '../store';

/** The shop whose report is shown, and the choice of another. */
export class ShopChoice {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);

  /** Unset until it has been read. */
  shop?: ReportShop;
  /** The shop that was chosen on this page, in place of the user's own. */
  shoptofilter = '';
  shopselectTrigger = false;

  constructor(
    private readonly held: Held,
    private readonly getdata: () => Promise<void>,
  ) {}

  get shopname() {
    return this.shop?.shopdata.name ?? '';
  }

  get shopemail() {
    return this.shop?.shopdata.email;
  }

  get testfeature() {
    return this.shop?.shopdata.testfeature ?? {};
  }

  get offsetTimeHour() {
    return (this.shop?.offsetTime ?? 0) / HOUR_MS;
  }

  /** The printers where the device stands, whichever shop is on show. */
  get printer_setting() {
    return this.gv.printer_setting.length ? this.gv.printer_setting : (this.shop?.shopdata.printer_setting ?? []);
  }

  get printStatus() {
    return this.printer_setting.some(printer => printer.receipt && printer.ip);
  }

  /** Those of the user's shops that show them their sales. A staff lock is open in one shop only. */
  get shoplist() {
    const { user, unlockedShop } = this.gv;
    const shops = user?.shoplist?.filter(
      ({ shopkey, role: shopowner, permission: shopPermission }) =>
        !barrierTo('report', { ...user, shopkey, shopowner, shopPermission }, shopkey !== unlockedShop),
    );
    return shops ?? [];
  }

  /** Switches to a shop once all of it has been read, and says whether it did. Otherwise the report on show stays. */
  async setshopdata(shopkey: string) {
    try {
      this.shop = await this.held.latest('shop', readReportShop(this.db, shopkey));
      return true;
    } catch (error) {
      if (this.shop) tellFailure(this.messages, 'The shop did not load.', error);
      else console.warn('The shop did not load.', error);
      return false;
    }
  }

  /** Another device may have changed them since the page was opened, and both would go on counting each other's days anew. */
  takePresentHours() {
    const { shop, gv } = this;
    if (!shop || gv.shoptemp?.id !== shop.shopval) return;
    const resettime = Number(gv.shoptemp.data.resettime) || 0;
    if (resettime !== shop.resettime) this.shop = { ...shop, resettime };
  }

  /** For administrators: any open shop. */
  async getShoplist() {
    const reading = this.db.list<Shop>({ collection: shopsPath, where: [['status', '==', ShopStatus.open]] });
    const read = await this.held.latest('shops', reading).catch(error => tellFailure(this.messages, 'The shops did not load.', error));
    if (!read) return;
    const shops = orderBy(read, 'data.name').map(({ id, data }) => ({ label: data.name ?? id, value: id }));
    const options = [{ label: 'No filter', value: '' }, ...shops].map(option => ({
      ...option,
      checked: option.value === this.shoptofilter,
    }));
    const shopkey = await askOnce(this.held, 'shop filter', () => this.messages.choose({ options }));
    if (shopkey !== undefined) await this.shopfiltering(shopkey);
  }

  /** The empty text is the user's own shop. */
  async shopfiltering(shopkey: string) {
    if (!(await this.setshopdata(shopkey || (this.gv.user?.shopkey ?? '')))) return;
    this.shoptofilter = shopkey;
    await this.getdata();
  }

  shopSelectorToggle() {
    this.shopselectTrigger = !this.shopselectTrigger;
    if (this.shopselectTrigger) void this.getThumbnail();
  }

  selectshop({ shopkey }: ShoplistEntry) {
    this.shopselectTrigger = false;
    return this.shopfiltering(shopkey);
  }

  /** Adds pictures and positions to the user's shops, as they are stored now: a role may have changed meanwhile. */
  async getThumbnail() {
    const { db, gv } = this;
    const { user } = gv;
    const entries = user?.shoplist ?? [];
    const bare = entries.filter(({ imgthumbUrl }) => !imgthumbUrl).map(({ shopkey }) => shopkey);
    const shops = await Promise.all(bare.map(shopkey => db.get(shopPath(shopkey)).catch(() => undefined)));
    const pictures = new Map(shops.map((shop, at) => [bare[at], shop && pictureOfShop(shop)]));
    if (!user || (![...pictures.values()].some(Boolean) && entries.every(({ index }) => index != null))) return;

    await db
      .transaction(async transaction => {
        const shoplist = (await transaction.get(userPath(user.uid)))?.shoplist?.map((entry, index) => ({
          ...entry,
          index: entry.index ?? index,
          imgthumbUrl: entry.imgthumbUrl || pictures.get(entry.shopkey),
        }));
        if (shoplist) transaction.update(userPath(user.uid), { shoplist });
      })
      .catch(error => console.warn("The shops' pictures were not saved.", error));
  }
}
