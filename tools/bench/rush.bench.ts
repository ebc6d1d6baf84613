// A rush at a café: 500 orders from twenty guests' phones and two tablets, while the cloud is killed twice and a till loses its network.
//
// Every device is a page of its own in Chromium, the phones too. Guests tap 80 times a minute between them, which is more than any
// kitchen can cook: faster, and the figures would tell how many browsers this machine can draw at once, not how quickly an order
// reaches the kitchen. For the same reason nothing else should run beside it.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { startCloud } from '../../cloud/server';
import { scriptsFetched } from '../../journeys/steps';
import { launchOptions, World } from '../../journeys/world';
import { root } from '../ready.mjs';
import { type Bench, percentile, report } from './figure';
import { memoryOf } from './probes';
import { audit, KitchenPrinter, wrongOnBoard } from './rush/books';
import { CloudProcess } from './rush/cloud-process';
import { clickedAt, type Guest, phoneAtTable, phoneTakingAway, tabletAtTable } from './rush/guests';
import { type Dish, openShop } from './rush/shop';
import { cashier, cook, shownAt, waiter, type Worker } from './rush/staff';

const ORDERS = Number(process.env['RUSH_ORDERS'] || 500);
const PHONES = 20;
/** The guests' pages are drawn by browsers of their own, so that the staff's screens need not wait for them. */
const BROWSERS = 4;
const MS_BETWEEN_TAPS = 750;
const KILLS_AT = [0.25, 0.65].map(share => Math.floor(ORDERS * share));
const [OFFLINE_AT, ONLINE_AT] = [0.4, 0.5].map(share => Math.floor(ORDERS * share));
const WARM_AT = Math.floor(ORDERS * 0.2);
const CLOUD_AWAY_MS = 1000;
/** An order that was tapped so soon after a kill waits for the cloud and for each screen to find it again. */
const TROUBLE_MS = 10_000;
const CLOSING_MS = 180_000;

const MEALS: Dish[][] = [['Burger'], ['Lemonade'], ['Fries', 'Beer'], ['Beer'], ['Fries'], ['Burger', 'Lemonade']];

class Rush {
  readonly taps = new Map<string, number>();
  readonly kills: number[] = [];
  private begun = 0;
  private nextTap = 0;

  constructor(private readonly incidents: Map<number, () => unknown>) {}

  /** Orders again and again. */
  async dine(guest: Guest, seat: number) {
    for (let round = 1; this.begun < ORDERS; round++) {
      const number = this.begun++;
      await this.incidents.get(number)?.();
      // A docket breaks longer ones.
      const note = `g${seat} o${round}`;
      await guest.choose(MEALS[number % MEALS.length], note);
      await this.turn();
      await guest.place();
      this.taps.set(note, await clickedAt(guest));
      while (!(await guest.isPlaced())) await guest.place();
    }
  }

  private async turn() {
    this.nextTap = Math.max(this.nextTap + MS_BETWEEN_TAPS, Date.now());
    await sleep(this.nextTap - Date.now());
  }
}

const bench: Bench = async browser => {
  const dataDir = await mkdtemp(join(tmpdir(), 'servora-rush-'));
  const printer = new KitchenPrinter();
  const world = await World.start(browser, { dataDir });
  const { port } = world.cloud;
  const cloud = new CloudProcess(dataDir, port);
  const crowd = await Promise.all(Array.from({ length: BROWSERS }, () => chromium.launch(launchOptions())));
  let isOpen = true;
  try {
    openShop(world, 8, await printer.switchOn());
    await world.cloud.close();
    await cloud.start();

    const cooks = [await cook(world, 'Grill'), await cook(world, 'Drinks')];
    const tills = [await cashier(world, 'owner', [1, 2, 3, 4]), await cashier(world, 'staff', [5, 6, 7, 8])];
    const pickups = await world.open('/oview', { as: 'staff', screen: 'tablet' });
    const staff = [...cooks, ...tills, await waiter(world)];
    const guests = [await tabletAtTable(world, 7, crowd[0]), await tabletAtTable(world, 8, crowd[1])];
    for (let at = 0; at < PHONES; at++) {
      const browser = crowd[at % BROWSERS];
      guests.push(at % 4 ? await phoneAtTable(world, 1 + (at % 6), browser) : await phoneTakingAway(world, `Guest ${at}`, browser));
    }
    // Nobody comes in while the cloud is down for the first time.
    await Promise.all(guests.map(({ page }) => scriptsFetched(page)));

    // Where the machine is slow, everybody is patient.
    for (const { page } of [...guests, ...staff]) page.setDefaultTimeout(60_000);

    const screens = [...staff.map(({ page }) => page), pickups];
    const weigh = () => Promise.all(screens.map(memoryOf));
    let warm: number[] = [];
    const kill = () => {
      rush.kills.push(Date.now());
      void cloud.killAndRestart(CLOUD_AWAY_MS);
    };
    const rush = new Rush(
      new Map<number, () => unknown>([
        [WARM_AT, async () => (warm = await weigh())],
        ...KILLS_AT.map(number => [number, kill] as const),
        [OFFLINE_AT, () => tills[1].page.context().setOffline(true)],
        [ONLINE_AT, () => tills[1].page.context().setOffline(false)],
      ]),
    );

    const labour = async ({ page, work }: Worker) => {
      while (isOpen) {
        const wasBusy = await work().catch(error => console.warn(`${page.url()}: ${String(error).slice(0, 300)}`));
        printer.collect();
        await sleep(wasBusy ? 50 : 300);
      }
    };
    const shifts = staff.map(labour);
    const began = Date.now();
    await Promise.all(guests.map((guest, seat) => rush.dine(guest, seat)));
    const minutes = (Date.now() - began) / 60_000;

    // The last dockets come out of the printer, and the last tables pay.
    const notes = [...rush.taps.keys()];
    const lastTable = () =>
      Promise.all(
        tills.map(({ page }) =>
          page
            .locator('[data-table]')
            .filter({ hasText: /\d[mh]/ })
            .count(),
        ),
      );
    for (const end = Date.now() + CLOSING_MS; Date.now() < end; await sleep(1000))
      if (printer.collect().length >= notes.length && !(await lastTable()).some(Boolean)) break;
    isOpen = false;
    await Promise.all(shifts);

    const growth = (await weigh()).map((size, at) => size - warm[at]);
    const cloudMemory = cloud.memory;
    await cloud.end('SIGTERM');
    world.cloud = await startCloud({ port, dataDir, webRoot: join(root, 'dist/browser') });
    const books = audit(world, notes, printer.collect());
    const office = await world.open('/saleresult', { as: 'owner', screen: 'tablet' });
    const total = await office
      .locator('app-chart-card')
      .getByText(/^\$[\d,.]+$/)
      .first()
      .innerText();
    const reported = Number(total.replace(/[$,]/g, ''));

    // The kitchen has closed, so this order stays on the pickup board.
    const latecomer = await phoneTakingAway(world, 'Latecomer', crowd[0]);
    await latecomer.choose(['Burger'], 'after hours');
    await latecomer.place();
    await latecomer.isPlaced();
    const wrongPickups = await wrongOnBoard(world, pickups);

    const shown = await shownAt(cooks);
    const wasInTrouble = (at: number) => rush.kills.some(killed => at > killed - 1000 && at < killed + TROUBLE_MS);
    const waits = [...rush.taps].map(([note, at]) => ({ at, ms: (shown[note] ?? Infinity) - at }));
    const [troubled, calm] = [true, false].map(is => waits.filter(({ at }) => wasInTrouble(at) === is).map(({ ms }) => ms));

    report(`A rush of ${notes.length} orders: a minute`, notes.length / minutes, 'orders');
    report('  not stored exactly once', books.notStoredOnce, 'orders', 0);
    report('  not printed exactly once', books.notPrintedOnce, 'orders', 0);
    report('  not paid exactly once', books.notPaidOnce, 'orders', 0);
    report('  takings that differ from the orders', Math.abs(books.takings - books.ordered), 'dollars', 0);
    report('  sales report that differs from the takings', Math.abs(reported - books.takings), 'dollars', 0);
    report('  wrong or missing on the pickup board at the end', wrongPickups, 'orders', 0);
    report("  from a guest's tap to the kitchen's screen, median", percentile(calm, 50), 'ms', 200);
    report('  95th percentile', percentile(calm, 95), 'ms', 500);
    report('  the longest, of those tapped within 10 s of a kill', Math.max(...troubled), 'ms');
    report('  growth of the memory of the staff screen that grew most', Math.max(...growth), 'MB', 20);
    report('  memory of the cloud', cloudMemory, 'MB');
  } finally {
    isOpen = false;
    await cloud.end('SIGKILL');
    await world.close().catch(() => undefined);
    await Promise.all(crowd.map(browser => browser.close()));
    await printer.switchOff();
    await rm(dataDir, { recursive: true });
  }
};

export default bench;
