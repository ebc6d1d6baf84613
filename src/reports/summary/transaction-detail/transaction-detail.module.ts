import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TransactionDetailPage } from './transaction-detail.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TransactionDetailPage }])] })
export class TransactionDetailPageModule {}
