/*
 * Serves `CashinoutPage` at the empty path of the route that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CashinoutPage } from './cashinout.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CashinoutPage }])] })
export class CashinoutPageModule {}
