// What becomes of money that was taken at the counter. Each question has a file of its own, and reads anew what it works on.
import { type Bill, billsPath, MINUTE_MS, type Order, ordersPath, plainShopkey, type Tender, tendersPath, voidedShopkey } from '#records';
import { isOver } from '#records/bills';
import { approvedShops } from '#records/shop-search';
import { haveSamePayments } from '#records/tenders';
import type { Job, Resources, Trigger } from '../../function';
import { followPayments } from './billed-money';
import { checkRefunds } from './checks';
import { moveEarlierCash } from './earlier-cash';
import { dropForgotten } from './forgotten-money';
import { showFreeMoney } from './half-paid-bills';
import { settleFreeMoney } from './left-money';
import { settleQueuedBill } from './queued-bills';
import { isTooLarge, tendersOf } from './reading';

/** A payment was taken, put on a bill, given back or taken off. */
export const followTender: Trigger<Tender> = {
  collection: tendersPath('{shopkey}'),
  inTurn: 'shopkey',
  created: ({ id, params, after }, resources) => follow(params.shopkey, id, after, resources),
  async changed({ id, params, before, after }, resources) {
    await checkRefunds(params.shopkey, before, { ...after, id }, resources);
    await follow(params.shopkey, id, after, resources);
    await moveEarlierCash(params.shopkey, id, before, after, resources);
  },
};

async function follow(shopkey: string, id: string, tender: Tender, resources: Resources, occasion?: 'job') {
  const { bill, orders } = tender;
  await dropForgotten(shopkey, { ...tender, id }, resources);
  if (bill) return followPayments(shopkey, bill, resources);
  if (bill !== null) return;
  await settleFreeMoney(shopkey, id, resources, occasion);
  await showFreeMoney(shopkey, orders, resources);
}

export const followBill: Trigger<Bill> = {
  collection: billsPath,
  inTurn: 'shopkey',
  created: async ({ id, after }, resources) => after.queued && settleQueuedBill(id, resources),
  /** A till may have written it without knowing what another was paid or has given back. */
  async changed({ id, before, after }, resources) {
    if (isTooLarge(after.data) || isTooLarge(before.data) || haveSamePayments(before.data ?? [], after.data ?? [])) return;
    await followPayments(plainShopkey(after.shopkey), id, resources, true);
  },
};

/** An order that was paid, cancelled or voided may leave money behind. */
export const followOrder: Trigger<Order> = {
  collection: ordersPath,
  inTurn: 'detail.shopkey',
  async changed({ id, before, after }, resources) {
    if (isOver(before) || !isOver(after)) return;
    await settleMoneyOf(id, before, resources);
    await showFreeMoney(before.detail.shopkey, [id], resources);
  },
  /** Its shop has erased it for good, and asks for none of its money. */
  deleted: ({ id, before }, resources) => settleMoneyOf(id, before, resources, 'order deleted'),
};

async function settleMoneyOf(orderkey: string, { detail: { shopkey } }: Order, resources: Resources, occasion?: 'order deleted') {
  const free = await tendersOf(resources.documents, shopkey, ['bill', '==', null], ['orders', 'array-contains', orderkey]);
  for (const { id } of free) await settleFreeMoney(shopkey, id, resources, occasion);
}

/** One shop's in a run: far more than lies open anywhere, also where staff forget some each day. Whoever works there can fill it with as much again. */
const MOST_MISSED = { bills: 50, tenders: 500 };
const LONGEST_MS = MINUTE_MS;

const tell = (what: string) => (error: unknown) => console.error(`${what} was not looked at.`, error);

/** Repeats what a hosted project has missed: its triggers run without a second try. */
export const followMissed: Job = {
  schedule: { everyMinutes: 30 },
  async run(resources) {
    for (const { id } of await resources.documents.ids(approvedShops))
      await followMissedAt(id, resources).catch(tell(`The money of the shop ${id}`));
  },
};

async function followMissedAt(shopkey: string, resources: Resources) {
  const { documents } = resources;
  const end = Date.now() + LONGEST_MS;
  const queued = await documents.list({
    collection: billsPath,
    where: [
      ['shopkey', 'in', [shopkey, voidedShopkey(shopkey)]],
      ['queued.clears', 'in', [true, false]],
    ],
    limit: MOST_MISSED.bills,
  });
  const tenders = { collection: tendersPath(shopkey), limit: MOST_MISSED.tenders };
  const changed = await documents.list({ ...tenders, where: [['news', '==', true]] });
  const free = await documents.list({ ...tenders, where: [['bill', '==', null]] });
  for (const { id } of queued) await settleQueuedBill(id, resources).catch(tell(`The bill ${id}`));
  // Money that is shown as forgotten is among both.
  for (const { id, data } of [...changed, ...free.filter(({ data }) => !data.news)]) {
    if (Date.now() > end) return;
    await follow(shopkey, id, data, resources, 'job').catch(tell(`The payment ${id} of the shop ${shopkey}`));
  }
}
