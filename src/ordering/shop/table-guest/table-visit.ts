import { tableorderModal } from '#ordering/discovery';
import { isAllSettled, movedTo, visitStateOf } from '#ordering/table-session';
import { isSameTable, type Order, orderPath, shopAddress } from '#records';
import type { ShopPage } from '../shop/shop.page';

const CHECK_EVERY_MS = 60_000;

const watchOf = (id: string) => `order ${id}`;

/** A guest's stay at a table: shows its orders, moves on with them, and ends when its time is up or all is paid. */
export class TableVisit {
  /** Outlives the dialog that fills it, which then opens with the last list. */
  tableorders: { list: Order[] } = { list: [] };

  /** The visit's orders by id, as far as they are known. */
  private readonly found = new Map<string, Order | undefined>();
  private table = '';

  constructor(private readonly page: ShopPage) {}

  get ordersOffered() {
    return this.page.servedAtTable && !!(this.options?.displayProcess ?? true);
  }

  start() {
    const { page } = this;
    const { member, developer } = page.viewer;
    this.stop();
    if (this.table !== page.scannedQR) this.tableorders = { list: [] };
    this.table = page.scannedQR;
    if (!page.atTable || page.orderType !== 'dinein' || (member && !developer)) return;

    const check = () => void this.initTableorder();
    page.held.every('closeTableorderTrigger', CHECK_EVERY_MS, check);
    page.held.open('ordered', () => page.sessions.ordered$.subscribe(check));
    check();
  }

  /** One look at the session. */
  async initTableorder(): Promise<void> {
    const { page, options } = this;
    const session = await page.held.latest('session', page.sessions.of(page.key));
    if (!session) return;

    const visitState = visitStateOf(session, options, new Date());
    const visitsEnd = options?.tableOrderAutoExpire || options?.tableOrderForceExpire;
    if (visitState === 'incomplete' || (visitState === 'restored' && visitsEnd)) return page.sessions.forget(page.key);

    const ids = visitState === 'restored' ? [] : (session.orderkeyArr ?? []);
    this.tableorderFunc(ids);
    const orders = ids.map(id => this.found.get(id));
    if (visitState !== 'expired' && !(options?.tableOrderForceExpire && isAllSettled(orders))) return this.moveOn(movedTo(orders));
    if (!page.cartModal) return this.goThanks();

    // The cart would stay open over the thanks page, and an order placed in it prolongs the visit.
    await page.held.latest('session', page.cartModal);
    return this.initTableorder();
  }

  private async moveOn(table: number | null) {
    const { page } = this;
    if (table === null || isSameTable(table, page.scannedQR)) return;
    const showsOrders = page.dialogs.isOpen(page.held, tableorderModal);
    page.dialogs.dismiss(page.held, tableorderModal);
    await page.initHelper(String(table));
    if (showsOrders) this.openTableorder();
  }

  async goThanks() {
    const { key, link, title, sessions, navCtrl } = this.page;
    this.stop();
    sessions.endedAt = link && { shopkey: key, qrkey: link.qrkey };
    await navCtrl.navigateRoot(shopAddress(key, title, 'thanksvisit'), { replaceUrl: true });
  }

  openTableorder() {
    const { page } = this;
    const inputs = {
      shopkey: page.key,
      directorderTable: page.scannedQR,
      displayProcess: this.options?.displayProcess,
      orders: this.tableorders,
    };
    void page.dialogs.open(page.held, tableorderModal, inputs);
  }

  private tableorderFunc(ids: string[]) {
    const { held, db } = this.page;
    for (const id of ids.filter(id => !this.found.has(id))) {
      this.found.set(id, undefined);
      held.open(watchOf(id), () =>
        db.watchDoc(orderPath(id), {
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
    this.page.held.release('closeTableorderTrigger', 'ordered', 'session', ...[...this.found.keys()].map(watchOf));
    this.found.clear();
  }

  private get options() {
    return this.page.shopdata?.POS_options;
  }
}
