/*
 * Makes the page of sent campaigns and their costs the default screen of its route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CreditHistoryPage } from './credit-history.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CreditHistoryPage }])] })
export class CreditHistoryPageModule {}
