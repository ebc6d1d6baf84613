/*
 * Binds the empty child path to IosSyncPage, for a route that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { IosSyncPage } from './ios-sync.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: IosSyncPage }])] })
export class IosSyncPageModule {}
