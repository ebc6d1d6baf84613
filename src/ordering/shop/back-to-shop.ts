import { inject } from '@angular/core';
import { type CanActivateFn, type Route, Router } from '@angular/router';
import type { ShopTab } from './shop/shop-state';

/** The route of a dialog that is nothing without its shop page: it leads there, to the tab that tells the same. */
export function backToShop(tab?: ShopTab): Route {
  const toShop: CanActivateFn = (_route, { url }) => {
    const [path] = url.split(/[?#]/);
    return inject(Router).parseUrl(path.slice(0, path.lastIndexOf('/')) + (tab ? `?tab=${tab}` : ''));
  };
  return { path: '', canActivate: [toShop], children: [] };
}
