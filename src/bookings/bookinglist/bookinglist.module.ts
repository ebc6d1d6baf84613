/*
 * Shows the booking calendar at the empty path and loads the booking detail's module only once its
 * route is visited.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { BookinglistPage } from './bookinglist.page';

const routes: Routes = [
  { path: '', component: BookinglistPage },
  { path: 'bookingdetail', loadChildren: () => import('../bookingdetail/bookingdetail.module').then(m => m.BookingdetailPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class BookinglistPageModule {}
