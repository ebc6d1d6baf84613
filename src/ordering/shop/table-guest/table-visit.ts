import { tableorderModal } from '#ordering/discovery';
import { isAllSettled, visitStateOf } from '#ordering/table-session';
import { addDays, type Order, ordersPath, type Query, shopAddress } from '#records';
import type { ShopPage } from '../shop/shop.page';

const CHECK_EVERY_MS = 60_000;

/** Order numbers come from the clock, so other shops and other days have the same ones. */
function todaysOrder(shopkey: string, orderno: string, now: Date): Query<Order> {
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate());
  return {
    collection: ordersPath,
    where: [
      ['detail.shopkey', '==', shopkey],
      ['orderinfo.orderno', '==', orderno],
      ['orderinfo.orderdate', '>', midnight],
      ['orderinfo.orderdate', '<', addDays(midnight, 1)],
    ],
    orderBy: [['orderinfo.orderdate', 'desc']],
  };
}

const watchOf = (orderno: string) => `order ${orderno}`;

/** A guest's stay at a table: shows its orders, and ends it when its time is up or all is paid. */
export class TableVisit {
  /** Outlives the dialog that fills it, which then opens with the last list. */
  tableorders: { list: Order[] } = { list: [] };

  /** What the watch of each order number has found. */
  private readonly found = new Map<string, Order[]>();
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

    const numbers = options?.tableOrderForceExpire ? (session.ordernoArr ?? []) : [];
    this.tableorderFunc(numbers);
    if (visitState !== 'expired' && !isAllSettled(numbers, [...this.found.values()].flat())) return;
    if (!page.cartModal) return this.goThanks();

    // The cart would stay open over the thanks page, and an order placed in it prolongs the visit.
    await page.held.latest('session', page.cartModal);
    return this.initTableorder();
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

  private tableorderFunc(numbers: string[]) {
    const { held, db, key } = this.page;
    for (const orderno of numbers.filter(number => !this.found.has(number))) {
      this.found.set(orderno, []);
      held.open(watchOf(orderno), () =>
        db.watch(todaysOrder(key, orderno, new Date()), {
          next: ({ docs }) => {
            const orders = docs.map(({ data }) => data);
            this.found.set(orderno, orders);
            void this.initTableorder();
          },
          error: error => {
            this.found.delete(orderno);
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
