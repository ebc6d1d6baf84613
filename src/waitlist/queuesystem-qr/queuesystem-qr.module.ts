/*
 * Shows QueuesystemQrPage at the empty path below the address that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { QueuesystemQrPage } from './queuesystem-qr.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: QueuesystemQrPage }])] })
export class QueuesystemQrPageModule {}
