/*
 * Makes the terminal pairing page the default screen of its lazily loaded route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TyrosettingPage } from './tyrosetting.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TyrosettingPage }])] })
export class TyrosettingPageModule {}
