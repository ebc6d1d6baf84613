/*
 * Shows the kiosk page at whatever address the parent routes give this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AndroidKioskDevPage } from './android-kiosk-dev.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AndroidKioskDevPage }])] })
export class AndroidKioskDevPageModule {}
