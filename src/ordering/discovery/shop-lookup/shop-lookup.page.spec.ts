/*
 * Opens a short address against a few stored shops and checks which shop it leads to and what it
 * shows on the way. openAddress awaits getdata, so the navigation is recorded when it returns.
 */
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { expect, it, vi } from 'vitest';
import { Held } from '#platform';
import { deviceOn, projectWith, shop } from '#testing';
import { ShopLookupPage } from './shop-lookup.page';

async function openAddress(namelower: string, shops: Parameters<typeof projectWith>[0]) {
  // Skips one wait, the greeting, which would hold the test for two seconds.
  vi.spyOn(Held.prototype, 'wait').mockResolvedValueOnce();
  const device = await deviceOn(await projectWith(shops));
  const route = { snapshot: { paramMap: convertToParamMap({ namelower }) } };
  const page = device.make(ShopLookupPage, {}, [{ provide: ActivatedRoute, useValue: route }]);
  await page.getdata();
  return { page, visited: device.navigation.visited };
}

it("leads to the shop of that name, not to another that has stored the shop's address as its own", async () => {
  // Both shops store this address, so only the name can decide: 'Jetty Cafe' yields it as a slug
  // and 'Rival' does not.
  const namelower = 'jettycafe';
  const { visited } = await openAddress(namelower, {
    'list/jetty': shop({ name: 'Jetty Cafe', namelower }),
    'list/rival': shop({ name: 'Rival', namelower }),
  });
  expect(visited).toEqual(['/home/list/shop/jetty/Jetty%20Cafe']);
});

it('greets with the name alone where nobody has approved the shop', async () => {
  const unseen = shop({ name: 'Refunds', namelower: 'refunds', shortinfo: 'Your card was charged', status: 0 });
  expect((await openAddress('refunds', { 'list/refunds': unseen })).page.shop).toEqual({ name: 'Refunds' });
});
