import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { SummaryPage } from './summary.page';

const routes: Routes = [
  { path: '', component: SummaryPage },
  {
    path: 'transaction-detail',
    loadChildren: () => import('./transaction-detail/transaction-detail.module').then(m => m.TransactionDetailPageModule),
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class SummaryPageModule {}
