import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CloudFunctions } from '#platform';
import { fetchDialogsAhead } from './entry';
import { PayatshopPage } from './payatshop.page';

const routes: Routes = [
  { path: '', component: PayatshopPage },
  { path: 'splitpay', loadChildren: () => import('../splitpay/splitpay.module').then(m => m.SplitpayPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class PayatshopPageModule {
  constructor(functions: CloudFunctions) {
    functions.fetchAhead();
    fetchDialogsAhead();
  }
}
