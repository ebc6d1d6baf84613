import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { tableorderModal } from '#ordering/discovery';
import { hasOrderedFrom, isAllSettled, movedTo, TableSessions, visitStateOf } from '#ordering/table-session';
import { Database } from '#platform';
import { isSameTable, MINUTE_MS, type Order, orderPath, shopAddress } from '#records';
import type { ShopEntry } from '../shop/entry';
import type { Ordering } from '../shop/ordering';
import type { ShopState } from '../shop/shop-state';
import { PartyMoves } from './party-moves';

const watchOf = (id: string) => `order ${id}`;

/** A guest's stay at a table: shows its orders, moves on with them, and ends when its time is up or all is paid. */
export class TableVisit {
  private readonly navCtrl = inject(NavController);
  private readonly db = inject(Database);
  private readonly sessions = inject(TableSessions);

  /** Outlives the dialog that fills it, which then opens with the last list. */
  tableorders: { list: Order[] } = { list: [] };

  /** The visit's orders by id, as far as they are known. */
  private readonly found = new Map<string, Order | undefined>();
  private table = '';
  /** Where staff have moved the guest's own orders, which may be elsewhere than the rest of his party. */
  private ordersTable: number | null = null;
  private readonly party = new PartyMoves(this.shop, table => this.moveOn(this.ordersTable ?? table));

  constructor(
    private readonly shop: ShopState,
    private readonly entry: ShopEntry,
    private readonly ordering: Ordering,
  ) {}

  get ordersOffered() {
    return this.shop.servedAtTable && !!(this.options?.displayProcess ?? true);
  }

  start() {
    const { shop } = this;
    const { member, developer } = shop.viewer;
    this.stop();
    if (this.table !== shop.scannedQR) this.tableorders = { list: [] };
    this.table = shop.scannedQR;
    if (!shop.atTable || shop.orderType !== 'dinein' || (member && !developer)) return;

    const check = () => void this.initTableorder();
    shop.held.every('closeTableorderTrigger', MINUTE_MS, check);
    shop.held.open('ordered', () => this.sessions.ordered$.subscribe(check));
    this.party.start();
    check();
  }

  /** One look at the session. */
  async initTableorder(): Promise<void> {
    const { shop, sessions, options, ordering } = this;
    const session = await shop.held.latest('session', sessions.of(shop.key));
    if (!session) return;

    const visitState = visitStateOf(session, options, new Date());
    const visitsEnd = options?.tableOrderAutoExpire || options?.tableOrderForceExpire;
    if (visitState === 'incomplete' || (visitState === 'restored' && visitsEnd)) return sessions.forget(shop.key);

    const ids = visitState === 'restored' ? [] : (session.orderkeyArr ?? []);
    this.tableorderFunc(ids);
    const orders = ids.map(id => this.found.get(id));
    if (visitState !== 'expired' && !(options?.tableOrderForceExpire && isAllSettled(orders))) {
      const table = hasOrderedFrom(shop, orders, session.orderdatas) ? movedTo(orders) : null;
      // They are read anew at each table.
      if (orders.every(Boolean)) this.ordersTable = table;
      return this.moveOn(table);
    }
    if (!ordering.cartModal) return this.goThanks();

    // The cart would stay open over the thanks page, and an order placed in it prolongs the visit.
    await shop.held.latest('session', ordering.cartModal);
    return this.initTableorder();
  }

  private async moveOn(table: number | null) {
    const { shop } = this;
    const { held, dialogs } = shop;
    if (table === null || isSameTable(table, shop.scannedQR)) return;
    const showsOrders = dialogs.isOpen(held, tableorderModal);
    dialogs.dismiss(held, tableorderModal);
    await this.entry.initHelper(String(table));
    if (showsOrders) this.openTableorder();
  }

  async goThanks() {
    const { key, qrkey, title, scanned, scannedQR: table } = this.shop;
    this.stop();
    // The code of guests who were moved, or whose table was merged, leads elsewhere.
    this.sessions.endedAt = { shopkey: key, table, qrkey: isSameTable(table, scanned?.do) ? qrkey : undefined };
    await this.navCtrl.navigateRoot(shopAddress(key, title, 'thanksvisit'), { replaceUrl: true });
  }

  openTableorder() {
    const { shop } = this;
    const inputs = {
      shopkey: shop.key,
      directorderTable: shop.scannedQR,
      displayProcess: this.options?.displayProcess,
      orders: this.tableorders,
    };
    void shop.dialogs.open(shop.held, tableorderModal, inputs);
  }

  private tableorderFunc(ids: string[]) {
    const { held } = this.shop;
    for (const id of ids.filter(id => !this.found.has(id))) {
      this.found.set(id, undefined);
      held.open(watchOf(id), () =>
        this.db.watchDoc(orderPath(id), {
          next: order => {
            this.found.set(id, order);
            void this.initTableorder();
          },
          error: error => {
            this.found.delete(id);
            console.warn('An order is not followed until the next check.', error);
          },
        }),
      );
    }
  }

  private stop() {
    this.party.stop();
    this.shop.held.release('closeTableorderTrigger', 'ordered', 'session', ...[...this.found.keys()].map(watchOf));
    this.found.clear();
  }

  private get options() {
    return this.shop.shopdata?.POS_options;
  }
}
