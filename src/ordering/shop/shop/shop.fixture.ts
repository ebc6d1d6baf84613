import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { expect, onTestFinished, vi } from 'vitest';
import { cartModal, consentModal, detailModal } from '#ordering/cart';
import { type MenuItem, type Shop, slugOf } from '#records';
import { deviceOn, menuItem, type Prepared, projectWith, shop, type TestDevice } from '#testing';
import { ShopPage } from './shop.page';

// Compiling these takes a busy machine longer than a test waits for a dialog.
await Promise.all([cartModal.load(), consentModal.load(), detailModal.load()]);

type Params = Record<string, string>;

/** The shop "cafe1" with these items, a latte unless told, and the links "t5", "t12" and "tw". */
export function cafe(fields: Shop = {}, items: Partial<MenuItem>[] = [{ price_dinein: 5 }], more: Prepared = {}) {
  return projectWith({
    'list/cafe1': shop(fields),
    ...Object.fromEntries(items.map(menuItem).map(item => [`list/cafe1/menu/${slugOf(item.name)}`, item])),
    'qrlink/t5': { shopkey: 'cafe1', do: '5' },
    'qrlink/t12': { shopkey: 'cafe1', do: '12' },
    'qrlink/tw': { shopkey: 'cafe1', shopname: 'Test Cafe', do: 'takeaway' },
    ...more,
  });
}

export const phoneOn: typeof deviceOn = (project, options) => deviceOn(project, { session: true, ...options });

/** Opens the page by a route's parameters, and waits until it has a menu or knows why not. */
export async function visit(device: TestDevice, params: Params = { key: 'cafe1' }, query: Params = {}) {
  const snapshot = { paramMap: convertToParamMap(params), queryParamMap: convertToParamMap(query) };
  const page = device.make(ShopPage, {}, [{ provide: ActivatedRoute, useValue: { snapshot } }]);
  page.ngOnInit();
  page.ionViewDidEnter();
  await loaded(page);
  return page;
}

export const loaded = (page: ShopPage) => expect.poll(() => page.shop.loading).toBe(false);

/** Stops the date and the minute checks at a time; the database's own timers run on. */
export function clockAt(time: string) {
  vi.useFakeTimers({ now: new Date(time), toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
}
