import { chromium } from 'playwright-core';
import { readFileSync } from 'node:fs';
import { launchOptions } from './journeys/world';
const b = await chromium.launch(launchOptions());
const p = await (await b.newContext({ viewport: { width: 390, height: 844 } })).newPage();
await p.goto('http://localhost:8300' + process.argv[2]);
await p.waitForTimeout(5000);
await p.evaluate(readFileSync('node_modules/axe-core/axe.min.js', 'utf8'));
console.log(
  await p.evaluate(async () => {
    const r = await (window as any).axe.run();
    return r.violations
      .filter((v: any) => v.impact !== 'moderate' && v.impact !== 'minor')
      .map(
        (v: any) =>
          v.id +
          v.nodes
            .map(
              (n: any) =>
                n.failureSummary +
                JSON.stringify(n.any.concat(n.all, n.none).flatMap((x: any) => x.relatedNodes.map((y: any) => y.html.slice(0, 200)))),
            )
            .join('\n'),
      )
      .join('\n');
  }),
);
await b.close();
