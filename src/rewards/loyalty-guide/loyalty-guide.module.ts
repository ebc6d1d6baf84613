/*
 * Makes the loyalty guide the default route of a module that can be loaded lazily.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { LoyaltyGuidePage } from './loyalty-guide.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: LoyaltyGuidePage }])] })
export class LoyaltyGuidePageModule {}
