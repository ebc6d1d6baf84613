/*
 * Binds the empty child path to ApppaidchkPage, for a route that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ApppaidchkPage } from './apppaidchk.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ApppaidchkPage }])] })
export class ApppaidchkPageModule {}
