import { inject, NgModule } from '@angular/core';
import { Router, RouterModule, type Routes } from '@angular/router';
import { GlobalVarService } from '#app';
import { CloudFunctions } from '#platform';
import { divideitemPopover } from '#pos/entry/divideitem';
import { PayatshopPage } from './payatshop.page';
import { dividePopover } from './splitting';
import { paycardModal } from './tenders/card-taking';
import { giftcardPayModal, voucherPayModal } from './tenders/prepaid-taking';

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
    // A bill must still be split and paid when the network has gone before the first checkout.
    for (const dialog of [dividePopover, divideitemPopover, paycardModal, giftcardPayModal, voucherPayModal])
      dialog.load().catch(() => undefined);
  }
}
