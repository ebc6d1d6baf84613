import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, deviceKeys, KeptCart, OrderDestination } from '#app';
import { CartLines } from '#ordering/cart';
import { Database, DeviceStorage } from '#platform';
import {
  describeTable,
  docIn,
  isApproved,
  isSameTable,
  type OrderType,
  orderTypeNames,
  type Shop,
  tableNumber,
  tableTimersPath,
  windowsOf,
} from '#records';
import { askOnce, whileShown } from '#ui';
import type { ShopMenu } from './menu/shop-menu';
import { ShopReader } from './reader';
import { type ShopState, TAKEAWAY, USUAL_PAX } from './shop-state';

/** What stands in for a type that the shop does not take. Nobody is put on delivery without choosing it. */
const standIns: Record<OrderType, OrderType[]> = { delivery: ['pickup', 'dinein'], pickup: ['dinein'], dinein: ['pickup'] };

const CART_GOES = { header: 'Your cart items will be cleared', message: 'Do you want to change order type?', ok: 'Change' };

/**
 * A table value is a number or "takeaway", and may go on with "?ordercode=0412" on a printed link. Anything else is no table, such as the "no" of a
 * whole shop's check-in link: whoever sends out a link could have a restaurant's page say what he likes.
 */
function readTableValue(value: string | number): { table: string; ordercode: string | null } {
  const [table, query] = String(value).split('?');
  const isTable = table === TAKEAWAY || tableNumber(table) !== null;
  return { table: isTable ? table : '', ordercode: new URLSearchParams(query).get('ordercode') };
}

/** Enters the shop: takes the guest's table and order type, and reads the shop and its menu for them. */
export class ShopEntry {
  private readonly activatedRoute = inject(ActivatedRoute);
  private readonly navCtrl = inject(NavController);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly cartLines = inject(CartLines);
  private readonly destination = inject(OrderDestination);
  private readonly kept = inject(KeptCart);
  private readonly reader = new ShopReader(this.shop);

  constructor(
    private readonly shop: ShopState,
    private readonly menu: ShopMenu,
    /** The shop has been read and the table is known: at the entry, and after each change of order type or link. */
    private readonly entered: () => void,
    private readonly menuShown: () => void,
  ) {}

  /** Makes this visit the one that the item detail and the cart order for. Nothing of an earlier visit stays. */
  initHelper(tableValue: string) {
    this.takeTable(tableValue);
    return this.getshopinfo();
  }

  private takeTable(value: string) {
    const { shop } = this;
    const { gv } = shop;
    const { table, ordercode } = readTableValue(value);
    shop.scannedQR = table;
    shop.linkedTable = readTableValue(shop.scannedQRObj?.do ?? shop.do).table;
    this.destination.choose({
      pickup: !table ? gv.pickup : table === TAKEAWAY ? 'pickup' : 'dinein',
      directorderTable: table || null,
      directorderMoved: !!table && !isSameTable(table, shop.linkedTable),
      qrkey: shop.qrkey,
    });
    gv.cartcustom = shop.scanned?.custom ?? null;
    if (!table) return;

    gv.tableorderShopkey = shop.key;
    gv.tableorderShoptit = shop.title;
    const code = ordercode ?? this.activatedRoute.snapshot.queryParamMap.get('ordercode');
    if (code) this.storage.save(deviceKeys.ordercode, { shopid: shop.key, code });
  }

  /** A later load takes over from this one, whose answers are then dropped. */
  async getshopinfo() {
    const { shop, reader } = this;
    const { gv, held } = shop;
    held.release('menu', 'menuCopy', 'flexgroupcatsnap', 'pax', 'limittimeLiveCheckInterval');
    shop.startLoading();

    // Asked for at once, as every round trip counts on a phone. Its failure is heard when its turn comes.
    const menu = reader.menu();
    menu.catch(() => undefined);

    const reading = Promise.all([reader.shop(), this.destination.storedType(), this.authdata.knownUser()]);
    const answers = await held.latest('shop', reading).catch(error => shop.fail('unreadable', error));
    if (!answers) return;
    const [document, storedType] = answers;
    if (!document) return shop.fail('missing');
    if (shop.do && shop.atTable && document.POS_options?.blockTableOrderUrl) return this.refuseEntry();

    this.destination.change({ pickup: gv.pickup ?? storedType ?? 'pickup' });
    this.takeShop(document);
    this.reOrdertype();
    this.menu.takeGroups();
    this.watchTable();
    this.entered();
    await this.getmenu(menu);
  }

  /** After the shop's own people have changed it. Nobody has entered, so nothing pops up. */
  async refreshShop() {
    const { shop } = this;
    const document = await shop.held.latest('shop', this.reader.shop()).catch(error => shop.fail('unreadable', error));
    if (!document) return;
    this.takeShop(document);
    this.menu.takeGroups();
    await this.getmenu();
  }

  /** A list that is on the screen stays there meanwhile: drawing hundreds of dishes anew after each edit takes seconds. */
  private async getmenu(reading = this.reader.menu()) {
    const { shop, menu } = this;
    const documents = await shop.held.latest('menu', reading).catch(error => shop.fail('unreadable', error));
    if (!documents) return;
    if (shop.viewer.member || shop.viewer.admin) this.reader.keepCopy();
    menu.showMenu(documents);
    shop.loading = false;
    shop.failure = undefined;
    menu.limittimeLiveChecker();
    this.menuShown();
  }

  private takeShop(document: Shop) {
    const { shop } = this;
    const { gv } = shop;
    shop.shopdata = document;
    shop.title = document.name ?? '';
    shop.limittime = windowsOf(document);
    shop.checkOpen();

    const table = describeTable(document.gridSet, shop.scannedQR);
    if (shop.scannedQR) gv.tableorderShoptit ||= shop.title;
    this.destination.change({ directorderTableName: table.name, directorderTableType: table.type });
    const asksForNumber = !gv.user && shop.atTable && table.type === 'dinein' && isApproved(document);
    shop.tableOrderCustomerInfo = (asksForNumber && document.POS_options?.tableOrderCustomerInfo) || 0;
  }

  private async refuseEntry() {
    const { shop } = this;
    shop.fail('refused');
    this.destination.choose();
    const alert = shop.messages.alert({
      header: 'Wrong Access',
      message: 'Please access it with scanning table order QR code',
      backdropDismiss: false,
      buttons: ['Home'],
    });
    if (await whileShown(shop.held, 'refusal', alert)) await this.navCtrl.navigateRoot('/home');
  }

  /** The small records that staff change while the guests sit at their table. */
  watchTable() {
    const { shop } = this;
    if (!shop.atTable) return;
    const { useTablePax, testfeature } = shop.shopdata ?? {};
    if (shop.facts.useFlexGroupCat) this.menu.watchBuffet();
    if (!(useTablePax || testfeature?.tablePax || testfeature?.tableTimer)) return;
    shop.held.open('pax', () =>
      this.db.watchDoc(docIn(tableTimersPath(shop.key), shop.scannedQR), {
        next: timer => {
          shop.pax = timer?.pax || USUAL_PAX;
          // Staff have counted the guests.
          if (timer?.pax && this.kept.form.pax) this.kept.type({ pax: undefined });
        },
        error: error => console.warn('The guest count stays as it is.', error),
      }),
    );
  }

  async changeOrdertype(type: OrderType) {
    const { shop, cartLines } = this;
    if (!shop.accepts(type) || type === shop.orderType) return;
    if (cartLines.lines.length) {
      if (!(await askOnce(shop.held, 'typeQuestion', () => shop.messages.confirm(CART_GOES)))) return;
      cartLines.removeAll();
    }
    this.destination.setOrderType(type);
    await this.getshopinfo();
  }

  /** Runs before the menu is filtered, so an automatic change needs no second load. */
  private reOrdertype() {
    const { shop } = this;
    if (shop.scannedQR === TAKEAWAY && !shop.accepts('pickup')) shop.presentLoading("It's not available takeaway order", 5000);
    if (shop.scannedQR || shop.accepts(shop.orderType)) return;

    const type = standIns[shop.orderType].find(other => shop.accepts(other));
    if (!type) return;
    this.destination.setOrderType(type);
    shop.held.after('typeToast', 1000, () => shop.presentToast(`Now your order type is ${orderTypeNames[shop.orderType]}`));
  }
}
