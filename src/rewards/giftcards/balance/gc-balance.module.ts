/*
 * Makes the balance page the default route of its lazily loadable module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { GcBalancePage } from './gc-balance.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: GcBalancePage }])] })
export class GcBalancePageModule {}
