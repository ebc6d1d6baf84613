/*
 * Shows the notification setting page at the empty path below wherever this module is mounted.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { NotificationSettingPage } from './setting.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: NotificationSettingPage }])] })
export class SettingPageModule {}
