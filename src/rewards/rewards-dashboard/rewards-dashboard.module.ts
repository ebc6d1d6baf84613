/*
 * Gives the router a module whose empty child path shows the dashboard page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { RewardsDashboardPage } from './rewards-dashboard.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: RewardsDashboardPage }])] })
export class RewardsDashboardPageModule {}
