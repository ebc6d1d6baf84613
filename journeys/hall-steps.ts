// What waiters do on the hall screen.
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { tap } from './steps';

/** Kitchen and hall take no tap on what has only just moved. */
export const AIM_MS = 400;

export const hall = (page: Page) => page.locator('app-hallscreen');
export const row = (page: Page, name: string) => page.locator('app-hall-row', { hasText: name });

export async function serve(page: Page, name: string) {
  await page.waitForTimeout(AIM_MS);
  await tap(row(page, name), 'Served');
  await row(page, name).waitFor({ state: 'detached' });
}

/** Whatever is on top of the list, until so many lines are served. */
export async function serveNext(page: Page, lines: number) {
  const rows = page.locator('app-hall-row');
  await rows.nth(lines - 1).waitFor();
  for (let left = (await rows.count()) - 1; lines > 0; lines--, left--) {
    await page.waitForTimeout(AIM_MS);
    await tap(rows.first(), 'Served');
    await expect.poll(() => rows.count()).toBe(left);
  }
}
