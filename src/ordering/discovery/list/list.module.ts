import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { toolGuard } from '#app';

/** Whoever works for a shop may still found one of their own, which has the key "0" until then. */
const newShopOrInfo = toolGuard('shopInfo', ({ params }) => params['id'] === '0');

const routes: Routes = [
  // Fetched by itself: every link to a shop passes through this module.
  { path: '', pathMatch: 'full', loadComponent: () => import('./list.page').then(m => m.ListPage) },
  // Tried first, so that the shop's own child routes win over a table of the same name.
  { path: 'shop/:key/:name', loadChildren: () => import('../../shop/shop/shop.module').then(m => m.ShopPageModule) },
  { path: 'shop/:key/:name/:do', loadChildren: () => import('../../shop/shop/shop.module').then(m => m.ShopPageModule) },
  { path: 'detail', loadChildren: () => import('../../cart/detail/detail.module').then(m => m.DetailPageModule) },
  { path: 'addshop', loadChildren: () => import('../../../settings/addshop/addshop.module').then(m => m.AddshopPageModule) },
  {
    path: 'addshop/:id',
    canActivate: [newShopOrInfo],
    loadChildren: () => import('../../../settings/addshop/addshop.module').then(m => m.AddshopPageModule),
  },
  {
    path: 'addshop/:id/:fromreg',
    canActivate: [newShopOrInfo],
    loadChildren: () => import('../../../settings/addshop/addshop.module').then(m => m.AddshopPageModule),
  },
  {
    path: 'addmenu',
    canActivate: [toolGuard('orders')],
    loadChildren: () => import('../../../menu/addmenu/addmenu.module').then(m => m.AddmenuPageModule),
  },
  { path: 'location', loadChildren: () => import('../location/location.module').then(m => m.LocationPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ListPageModule {}
