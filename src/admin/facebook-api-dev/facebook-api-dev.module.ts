/*
 * Binds the empty child path to FacebookApiDevPage, for a route that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { FacebookApiDevPage } from './facebook-api-dev.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: FacebookApiDevPage }])] })
export class FacebookApiDevPageModule {}
