/*
 * Shows QueuesystemQrCreatePage at the empty path below the address that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { QueuesystemQrCreatePage } from './queuesystem-qr-create.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: QueuesystemQrCreatePage }])] })
export class QueuesystemQrCreatePageModule {}
