/*
 * Opens the voucher page at the empty path below its parent route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { VoucherPage } from './voucher.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: VoucherPage }])] })
export class VoucherPageModule {}
