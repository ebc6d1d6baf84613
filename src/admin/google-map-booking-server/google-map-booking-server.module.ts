/*
 * Binds the empty child path to GoogleMapBookingServerPage, for a route that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { GoogleMapBookingServerPage } from './google-map-booking-server.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: GoogleMapBookingServerPage }])] })
export class GoogleMapBookingServerPageModule {}
