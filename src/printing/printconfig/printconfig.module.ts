/*
 * Lazy-loadable routing for the printer settings: the empty path shows `PrintconfigPage`.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PrintconfigPage } from './printconfig.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PrintconfigPage }])] })
export class PrintconfigPageModule {}
