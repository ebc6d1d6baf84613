/*
 * Makes the gift card terms page the default route of a module that can be loaded lazily.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { GcTermAndConditionsPage } from './gc-term-and-conditions.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: GcTermAndConditionsPage }])] })
export class GcTermAndConditionsPageModule {}
