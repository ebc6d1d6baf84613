import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { AxeResults, RunOptions } from 'axe-core';
import { expect } from 'vitest';
import { root } from '../../tools/ready.mjs';
import { openWorld } from '../open-world';
import type { Visit } from '../world';
import { SHOWN, travel } from './travel';

const axe = readFileSync(join(root, 'node_modules/axe-core/axe.min.js'), 'utf8');

/** Waits until the page has not changed for a moment, or for at most a few seconds where something always moves. */
async function settled(page: Page) {
  await unchanged(page);
  // What is still fading in is too pale to be read. What moves with scrolling never ends by itself.
  await page.evaluate(async () => {
    const fading = document
      .getAnimations()
      .filter(
        ({ playState, effect, timeline }) =>
          playState === 'running' && effect?.getTiming().iterations === 1 && timeline === document.timeline,
      );
    await Promise.allSettled(fading.map(({ finished }) => finished));
  });
}

const unchanged = (page: Page) =>
  page.locator('ion-app').evaluate(
    app =>
      new Promise<void>(done => {
        const finish = () => (observer.disconnect(), done());
        const latest = setTimeout(finish, 4000);
        let quiet = setTimeout(finish, 400);
        const observer = new MutationObserver(() => {
          clearTimeout(quiet);
          quiet = setTimeout(() => (clearTimeout(latest), finish()), 400);
        });
        observer.observe(app, { subtree: true, childList: true, attributes: true, characterData: true });
      }),
  );

/** What keeps people from using the page that is on show, and words that no person has written. */
async function faultsOn(page: Page): Promise<string[]> {
  const violations = await page.evaluate(async () => {
    const run = (globalThis as unknown as { axe: { run(where: object, options: RunOptions): Promise<AxeResults> } }).axe.run;
    const results = await run(document, { resultTypes: ['violations'] });
    return results.violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`));
  });
  const odd = /.{0,30}\b(undefined|NaN|\[object Object\]|Invalid Date)\b.{0,30}/.exec(await page.locator(SHOWN).last().innerText());
  return [...violations, ...(odd ? [`odd text: ${odd[0]}`] : [])];
}

/** Expects no fault on what the page shows now, such as a dialog that only a tap opens. What is only passing by is none. */
export async function expectNoFaults(page: Page, message?: string) {
  await page.evaluate(axe);
  await expect.poll(() => settled(page).then(() => faultsOn(page)), { message }).toEqual([]);
}

/** A screen for guests keeps its window, also when another address is opened. */
async function freeWindow(page: Page) {
  const isLocked = await page.evaluate(() => Object.keys(sessionStorage).some(key => key.includes('.lock_')));
  if (!isLocked) return;
  await page.evaluate(() => sessionStorage.clear());
  await page.goto('/home');
}

/** Goes to these addresses, given with blanks between them, and expects no fault on any. */
export async function expectUsable(addresses: string, who: Visit = {}) {
  const page = await (await openWorld()).open('/home', who);
  // Else a till would load the page anew when it first opens, amid the search for faults.
  await page.evaluate(() => localStorage.setItem('servora.staffDevice', 'true'));
  await page.reload();
  await page.locator(SHOWN).waitFor();
  for (const address of addresses.split(/\s+/)) {
    await travel(page, address);
    await expectNoFaults(page, address);
    await freeWindow(page);
  }
}
