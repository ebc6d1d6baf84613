/*
 * Makes the split page the default route of a module that a parent route can load.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { SplitpayPage } from './splitpay.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: SplitpayPage }])] })
export class SplitpayPageModule {}
