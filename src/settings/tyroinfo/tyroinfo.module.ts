/*
 * Makes the terminal log page the default screen of its lazily loaded route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TyroinfoPage } from './tyroinfo.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TyroinfoPage }])] })
export class TyroinfoPageModule {}
