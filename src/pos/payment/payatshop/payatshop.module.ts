import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { placeholder } from '#app';

const routes: Routes = [
  placeholder('Pay'),
  { path: 'splitpay', loadChildren: () => import('../splitpay/splitpay.module').then(m => m.SplitpayPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class PayatshopPageModule {}
