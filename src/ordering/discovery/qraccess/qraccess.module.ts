/*
 * Leads the empty child path to QraccessPage, which is standalone and needs no declaration.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { QraccessPage } from './qraccess.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: QraccessPage }])] })
export class QraccessPageModule {}
