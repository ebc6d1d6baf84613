/*
 * Makes the news posting page the root of whichever route loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OtherPage } from './other.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OtherPage }])] })
export class OtherPageModule {}
