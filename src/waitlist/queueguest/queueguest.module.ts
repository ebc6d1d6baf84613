/*
 * Shows QueueguestPage at the empty path below the address that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { QueueguestPage } from './queueguest.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: QueueguestPage }])] })
export class QueueguestPageModule {}
