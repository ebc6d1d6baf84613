// What the evening has left behind: each order carries a note of its own, which is in the database, on paper and on the bills.
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { type Order, OrderState, roundToCent } from '#records';
import { latestCharges } from '../../../cloud/control/panels/charges';
import { PaperPrinter } from '../../../cloud/printers/paper-printer';
import { textOf } from '../../../cloud/printers/read-job';
import { billsAt } from '../../../journeys/pay-steps';
import { ordersAt } from '../../../journeys/steps';
import type { World } from '../../../journeys/world';
import { SHOP } from './shop';

const NOTE = /g\d+ o\d+/;

/** A printer that outlives the cloud. */
export class KitchenPrinter {
  readonly dockets: string[] = [];
  private readonly paper = new PaperPrinter();

  async switchOn() {
    await this.paper.switchOn();
    return this.paper.address!;
  }

  /** It keeps the latest hundred jobs only, so it is emptied now and then. What opens the drawer is no docket. */
  collect() {
    for (const { bytes } of this.paper.jobs.splice(0)) this.dockets.push(...(NOTE.exec(textOf(bytes).join(' ').toLowerCase()) ?? []));
    return this.dockets;
  }

  switchOff() {
    return this.paper.switchOff();
  }
}

const noteOf = ({ orderinfo, detail }: Order) => NOTE.exec(orderinfo.comment || detail.item[0].comment || '')?.[0];
const sum = (amounts: number[]) => roundToCent(amounts.reduce((total, amount) => total + amount, 0));

/** Counts what is missing or there too often. With a `deed`, it also names that on stderr, for whoever looks for the reason. */
function notOnce(wanted: string[], found: (string | undefined)[], deed?: string) {
  const counted = wanted.map(one => ({ one, times: found.filter(other => other === one).length }));
  const wrong = counted.filter(({ times }) => times !== 1);
  if (deed && wrong.length) console.warn(`Not ${deed} once: ${wrong.map(({ one, times }) => `${one} (${times} times)`).join(', ')}`);
  return wrong.length;
}

export function audit(world: World, notes: string[], dockets: string[]) {
  const orders = ordersAt(world, SHOP.shopkey);
  const bills = billsAt(world, SHOP.shopkey).map(({ data }) => data);
  const charges = latestCharges(world.documents, notes.length * 2).filter(({ status }) => status === 'authorised');
  const online = orders.filter(({ data }) => data.orderinfo.paid === 'app-paid');
  const atCounter = orders.filter(({ data }) => data.orderinfo.paid !== 'app-paid');
  const billed = bills.flatMap(({ orderkeyArr }) => orderkeyArr);
  const takings = sum([
    ...bills.flatMap(({ data }) => data.map(({ total }) => total ?? 0)),
    ...charges.map(({ purchase }) => (purchase?.cents ?? 0) / 100),
  ]);
  const names = new Map(orders.map(({ id, data }) => [id, `${noteOf(data)} [${id}]`]));
  const namesOf = (ids: string[]) => ids.map(id => names.get(id) ?? id);
  const owed = namesOf(atCounter.map(({ id }) => id));
  const marked = namesOf(atCounter.filter(({ data }) => data.orderinfo.paid === 'paid').map(({ id }) => id));
  const stored = orders.map(({ data }) => noteOf(data));
  return {
    notStoredOnce: notOnce(notes, stored, 'stored'),
    notPrintedOnce: notOnce(notes, dockets, 'printed'),
    notPaidOnce:
      Math.abs(online.length - charges.length) + notOnce(owed, namesOf(billed), 'billed') + notOnce(owed, marked, 'marked as paid'),
    ordered: sum(orders.map(({ data }) => data.orderinfo.ordertotal)),
    takings,
  };
}

const PANES: Partial<Record<OrderState, string>> = {
  [OrderState.preparing]: 'Preparing Order',
  [OrderState.ready]: 'Ready to Collect',
};

/** Counts what the pickup board lacks or shows without reason, once it has had time to follow. At least one order must be due there. */
export async function wrongOnBoard(world: World, board: Page) {
  for (const end = Date.now() + 30_000; ; await sleep(200)) {
    const due = ordersAt(world, SHOP.shopkey)
      .filter(({ data: { detail } }) => !detail.processdone && PANES[detail.state])
      .map(({ data: { detail, orderinfo } }) => `${PANES[detail.state]} ${orderinfo.shortno || `#${orderinfo.orderno}`}`);
    const shown = await board
      .locator('section li')
      .evaluateAll(entries => entries.map(entry => `${entry.closest('section')?.ariaLabel} ${entry.textContent?.trim()}`));
    const wrong = notOnce(due, shown) + notOnce(shown, due);
    if (due.length && !wrong) return 0;
    if (Date.now() > end) return wrong || 1;
  }
}
