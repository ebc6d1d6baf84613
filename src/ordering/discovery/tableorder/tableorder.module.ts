/*
 * Leads the empty child path to TableorderPage, which is standalone and needs no declaration.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TableorderPage } from './tableorder.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TableorderPage }])] })
export class TableorderPageModule {}
