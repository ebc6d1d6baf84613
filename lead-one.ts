/*
 * Opens the sales report as the owner in a freshly seeded world, runs axe on it and prints the
 * elements with too little colour contrast, then the classes and text of each segment button.
 */
import { chromium } from 'playwright-core';
import { readFileSync } from 'node:fs';
import { launchOptions, World } from './journeys/world';
const b = await chromium.launch(launchOptions());
const w = await World.start(b);
const p = await w.open('/home', { as: 'owner', screen: 'tablet' });
await p.goto(w.address + '/saleresult');
await p.waitForTimeout(3000);
// This defines `window.axe` in the page, so it has to come after the last navigation and before
// the run.
await p.evaluate(readFileSync('node_modules/axe-core/axe.min.js', 'utf8'));
console.log(
  await p.evaluate(async () => {
    const r = await (window as any).axe.run({ exclude: ['.segment-button-disabled', '.segment-disabled'] });
    return JSON.stringify(
      r.violations.filter((v: any) => v.id == 'color-contrast').map((v: any) => v.nodes.map((n: any) => [n.target, n.failureSummary])),
      null,
      1,
    );
  }),
);
console.log(await p.evaluate(() => [...document.querySelectorAll('ion-segment-button')].map(e => e.className + '|' + e.textContent)));
await w.close();
await b.close();
process.exit(0);
