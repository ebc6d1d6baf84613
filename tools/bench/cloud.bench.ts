/*
 * Measures how soon an order is acknowledged to the page that writes it and seen by a second one,
 * first with an empty database and then beside 50,000 other orders. The database runs in a forked
 * process, which sends its port as its first message and its memory use when asked. Two pages talk
 * to it through the Firebase client: the till writes, the board listens and notes the time of each
 * arrival. The bulk orders go in over HTTP between the two rounds.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type sdk from 'firebase/compat/app';
import type { Browser, Page } from 'playwright-core';
import { toWrite } from '../../cloud/firestore/plain';
import { serverTime } from '../../cloud/functions/documents';
import { projectFile } from '../../cloud/server';
import { percentile, repeat, report, type Bench } from './figure';

// What the pages have as globals.
declare const firebase: typeof sdk;
/**
 * A top-level const in a script tag is visible by its bare name to later scripts and evaluated
 * functions, but isn't a property of window.
 */
declare const seenAt: Record<string, number>;

const root = 'projects/bench/databases/(default)/documents';

/** A browser of its own that follows the open orders, as a board does, and notes when it first sees each. */
async function openBoard(browser: Browser, port: number): Promise<Page> {
  const page = await browser.newPage();
  await page.goto(`http://localhost:${port}/`);
  for (const part of ['app', 'firestore'])
    await page.addScriptTag({ path: projectFile(`node_modules/firebase/firebase-${part}-compat.js`) });
  await page.addScriptTag({ content: 'const seenAt = {};' });
  await page.evaluate(async port => {
    const db = firebase.initializeApp({ projectId: 'bench' }).firestore();
    db.useEmulator('localhost', port, { mockUserToken: 'owner' });
    const open = db.collection('order').where('detail.shopkey', '==', 'cafe').where('detail.state', '==', 1).orderBy('orderinfo.orderdate');
    // The first sighting stays, even if the document changes later. Adding timeOrigin makes the
    // time comparable with one taken in another page, since each page's performance.now() starts
    // from its own zero.
    open.onSnapshot(result => result.docChanges().forEach(({ doc }) => (seenAt[doc.id] ??= performance.timeOrigin + performance.now())));
    // The page is handed back after the query has been answered once, so the setup of the listener
    // doesn't count towards the first order.
    await open.get();
  }, port);
  return page;
}

async function measureOrders(till: Page, board: Page, when: string) {
  const times = await repeat(100, async () => {
    const { id, start, acknowledged } = await till.evaluate(async () => {
      const order = firebase.firestore().collection('order').doc();
      const start = performance.now();
      await order.set({ detail: { shopkey: 'cafe', state: 1 }, orderinfo: { orderdate: new Date() } });
      // The start is sent in the shared clock for the comparison with the board, while the
      // acknowledgement is a plain difference within this page.
      return { id: order.id, start: performance.timeOrigin + start, acknowledged: performance.now() - start };
    });
    // Polling every 5 ms decides just when the bench learns of the arrival. The value it reads is
    // the time that the board itself noted, so the polling adds nothing to the figure.
    const seen = await board.waitForFunction(id => seenAt[id], id, { polling: 5 });
    return { acknowledged, seen: (await seen.jsonValue()) - start };
  });
  const [acknowledged, seen] = [times.map(time => time.acknowledged), times.map(time => time.seen)];
  for (const percent of [50, 95]) report(`write acknowledged, ${when}, p${percent}`, percentile(acknowledged, percent), 'ms');
  for (const percent of [50, 95]) report(`write seen by another browser, ${when}, p${percent}`, percentile(seen, percent), 'ms', 50);
}

/**
 * State 0 keeps these orders out of the board's query, which asks for state 1. They weigh on the
 * database but not on the result that the board follows.
 */
const servedOrder = (number: number) => ({
  detail: { shopkey: 'cafe', state: 0, tableno: number % 20, processdone: serverTime() },
  orderinfo: { orderdate: new Date(), orderno: `A${number}`, paid: 'paid', total: 31.5 },
  item: [1, 2, 3].map(line => ({ name: `Flat white ${line}`, price: 10.5, qty: 1, extra: [{ name: 'Oat milk', price: 0.8 }], note: '' })),
});

/** Each order is a document of its own; ten go in one commit. */
async function writeOrders(port: number, count: number) {
  // Round 3 writes orders 30 to 39. The count should be a multiple of ten: 25 would give 2.5
  // rounds, which the loop takes as three, and so 30 orders.
  await repeat(count / 10, async round => {
    const numbers = Array.from({ length: 10 }, (_, at) => round * 10 + at);
    const response = await fetch(`http://127.0.0.1:${port}/v1/${root}:commit`, {
      method: 'POST',
      headers: { Authorization: 'Bearer owner' },
      body: JSON.stringify({ writes: numbers.map(number => toWrite('set', `${root}/order/${number}`, servedOrder(number))) }),
    });
    // The body is read before the status is checked, so a refused commit stops the bench with the
    // server's own words.
    const answer = await response.text();
    if (!response.ok) throw new Error(answer);
  });
}

const bench: Bench = async browser => {
  const dataDir = mkdtempSync(join(tmpdir(), 'bench-'));
  const cloud = fork(projectFile('cloud/firestore/process.fixture.ts'), ['0', dataDir], { execArgv: ['--import', 'tsx'] });
  // Resolves with the next message that comes after the call. It therefore has to be called in the
  // same turn as the fork or the send that provokes the message, before the event loop can deliver
  // a reply.
  const answer = async () => (await once(cloud, 'message'))[0] as number;
  try {
    const port = await answer();
    const [till, board] = [await openBoard(browser, port), await openBoard(browser, port)];
    await measureOrders(till, board, 'empty database');
    await writeOrders(port, 50_000);
    await measureOrders(till, board, 'beside 50,000 orders');
    await openBoard(browser, port).then(page => page.close());
    cloud.send('weigh');
    // The process answers in bytes: 209,715,200 / 2 ** 20 would be printed as 200 MB, just within
    // the goal.
    report('memory of the cloud after 50,000 writes', (await answer()) / 2 ** 20, 'MB', 200);
    await Promise.all([till.close(), board.close()]);
  } finally {
    // Runs after a failure too, so that neither the child process nor its data directory outlives
    // the bench.
    cloud.kill();
    rmSync(dataDir, { recursive: true, force: true });
  }
};

export default bench;
