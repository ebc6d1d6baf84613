import { createEnvironmentInjector, type EnvironmentInjector, importProvidersFrom, Injector, type Type } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';
import { expect, it } from 'vitest';
import { AppRoutingModule } from './app-routing.module';
import { withLastingCache } from './lasting-cache';

const SHOP_PAGES = ['home/list/shop/:key/:name', 'home/list/shop/:key/:name/:do', 'q/:qrkey'].flatMap(shop =>
  ['', '/detail/:name', '/thanksvisit', '/tableorder', '/consentalert'].map(page => shop + page),
);

/** For guests, customers and drivers, or pages that see for themselves who is there. What only a shop's staff may do is never among them. */
const OPEN_TO_EVERYBODY = `home home/list home/list/detail home/list/addshop home/list/location home/loyalty-guide
  qr/:id/:tblno m/:namelower menu/:shopkey order order/cart order/done site bk/:id bk/:id/:cd
  queuesystem-qr/:qrkey waitingguest/:doc wg/:doc registerwaiting giftcard gc-term-and-conditions o/:id
  signin myaccount myorderhistory setting news contact becomepartner signdriver driver deliveryrecords
  applicant apppaidchk qrscanreport barcode-generator servora-dev-home openai-test google-map-booking-server-test android-kiosk-dev
  facebook-api-dev ios-sync`;

const routesOf = (module: unknown) =>
  createEnvironmentInjector([importProvidersFrom(module as Type<unknown>)], Injector.NULL as EnvironmentInjector)
    .get(ROUTES)
    .flat();

/** The addresses that no guard stands before, neither their own nor that of a page above. */
async function unguarded(routes: Routes, parent = ''): Promise<string[]> {
  const found = routes.map(async ({ path, canActivate = [], component, loadComponent, children, loadChildren }) => {
    if (canActivate.some(guard => guard !== withLastingCache)) return [];
    const address = [parent, path].filter(Boolean).join('/');
    const below = children ?? (loadChildren ? routesOf(await loadChildren()) : []);
    return [...(component || loadComponent ? [address] : []), ...(await unguarded(below, address))];
  });
  return (await Promise.all(found)).flat();
}

it('has a guard before every page that is not meant for everybody', async () => {
  const open = await unguarded(routesOf(AppRoutingModule));
  expect(open.toSorted()).toEqual([...SHOP_PAGES, ...OPEN_TO_EVERYBODY.split(/\s+/)].toSorted());
  // Most of the app is loaded for it.
}, 120_000);
