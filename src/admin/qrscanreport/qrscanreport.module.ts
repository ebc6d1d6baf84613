/*
 * Makes the scan report page the root of whichever route loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { QrscanreportPage } from './qrscanreport.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: QrscanreportPage }])] })
export class QrscanreportPageModule {}
