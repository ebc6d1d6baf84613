import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { toolGuard } from '#app';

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
    canActivate: [toolGuard('shopInfo')],
    loadChildren: () => import('../../../settings/addshop/addshop.module').then(m => m.AddshopPageModule),
  },
  { path: 'addshop/:id/:fromreg', loadChildren: () => import('../../../settings/addshop/addshop.module').then(m => m.AddshopPageModule) },
  { path: 'addmenu', loadChildren: () => import('../../../menu/addmenu/addmenu.module').then(m => m.AddmenuPageModule) },
  { path: 'location', loadChildren: () => import('../location/location.module').then(m => m.LocationPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ListPageModule {}
