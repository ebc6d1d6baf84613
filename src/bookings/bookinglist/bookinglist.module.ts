import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { placeholder } from '#app';

const routes: Routes = [
  placeholder('Booking calendar'),
  { path: 'bookingdetail', loadChildren: () => import('../bookingdetail/bookingdetail.module').then(m => m.BookingdetailPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class BookinglistPageModule {}
