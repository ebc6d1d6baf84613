import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { isOwnerOrManager } from '#records';

/** Whose payouts whoever is signed in may see: an administrator everybody's, an owner or manager the shop's, a driver his own. */
export class Access {
  private readonly gv = inject(GlobalVarService);

  /** What the link has asked for: "shop" or "delivery". */
  pageTarget: string | null = null;

  get isAdmin() {
    return !!this.gv.user?.admin;
  }

  get seesShops() {
    return this.isAdmin || (!!this.gv.user?.shopkey && isOwnerOrManager(this.gv.user.shopowner));
  }

  get seesDrivers() {
    return this.isAdmin || !!this.gv.user?.driver;
  }

  hasValidUser() {
    return this.seesShops || this.seesDrivers;
  }

  isAdminOrShopManager() {
    return this.isAdmin || (this.pageTarget === 'shop' && this.seesShops);
  }

  isAdminOrDeliveryDriver() {
    return this.isAdmin || (this.pageTarget === 'delivery' && this.seesDrivers);
  }
}
