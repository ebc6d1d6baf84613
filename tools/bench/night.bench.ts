// A till on automatic confirmation for eight hours of its clock: 300 orders, the network lost five times, the cloud restarted twice.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { type Order, OrderState } from '#records';
import { docketsOf, placeOrder } from '../../journeys/night';
import { PROJECT, World } from '../../journeys/world';
import { type Bench, percentile, report } from './figure';
import { memoryOf } from './probes';

const ORDERS = 300;
/**
 * 8 hours are 28,800,000 ms, so each of the 300 orders stands for 96,000 ms, or 96 seconds, of the
 * till's clock.
 */
const MS_BETWEEN_ORDERS = (8 * 3_600_000) / ORDERS;
/**
 * These two lists hold numbers of orders already placed, compared for equality. Trouble places 5
 * at once, so after 30 the count goes on at 35. A listed number, or WARM_AT, that falls inside
 * such a step would be passed over without notice.
 */
const OUTAGES_AT = [30, 80, 130, 180, 260];
const RESTARTS_AT = [100, 220];
const ORDERS_IN_TROUBLE = 5;
const WARM_AT = 60;

/**
 * Drives one till through the night and keeps the books. `placed` is what was asked for, `dockets`
 * and `confirmations` are what came of it, duplicates included, so that they can be compared at
 * the end.
 */
class Night {
  readonly placed: string[] = [];
  /** The order of each docket, and of each confirmation. The cloud keeps only its latest, and none over a restart. */
  readonly dockets: string[] = [];
  readonly confirmations: string[] = [];
  /**
   * The journal can hand out the same write at several collections. Writes are recognised by
   * object identity, so this works as long as the journal gives the same objects again; being
   * weak, the set keeps none of them alive.
   */
  private writesSeen = new WeakSet<object>();

  constructor(
    private readonly world: World,
    private readonly till: Page,
  ) {}

  /** Gives the milliseconds until the order was confirmed. */
  async order() {
    await this.place(1);
    const start = performance.now();
    await until(() => this.allConfirmed());
    return performance.now() - start;
  }

  async loseNetwork() {
    // The order of steps matters: the orders are stored while the till is cut off, its clock then
    // runs 96 seconds without a network, and it has to catch up on them once it is connected
    // again.
    await this.setConnected(false);
    await this.place(ORDERS_IN_TROUBLE);
    await this.till.clock.fastForward(MS_BETWEEN_ORDERS);
    await this.setConnected(true);
  }

  async restartCloud() {
    // Read before the restart, so that the printer can be switched on again at the port it had.
    // Afterwards `this.world.cloud` is looked up afresh, as the restart may have put another
    // object there.
    const paperPort = Number(this.world.cloud.paperPrinter.address?.split(':')[1]);
    await this.world.restartCloud();
    await this.world.cloud.paperPrinter.switchOff();
    await this.world.cloud.paperPrinter.switchOn(paperPort);
    await this.place(ORDERS_IN_TROUBLE);
  }

  /** Waits for the paper, then lets time pass. */
  async settle(orders: number) {
    // Collecting is part of the condition, since `dockets` grows nowhere else while this waits.
    // The clock moves on after that: 96 seconds for a single order, 480 for the five of an
    // incident.
    await until(() => {
      this.collect();
      return this.allConfirmed() && this.placed.every(id => this.dockets.includes(id));
    });
    await this.till.clock.fastForward(MS_BETWEEN_ORDERS * orders);
  }

  collect() {
    const { cloud } = this.world;
    // The dockets are taken and the printer emptied without an await between, so no job can slip
    // in unread or be counted at two collections.
    this.dockets.push(...docketsOf(this.world));
    cloud.paperPrinter.clear();
    for (const write of cloud.firestore.journal.writes(PROJECT)) {
      // Counts what the till itself confirmed: it is signed in as the owner. A refused write
      // changed nothing and is left out, while a second accepted one adds the same order again and
      // shows up as a duplicate.
      if (!this.writesSeen.has(write) && write.uid === 'owner' && !write.refused && write.fields.includes('detail.confirmed'))
        this.confirmations.push(...write.paths.map(path => path.replace('order/', '')));
      this.writesSeen.add(write);
    }
  }

  private async place(count: number) {
    // The orders are dated by the till's clock, which `fastForward` moves far ahead of the
    // machine's.
    const now = new Date(await this.till.evaluate<number>('Date.now()'));
    for (let left = count; left > 0; left--) this.placed.push(placeOrder(this.world, this.placed.length + 1, now));
  }

  private allConfirmed() {
    // An order counts in exactly this state; one that is missing, or has moved on to another
    // state, does not.
    return this.placed.every(id => this.world.documents.get<Order>(`order/${id}`)?.detail.state === OrderState.preparing);
  }

  private async setConnected(connected: boolean) {
    await this.till.context().setOffline(!connected);
    await this.till.evaluate(`shell.setConnected(${connected})`);
  }
}

/**
 * Looks every 5 ms, which is also how finely a wait is measured. The limit of 90 seconds is real
 * time, not the till's, and passing it ends the whole bench.
 */
async function until(holds: () => boolean) {
  const end = Date.now() + 90_000;
  while (!holds()) {
    if (Date.now() > end) throw new Error('The till has stopped confirming or printing.');
    await sleep(5);
  }
}

const bench: Bench = async browser => {
  const dataDir = await mkdtemp(join(tmpdir(), 'servora-night-'));
  const world = await World.start(browser, { dataDir });
  try {
    world.documents.update('list/wattle', { printer_autokitchen: true });
    const stored = { autoorderconfirm: '2', autoorderconfirmTime: '15' };
    const till = await world.open('/home', { as: 'owner', screen: 'tablet', shell: 'android', stored, time: new Date() });
    const night = new Night(world, till);
    const waits: number[] = [];
    let warmMemory = 0;

    while (night.placed.length < ORDERS) {
      const before = night.placed.length;
      if (before === WARM_AT) warmMemory = await memoryOf(till);
      if (OUTAGES_AT.includes(before)) await night.loseNetwork();
      else if (RESTARTS_AT.includes(before)) await night.restartCloud();
      else waits.push(await night.order());
      await night.settle(night.placed.length - before);
    }
    // By now each order has been printed at least once. The pause lets late second dockets and
    // confirmations arrive, so that they are counted too.
    await sleep(2000);
    night.collect();

    // An order that is absent and one that occurs three times each count as one wrong order.
    const notOnce = (ids: string[]) => night.placed.filter(id => ids.filter(other => other === id).length !== 1).length;
    report(`A night of ${ORDERS} orders: not confirmed exactly once`, notOnce(night.confirmations), 'orders', 0);
    report('  not printed exactly once', notOnce(night.dockets), 'orders', 0);
    report('  from placed to confirmed, median', percentile(waits, 50), 'ms');
    report('  from placed to confirmed, 95th percentile', percentile(waits, 95), 'ms', 2000);
    report(`  memory of the till after ${WARM_AT} orders`, warmMemory, 'MB');
    report('  its growth until the morning', (await memoryOf(till)) - warmMemory, 'MB', 3);
  } finally {
    await world.close();
    await rm(dataDir, { recursive: true });
  }
};

export default bench;
