/*
 * Makes the opt-out page the default screen of its lazily loaded route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OptoutPage } from './optout.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OptoutPage }])] })
export class OptoutPageModule {}
