import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { openWorld } from '../open-world';

export const SHOWN = 'ion-router-outlet > .ion-page:not(.ion-page-hidden, .ion-page-invisible)';

/** Goes to an address as the browser's history buttons do: loading the app anew for each would take minutes. */
export const travel = (page: Page, address: string) =>
  page.evaluate(address => {
    history.pushState(null, '', address);
    dispatchEvent(new PopStateEvent('popstate'));
  }, address);

/** Goes there from the public order page, and waits until the page that it leads to is the only one shown. */
export async function visit(page: Page, address: string) {
  const shown = () => page.locator(SHOWN).evaluateAll(pages => pages.map(({ localName }) => localName).join());
  // The page before may still be sending its visitor elsewhere, so the way back is taken until it holds.
  await expect.poll(() => travel(page, '/order').then(shown), { message: `before ${address}` }).toBe('app-order');
  await travel(page, address);
  const arrive = async () => {
    // The page before has called its visitor back to where he came from.
    if (new URL(page.url()).pathname === '/order') await travel(page, address);
    return shown();
  };
  await expect.poll(arrive, { message: address }).toMatch(/^(?!app-order$)[\w-]+$/);
}

/** A visitor gets a page, and no console error, at each address. They are given by parent, separated by blanks. */
export async function visitAll(children: Record<string, string>) {
  const page = await (await openWorld()).open('/order');
  for (const address of Object.entries(children).flatMap(([parent, names]) => names.split(/\s+/).map(name => parent + name)))
    await visit(page, address);
}
