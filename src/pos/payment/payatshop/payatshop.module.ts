import { inject, NgModule } from '@angular/core';
import { Router, RouterModule, type Routes } from '@angular/router';
import { GlobalVarService } from '#app';
import { CloudFunctions } from '#platform';
import { fetchDialogsAhead } from './entry';
import { PayatshopPage } from './payatshop.page';

/** After a reload there is none. A page that was made without one would stay in the stack, and serve the next checkout, empty. */
function hasBill() {
  const { billdata, tbldata } = inject(GlobalVarService);
  return !!(billdata || tbldata?.length) || inject(Router).parseUrl('/orderrecords');
}

const routes: Routes = [
  { path: '', component: PayatshopPage, canActivate: [hasBill] },
  { path: 'splitpay', loadChildren: () => import('../splitpay/splitpay.module').then(m => m.SplitpayPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class PayatshopPageModule {
  constructor(functions: CloudFunctions) {
    functions.fetchAhead();
    fetchDialogsAhead();
  }
}
