import { Component, inject, Injector, type OnDestroy, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, deviceKeys, DeviceLock, OrderDestination } from '#app';
import { loadDeviceService } from '#app/devices';
import { GuestScreen } from '#app/guest-screen';
import { detailModal } from '#ordering/cart';
import { DeviceStorage, type Doc, keepWatching, type QueryResult } from '#platform';
import { findTable, isSameTable, type QrLink, qrLinksOf, type Shop, tableNickname, tableNumber } from '#records';
import { Dialogs, whileShown } from '#ui';
import { AttractScreenComponent } from './attract/attract-screen.component';
import { Cover } from './attract/cover';
import { StaffCalls } from './calls';
import { Cart } from './cart';
import { GuestTable } from './guest-table';
import { GuestMenu } from './menu/guest-menu';
import { TabletMenuComponent } from './menu/tablet-menu.component';
import { SidePanelComponent } from './side-panel/side-panel.component';
import { TableOrders } from './table-orders';

const REFRESH_PAUSE_MS = 10_000;

/**
 * The self-order tablet: a till in a guest's hands, alone at one table for weeks. So nothing is read only once:
 * what it shows is computed from the live shop, the live menu and the clock.
 */
@Component({
  selector: 'app-clienttablet',
  imports: [AttractScreenComponent, TabletMenuComponent, SidePanelComponent],
  templateUrl: './clienttablet.page.html',
  styleUrl: './clienttablet.page.scss',
  host: { '(window:resize)': 'platformResize()' },
})
export class ClienttabletPage implements OnInit, OnDestroy {
  readonly authdata = inject(AuthDataService);
  private readonly storage = inject(DeviceStorage);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);
  private readonly screen = inject(GuestScreen);
  private readonly deviceLock = inject(DeviceLock);
  private readonly injector = inject(Injector);
  private readonly destination = inject(OrderDestination);

  readonly table = new GuestTable();
  readonly menu = new GuestMenu(this.table);
  readonly cart = new Cart(this.table, this.menu);
  readonly cover = new Cover(this.table, this.cart);
  readonly orders = new TableOrders(this.table, this.menu, this.cart, this.cover);
  readonly calls = new StaffCalls(this.table);

  /** In ms. */
  refreshed = Date.now();
  /** Px; 0 leaves the menu panel what the side panel does not need. */
  panelwidth = 0;

  ngOnInit() {
    const { gv, held } = this.table;
    gv.clientTablet = true;
    held.open('screen', () => this.screen.open(shopkey => void this.findTableNumber(shopkey)));
    this.cover.setTouchToStartInterval();
  }

  /** Nothing of the table is left for the staff's own orders. */
  ngOnDestroy() {
    const { gv, held, heldForGuests, shopkey } = this.table;
    held.releaseAll();
    heldForGuests.releaseAll();
    gv.clientTablet = false;
    if (!shopkey) return;
    this.cart.clearCart();
    this.destination.choose();
    if (gv.nativeShell && gv.user) void this.authdata.initnotification();
  }

  refresh() {
    const waitMs = this.refreshed + REFRESH_PAUSE_MS - Date.now();
    if (waitMs >= 0) return this.table.presentToast(`Please retry in ${Math.max(Math.ceil(waitMs / 1000), 1)}s`);
    this.refreshed = Date.now();
    this.getData();
  }

  platformResize() {
    this.panelwidth = 0;
  }

  private async findTableNumber(shopkey: string) {
    const { gv, held } = this.table;
    const { clientTablet_number } = deviceKeys;
    const known = tableNumber(gv.clientTablet_number ?? (await held.latest('number', this.storage.get(clientTablet_number))));
    const tableno = known ?? (await this.enterCustomerTable());
    if (tableno === null) return void this.nav.navigateRoot('/home');
    // Staff may have typed another one since, in another window.
    if (known === null) this.storage.save(clientTablet_number, tableno);
    this.takeTable(shopkey, tableno);
  }

  /** A locked device has nowhere else to go, so it asks until it is told. */
  private async enterCustomerTable(): Promise<number | null> {
    const { held, messages } = this.table;
    const field = { type: 'number', label: 'Table Number', placeholder: 'Table Number', attributes: { inputmode: 'numeric' } } as const;
    const question = whileShown(held, 'table question', messages.prompt({ header: 'Enter Table Number', field, ok: 'Enter' }));
    const tableno = tableNumber(await held.latest('number', question));
    return tableno === null && this.deviceLock.screen() ? this.enterCustomerTable() : tableno;
  }

  /** Runs again when the member comes back to this shop: nothing of before stays. */
  private takeTable(shopkey: string, tableno: number) {
    const { table, authdata } = this;
    const { gv, held } = table;
    this.screen.lock('tablet', shopkey);
    Object.assign(table, { shopkey, tableno, ordersAt: tableno });
    gv.clientTablet_number = tableno;
    this.destination.choose({ directorder: true, directorderTable: tableno });
    this.cover.clientTabletLock = true;
    table.shopdata.set(undefined);
    table.storedMenu.set(undefined);
    this.cart.clearCart();
    this.cover.showAttractScreen();
    this.getData();
    this.followMerge();

    // A tablet on a guest's table must not ring for the shop.
    if (gv.nativeShell) for (const topic of [gv.user?.uid, shopkey]) if (topic) void authdata.clearfcm(topic);
    // So that it comes back locked when it loses its storage.
    loadDeviceService()
      .then(deviceService => this.injector.get(deviceService).checkDeviceInfo())
      .catch(error => console.warn('The registry learns of the lock at the next start.', error));
    void held.latest('width', this.storage.get(deviceKeys.panelsize_menu)).then(width => (this.panelwidth = width ?? 0));
    // Fetched now, so that guests can still order when the network has gone.
    detailModal.load().catch(error => console.warn('The item detail is fetched at the first tap.', error));
    import('./sending')
      .then(({ GuestOrders }) => this.injector.get(GuestOrders).staffOrders.resume())
      .catch(error => console.warn('Earlier orders are sent at the next start.', error));
  }

  /** Guests who sit at merged tables get one bill. */
  private followMerge() {
    const { table } = this;
    const { held, db, shopkey, tableno } = table;
    const isMerged = ({ data }: Doc<QrLink>) => !!data.mergeTableNo && isSameTable(data.do, tableno);
    const next = ({ docs }: QueryResult<QrLink>) => {
      const ordersAt = tableNumber(docs.find(isMerged)?.data.mergeTableNo) ?? tableno;
      if (ordersAt === table.ordersAt) return;
      table.ordersAt = ordersAt;
      this.getData();
    };
    held.open('merge', () => keepWatching(db, qrLinksOf(shopkey), { next }));
  }

  private getData() {
    const { held, shopkey } = this.table;
    held.release('day', 'orders', 'timer', 'buffet');
    held.open('shop', () => this.authdata.shop$.subscribe(shop => shop?.id === shopkey && this.applyShop(shop.data)));
    this.menu.getMenu();
    this.calls.followCall();
  }

  private applyShop(shop: Shop) {
    const { table, cart, cover } = this;
    const { held } = table;
    const cell = findTable(shop.gridSet, table.tableno);
    const party = findTable(shop.gridSet, table.ordersAt);
    if (table.shop().resettime !== shop.resettime) held.release('day', 'orders');
    table.shopdata.set(shop);

    // On a floor without this table, nobody would see its orders or answer its calls.
    const lock = cell
      ? cell.clientTabletLock || (party?.clientTabletLock === 'checkout' && 'checkout')
      : cover.clientTabletLock || !!shop.gridSet?.length;
    if (lock && !cover.clientTabletLock) cover.showAttractScreen();
    cover.clientTabletLock = lock;

    const pickup = party?.ordertype === 'takeaway' ? 'pickup' : party?.ordertype || 'dinein';
    this.destination.choose({
      directorder: true,
      pickup,
      directorderTable: table.ordersAt,
      directorderTableName: tableNickname(party?.name),
      directorderTableType: party?.ordertype || null,
    });
    if (pickup !== table.pickup()) {
      table.pickup.set(pickup);
      // An open item would go into the cart at the other type's price.
      this.dialogs.dismiss(table.heldForGuests, detailModal);
      cart.updateCart();
    }
    if (pickup !== 'dinein') cart.switchPanel('cart');

    if (!held.has('day')) this.orders.getOrder();
    table.getTableTimer();
    this.menu.followBuffet(() => this.orders.endParty());
  }
}
