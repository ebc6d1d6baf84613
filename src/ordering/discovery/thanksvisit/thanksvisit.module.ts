/*
 * Serves the thank-you page at the empty path below wherever this module is loaded.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ThanksvisitPage } from './thanksvisit.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ThanksvisitPage }])] })
export class ThanksvisitPageModule {}
