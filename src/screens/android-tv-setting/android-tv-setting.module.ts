/*
 * Opens the Android TV settings page at the empty path below its parent route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AndroidTvSettingPage } from './android-tv-setting.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AndroidTvSettingPage }])] })
export class AndroidTvSettingPageModule {}
