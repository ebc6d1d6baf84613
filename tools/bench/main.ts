// npm run bench [-- NAME …]: runs every `*.bench.ts` of this folder, or those named.
import { readdirSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { launchOptions } from '../../journeys/world';
import type { Bench } from './figure';

const wanted = process.argv.slice(2);
const files = readdirSync(import.meta.dirname).filter(
  file => file.endsWith('.bench.ts') && (!wanted.length || wanted.includes(file.replace('.bench.ts', ''))),
);

const browser = await chromium.launch(launchOptions());
try {
  for (const file of files.sort()) await ((await import(`./${file}`)) as { default: Bench }).default(browser);
} finally {
  await browser.close();
}
// The SDK leaves timers behind.
process.exit();
