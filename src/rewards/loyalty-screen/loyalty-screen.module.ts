/*
 * Makes the loyalty screen the default route of a module that can be loaded lazily.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { LoyaltyScreenPage } from './loyalty-screen.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: LoyaltyScreenPage }])] })
export class LoyaltyScreenPageModule {}
