/*
 * Maps the addresses below the shop's own to pages: the empty path shows ShopPage, and each other
 * path imports its module only when it is first visited.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { ShopPage } from './shop.page';

/**
 * The empty path has no children, so a longer address falls through it to the entries below. With
 * "detail/latte", the second entry matches and its page gets "latte" as the route parameter
 * "name".
 */
const routes: Routes = [
  { path: '', component: ShopPage },
  { path: 'detail/:name', loadChildren: () => import('../../cart/detail/detail.module').then(m => m.DetailPageModule) },
  { path: 'openinghours', loadChildren: () => import('../openinghours/openinghours.module').then(m => m.OpeninghoursPageModule) },
  { path: 'reviews', loadChildren: () => import('../reviews/reviews.module').then(m => m.ReviewsPageModule) },
  { path: 'thanksvisit', loadChildren: () => import('../../discovery/thanksvisit/thanksvisit.module').then(m => m.ThanksvisitPageModule) },
  { path: 'tableorder', loadChildren: () => import('../../discovery/tableorder/tableorder.module').then(m => m.TableorderPageModule) },
  { path: 'franchiselist', loadChildren: () => import('../franchiselist/franchiselist.module').then(m => m.FranchiselistPageModule) },
  { path: 'consentalert', loadChildren: () => import('../../cart/consentalert/consentalert.module').then(m => m.ConsentalertPageModule) },
  { path: 'notice', loadChildren: () => import('../notice/notice.module').then(m => m.NoticePageModule) },
];

/**
 * forChild adds these routes to the router that the app already has, without providing a second
 * one.
 */
@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ShopPageModule {}
