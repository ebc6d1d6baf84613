import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** The detail needs a booking, so its own address leads to the calendar. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/bookinglist' }])] })
export class BookingdetailPageModule {}
