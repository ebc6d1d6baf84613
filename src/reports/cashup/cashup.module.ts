/*
 * Serves `CashupPage` at the empty path of the route that loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CashupPage } from './cashup.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CashupPage }])] })
export class CashupPageModule {}
