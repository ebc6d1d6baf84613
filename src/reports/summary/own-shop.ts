import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import type { Shop } from '#records';

/** The shop of whoever is signed in. The payment platform's side is about this one only, also for administrators. */
export class OwnShop {
  private readonly gv = inject(GlobalVarService);

  shoptofilter = '';
  /** None for those who may not see its money. */
  currentShopData?: Shop;

  getShopVal() {
    return (this.shoptofilter ||= this.gv.user?.shopkey ?? '');
  }
}
