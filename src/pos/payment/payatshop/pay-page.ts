import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import type { Doc, Held } from '#platform';
import type { Bill, BillDocket } from '#records';
import { Dialogs, modal } from '#ui';

export const payatshopModal = modal(() => import('./payatshop.page').then(m => m.PayatshopPage), {
  cssClass: 'panel_modal fullwidth max_height',
  // Its own way out first saves what was changed.
  backdropDismiss: false,
});
export const HISTORY = '/orderrecords/history';

type Fields<Name extends keyof GlobalVarService> = Partial<Pick<GlobalVarService, Name>>;

/** What is to be paid: placed orders, an order that is paid before it is placed, or a stored bill. */
export type Checkout =
  | ({ dockets: BillDocket[] } & Fields<'tableDocketsAPADOrderkeys'>)
  | ({ newOrder: BillDocket } & Fields<'newOrderKey' | 'directCheckout'>)
  | ({ bill: Doc<Bill> } & Fields<'billshop' | 'backrouter'>);

function handoverOf(checkout: Checkout): Fields<keyof GlobalVarService> {
  if ('bill' in checkout) {
    const { bill, ...others } = checkout;
    return { ...others, billdata: bill.data, billid: bill.id };
  }
  if ('newOrder' in checkout) {
    const { newOrder, ...others } = checkout;
    return { ...others, tbldata: [newOrder] };
  }
  const { dockets, ...others } = checkout;
  return { ...others, tbldata: dockets };
}

/** The one way into the pay page. What the page is to show it finds in fields of `gv` that only this class writes; `backrouter` it gives back. */
@Injectable({ providedIn: 'root' })
export class PayPage {
  private readonly gv = inject(GlobalVarService);
  private readonly nav = inject(NavController);
  private readonly dialogs = inject(Dialogs);

  /** The latest, since a second tap takes the place of the first while the page loads. */
  private checkout?: Checkout;
  /** Where the back button of other screens leads. */
  private backrouter = '';

  /** As a page, or as a dialog `above` another screen; then it settles when the dialog is closed. Says whether the page is open. */
  async openCheckout(checkout: Checkout, above?: Held): Promise<boolean> {
    this.takeBack();
    this.checkout = checkout;
    this.backrouter = this.gv.backrouter;
    Object.assign(this.gv, handoverOf(checkout));
    let isOpen = false;
    try {
      if (above) await this.dialogs.open(above, payatshopModal, { isModal: true });
      else isOpen = await this.nav.navigateForward('/orderrecords/payatshop', { animated: this.gv.backrouter === HISTORY });
    } finally {
      if (!isOpen && this.checkout === checkout) this.takeBack();
    }
    return isOpen;
  }

  /** Also when the page is left: none of it may reach the next bill. */
  takeBack() {
    const { gv } = this;
    if (gv.backrouter === HISTORY) gv.backrouter = this.backrouter;
    Object.assign(gv, {
      tbldata: null,
      newOrderKey: undefined,
      billdata: null,
      billid: null,
      billshop: null,
      tableDocketsAPADOrderkeys: [],
      directCheckout: false,
    });
  }
}
