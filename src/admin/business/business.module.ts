/*
 * Binds the empty child path to BusinessPage, for a route that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BusinessPage } from './business.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: BusinessPage }])] })
export class BusinessPageModule {}
