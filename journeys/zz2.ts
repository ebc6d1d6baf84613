/*
 * Times a till with a large menu: how long the order screen takes to open, and how long a touched
 * dish takes to appear in the cart under different style rules. `main` replaces the menu before
 * the board opens, measures the opening once, then tries the rules one after another on the same
 * page. The cart is never emptied between them, so later rules are measured with a longer cart.
 * For each rule it prints the median and the trace events that took the most thread time per tap.
 */
import type { Page } from 'playwright-core';
import { type MenuItem, slugOf } from '#records';
import { openBoard } from './board-steps';
import { entry } from './entry-steps';
import { tap } from './steps';
import { World, launchOptions } from './world';
import { type Bench, percentile, repeat, report } from '../tools/bench/figure';

const ITEMS = 300;
const CATEGORIES = 15;
const SHOP = 'list/till-prepay';

/** The shop's dishes over and over, each added by one touch. */
function prepare({ documents }: World) {
  // Read before the batch deletes them, because the new dishes are made from these.
  const dishes = documents.list<MenuItem>({ collection: `${SHOP}/menu` });
  const names = Array.from({ length: CATEGORIES }, (_, at) => `Category ${at + 1}`);
  documents.batch(batch => {
    batch.update(SHOP, { newOrderedCate: names.map(name => ({ name, slug: slugOf(name) })), addorder_option: { onetouch: true } });
    for (const { id } of dishes) batch.delete(`${SHOP}/menu/${id}`);
    for (let at = 0; at < ITEMS; at++) {
      const { data: dish } = dishes[at % dishes.length];
      // These fields win over the copied dish. Item 17 gets names[17 % 15], which is 'Category 3',
      // and 300 items over 15 categories make 20 in each.
      const own = { name: `${dish.name} ${at}`, category: names[at % CATEGORIES], menustatus: true, options: null };
      batch.set(`${SHOP}/menu/item${at}`, { ...dish, ...own });
    }
  });
}

/** The ms from a tap on `target` until the frame in which `shown` has been drawn. Both are expressions of the page. */
function timeOfTap(page: Page, target: string, shown: string) {
  // The clock starts at the beginning of a frame. If the first look, still within that frame,
  // finds the result, the timeout fires after the frame's layout and paint, so these count too;
  // otherwise each later frame looks again. It never resolves if `shown` stays falsy.
  return page.evaluate<number>(`new Promise(resolve => requestAnimationFrame(() => {
    const start = performance.now();
    ${target}.click();
    const look = () => (${shown} ? setTimeout(() => resolve(performance.now() - start)) : requestAnimationFrame(look));
    queueMicrotask(look);
  }))`);
}

async function opening(page: Page) {
  const tile = `[...document.querySelectorAll('button')].find(button => button.textContent.includes('Takeaway New Order'))`;
  // The height is 0 until the card is laid out, so a card that is merely in the document does not
  // count.
  const ms = await timeOfTap(page, tile, `document.querySelector('app-menu-card')?.offsetHeight`);
  await page.waitForTimeout(500);
  return ms;
}

/**
 * The tap on card `at` waits for cart line `at`, so `first` must equal the number of lines already
 * in the cart. With 24 lines, round 0 taps card 24 and waits for the 25th line.
 */
async function taps(page: Page, first: number) {
  const times = await repeat(12, async round => {
    await page.waitForTimeout(200);
    const at = first + round;
    return timeOfTap(page, `document.querySelectorAll('app-menu-card button')[${at}]`, `document.querySelectorAll('app-cart-line')[${at}]`);
  });
  return percentile(times, 50);
}


import { chromium } from 'playwright-core';
async function main(){ const browser=await chromium.launch(launchOptions());
  const world = await World.start(browser); prepare(world);
  const page = await openBoard(world, { as: 'prepay' }); await page.waitForTimeout(4000);
  console.log('open',await opening(page)); await page.waitForTimeout(2500);
  const c=await page.context().newCDPSession(page); await c.send('Performance.enable',{timeDomain:'threadTicks'});
  const m=async()=>Object.fromEntries((await c.send('Performance.getMetrics')).metrics.map(x=>[x.name,x.value]));
  let n=0; for (const css of ['','','ion-router-outlet{content-visibility:hidden}','app-cart-panel .lines{contain:strict} app-cart-panel{contain:strict}','app-menu-card{contain:layout paint}','app-menu-panel .list{will-change:scroll-position;background:#eee} app-cart-panel .lines{will-change:scroll-position;background:#fff}']){
 const h=await page.addStyleTag({content:css||'x{}'}); await page.waitForTimeout(300);
 // `tdur` is in microseconds and there are 12 taps, so dividing by 12000 gives milliseconds per
 // tap: 24000 in all prints as 2.0, and 36 events as x3.0.
 await browser.startTracing(page,{categories:['devtools.timeline']});const ms=await taps(page,n);n+=12;const ev=JSON.parse((await browser.stopTracing()).toString()).traceEvents;const t:any={};for(const e of ev)if(e.tdur){t[e.name]??=[0,0];t[e.name][0]+=e.tdur/12000;t[e.name][1]+=1/12};console.log(css,ms|0,Object.entries(t).sort((a:any,b:any)=>b[1][0]-a[1][0]).slice(0,7).map(([k,v]:any)=>`${k} ${v[0].toFixed(1)} x${v[1].toFixed(1)}`).join(', '));
 // Removed before the next rule goes in, so that their effects do not add up.
 await h.evaluate((e:any)=>e.remove());}
  await world.close();await browser.close()}
main()
