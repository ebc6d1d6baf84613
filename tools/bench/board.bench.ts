// The order board on a busy day, and left open for three days.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser } from 'playwright-core';
import { HOUR_MS, OrderState } from '#records';
import { card, cards, openBoard, storeOrder, tab } from '../../journeys/board-steps';
import { World } from '../../journeys/world';
import { type Bench, percentile, repeat, report } from './figure';
import { checksWhileIdle, memoryOf } from './probes';

const ORDERS_A_DAY = 500;

/** A zone in which it is about noon now, so that the business day has room on both sides. */
function zoneAtNoon() {
  const ahead = 12 - new Date().getUTCHours();
  return `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`;
}

/** Notes when each card first stood on the page, and in which cards something was drawn. */
const WATCH_CARDS = `(() => {
  window.seenAt = {};
  window.redrawn = new Set();
  addEventListener('click', () => (window.tappedAt = Date.now()), true);
  new MutationObserver(changes => {
    for (const card of document.querySelectorAll('[data-order]')) seenAt[card.dataset.order] ??= Date.now();
    for (const { target } of changes) {
      const card = (target.closest ? target : target.parentElement)?.closest('article')?.parentElement;
      if (card?.dataset.order) redrawn.add(card.dataset.order);
    }
  }).observe(document.body, { childList: true, characterData: true, subtree: true });
})()`;

async function enterFromHome(world: World) {
  const page = await world.open('/home', { as: 'till', screen: 'tablet', zone: zoneAtNoon(), stored: { savedcont: 'business' } });
  const door = page.getByRole('button', { name: 'Order Management' });
  await door.waitFor();
  // A browser that has only just become a till would be loaded anew by that tap.
  await page.reload();
  await door.waitFor();
  // Nobody taps sooner on what has only just appeared.
  await sleep(1000);
  await page.evaluate(WATCH_CARDS);
  await door.click();
  await cards(page).first().waitFor();
  return { page, ms: await page.evaluate<number>('Math.min(...Object.values(seenAt)) - tappedAt') };
}

async function busyDay(browser: Browser) {
  const world = await World.start(browser);
  for (let count = 0; count < ORDERS_A_DAY; count++)
    storeOrder(world, `day${count}`, {
      orderinfo: { orderdate: new Date(Date.now() - count * 20_000), customerorder: false, paid: count < 40 ? null : 'paid' },
      detail: count < 40 ? { tableno: 1 + (count % 14) } : { state: OrderState.done, processdone: true },
    });

  const entered = await repeat(3, () => enterFromHome(world));
  const boards = entered.map(({ page }) => page);
  report(
    `Board with ${ORDERS_A_DAY} orders: from the tap to its dockets, median`,
    percentile(
      entered.map(({ ms }) => ms),
      50,
    ),
    'ms',
    1000,
  );
  await sleep(5000);

  const delays = await repeat(30, async round => {
    const id = `guest${round}`;
    const storedAt = Date.now();
    storeOrder(world, id, { detail: { tableno: 2 } });
    await sleep(400);
    await Promise.all(boards.map(board => card(board, id).waitFor()));
    return Math.max(...(await Promise.all(boards.map(board => board.evaluate<number>(`seenAt.${id}`))))) - storedAt;
  });
  report('  from a stored order to all of three boards, median', percentile(delays, 50), 'ms', 50);
  report('  95th percentile', percentile(delays, 95), 'ms');

  const [board] = boards;
  await board.evaluate('redrawn.clear()');
  world.documents.update('order/guest25', { 'orderinfo.comment': 'Changed' });
  await board.getByText('Changed').waitFor();
  report('  cards redrawn for one changed order', await board.evaluate<number>('redrawn.size'), 'cards', 1);
  await tab(board, 'Preparing').click();
  report('  app checked in 10 idle seconds', (await checksWhileIdle(board)).inTenSeconds, 'times', 1);
  await world.close();
}

const ROUNDS = 72;
const ORDERS_A_ROUND = 28;
const OUTAGE_AT = 30;
const RESTART_AT = 50;
/** A board that misses so many shows nothing right any more, and would be waited for through hours. */
const MOST_MISSED = 4;

/** Each hour brings its orders, which the board has to count; then they are finished. */
async function threeDays(browser: Browser) {
  const dataDir = await mkdtemp(join(tmpdir(), 'servora-board-'));
  const world = await World.start(browser, { dataDir });
  try {
    // After the example orders, which would count too: the running day has no end.
    const page = await openBoard(world, { time: new Date('2099-05-06T04:05+10:00') });
    let loads = 0;
    page.on('load', () => loads++);
    let [missed, warmMemory] = [0, 0];
    const counts = (count: number | '_') => tab(page, `New Order ${count}`).waitFor({ timeout: 90_000 });

    for (let round = 0; round < ROUNDS && missed < MOST_MISSED; round++) {
      if (round === OUTAGE_AT) await page.context().setOffline(true);
      if (round === RESTART_AT) await world.restartCloud();
      const orderdate = new Date(await page.evaluate<number>('Date.now()'));
      const ids = Array.from({ length: ORDERS_A_ROUND }, (_, count) => `r${round}n${count}`);
      ids.forEach((id, count) => storeOrder(world, id, { orderinfo: { orderdate }, detail: { tableno: 1 + (count % 14) } }));
      if (round === OUTAGE_AT) {
        await page.clock.fastForward(HOUR_MS / 6);
        await page.context().setOffline(false);
      }
      await counts(ORDERS_A_ROUND).catch(() => missed++);
      const finished = { 'orderinfo.paid': 'paid', 'detail.state': OrderState.done, 'detail.processdone': true, 'detail.tableno': null };
      for (const id of ids) world.documents.update(`order/${id}`, finished);
      await counts('_').catch(() => missed++);

      if (round === 0) warmMemory = await memoryOf(page);
      if (round < ROUNDS - 1) await page.clock.fastForward(HOUR_MS - ((await page.evaluate<number>('Date.now()')) % HOUR_MS) + 300_000);
    }
    report(`A board open for three days, ${ROUNDS * ORDERS_A_ROUND} orders: counts that were wrong`, missed, 'times', 0);
    report('  reloads', loads, 'times', 0);
    report('  growth of its memory, at the end of the third day', (await memoryOf(page)) - warmMemory, 'MB', 20);
  } finally {
    await world.close();
    await rm(dataDir, { recursive: true });
  }
}

const bench: Bench = async browser => {
  await busyDay(browser);
  await threeDays(browser);
};

export default bench;
