import { type Database, type Doc, Held } from '#platform';
import { deliveriesPath, type DeliveryJob, type Order, ordersPath, type Query, readable, toDate } from '#records';
import { reviewPath } from '#records/review';
import { type DeliveryStep, progressOf, withLocalFields } from './card-fields';

/** An order with what the customer's panel adds to it. None of that is ever stored. */
export interface OrderCard extends Omit<Order, 'feedback'> {
  orderkey: string;
  detail: Order['detail'] & { activeitem?: number };
  deliveryinfo?: DeliveryJob & { state: DeliveryStep };
  isToday: boolean;
  reviewable: boolean;
  feedback?: Order['feedback'] | 'removed';
}

/** The rest is read once. Each order has copies of its shop's categories, and the cloud reads only so much at once. */
const MOST_FOLLOWED = 12;

const newestOrders = (uid: string, limit: number): Query<Order> => ({
  collection: ordersPath,
  where: [
    ['orderinfo.uid', '==', uid],
    ['orderinfo.customerorder', '==', true],
  ],
  orderBy: [['orderinfo.orderdate', 'desc']],
  limit,
});

/** The access rules let a customer search only among their own jobs. */
const jobsOf = (orderkey: string, uid: string): Query<DeliveryJob> => ({
  collection: deliveriesPath,
  where: [
    ['order.orderkey', '==', orderkey],
    ['customer.uid', '==', uid],
  ],
});

const placedAt = (card: OrderCard) => toDate(card.orderinfo.orderdate)?.getTime() ?? 0;
const keepCard = (error: Error) => console.warn('An order card stays as it is.', error);

/**
 * A customer's orders as cards, each fed by its order, its delivery and its review.
 * A card that changes is replaced, so that only its row is drawn again. It stays when newer orders push it out of the query.
 */
export class OrderFeed {
  private readonly cards = new Map<string, OrderCard>();
  private readonly held = new Held();
  private show?: (cards: OrderCard[]) => void;

  constructor(private readonly db: Database) {}

  /** `show` is told all cards, newest first, after every change and after a failure. */
  follow(uid: string, count: number, show: (cards: OrderCard[]) => void) {
    this.show = show;
    this.held.open('orders', () =>
      this.db.watch(newestOrders(uid, Math.min(count, MOST_FOLLOWED)), {
        next: ({ changes }) => {
          readable(changes, change => this.take(change, uid));
          this.tell();
        },
        error: error => {
          keepCard(error);
          this.tell();
        },
      }),
    );
    const known = this.cards.size;
    if (known >= MOST_FOLLOWED && known < count) void this.readOn(uid, count - known);
  }

  cardOf(orderkey: string) {
    return this.cards.get(orderkey);
  }

  change(orderkey: string, fields: Partial<OrderCard>) {
    const card = this.cards.get(orderkey);
    if (!card) return;
    this.cards.set(orderkey, { ...card, ...fields });
    this.tell();
  }

  clear() {
    this.held.releaseAll();
    this.cards.clear();
  }

  private get newestFirst() {
    return [...this.cards.values()].sort((a, b) => placedAt(b) - placedAt(a));
  }

  private async readOn(uid: string, count: number) {
    const startAfter = [this.newestFirst.at(-1)?.orderinfo.orderdate];
    const older = await this.held.latest('older', this.db.page({ ...newestOrders(uid, count), limit: count, startAfter })).catch(keepCard);
    readable(older?.docs ?? [], order => this.take(order, uid));
    this.tell();
  }

  private tell() {
    this.show?.(this.newestFirst);
  }

  private take(order: Doc<Order>, uid: string) {
    const card = { ...this.cards.get(order.id), ...withLocalFields(order, new Date()) };
    this.cards.set(order.id, card);
    if (card.orderinfo.pickup === 'delivery') this.followDelivery(card, uid);
    if (card.orderinfo.shopreviewkey) this.followReview(card, card.orderinfo.shopreviewkey);
  }

  private followDelivery(card: OrderCard, uid: string) {
    this.once(`delivery ${card.orderkey}`, error =>
      this.db.watch(jobsOf(card.orderkey, uid), {
        next: ({ docs: [job] }) => job && this.change(card.orderkey, { deliveryinfo: { ...job.data, state: progressOf(job.data.status) } }),
        error,
      }),
    );
  }

  private followReview(card: OrderCard, reviewkey: string) {
    this.once(`review ${card.orderkey} ${reviewkey}`, error =>
      this.db.watchDoc(reviewPath(reviewkey), { next: review => this.change(card.orderkey, { feedback: review ?? 'removed' }), error }),
    );
  }

  /** A watch that has failed is opened again with its order's next change. */
  private once(name: string, watch: (failed: (error: Error) => void) => () => void) {
    if (this.held.has(name)) return;
    this.held.open(name, () =>
      watch(error => {
        keepCard(error);
        this.held.release(name);
      }),
    );
  }
}
