import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { expect, it, vi } from 'vitest';
import { Held } from '#platform';
import { deviceOn, projectWith, shop } from '#testing';
import { ShopLookupPage } from './shop-lookup.page';

it("leads to the shop of that name, not to another that has stored the shop's address as its own", async () => {
  vi.spyOn(Held.prototype, 'wait').mockResolvedValueOnce();
  const namelower = 'jettycafe';
  const project = await projectWith({
    'list/jetty': shop({ name: 'Jetty Cafe', namelower }),
    'list/rival': shop({ name: 'Rival', namelower }),
  });
  const device = await deviceOn(project);
  const route = { snapshot: { paramMap: convertToParamMap({ namelower }) } };
  await device.make(ShopLookupPage, {}, [{ provide: ActivatedRoute, useValue: route }]).getdata();
  expect(device.navigation.visited).toEqual(['/home/list/shop/jetty/Jetty%20Cafe']);
});
