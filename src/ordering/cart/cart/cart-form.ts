import { Directive, Input } from '@angular/core';
import type { GlobalVarService } from '#app';
import { type CartEntry, findTable, type OrderType, type ServiceType, type Shop, tableNumber } from '#records';
import { type Sale, saleTotals, tablePayMode, takesOrderType } from '#records/sale';
import type { PickupTime } from '../checkout/pickup-time';

/** What the customer has entered in a cart, and all that follows from its entry, its shop and the visit. */
@Directive()
export abstract class CartForm {
  /** The shop that the opener shows. Without `shopkey`, or with another shop's lines, the cart reads its own. */
  @Input() shopdata: Shop = {};
  @Input() shopkey?: string;
  @Input() pax = 1;
  @Input() useCustomerNo = false;
  @Input() scannedQR = false;

  /** The entry of `gv.cart`. It stays here, for its settings, when the cart is emptied. */
  entry: CartEntry = { shopkey: '', item: [] };
  shopclosed = false;

  name?: string;
  contact?: string;
  email?: string;
  comment: string | null = null;
  /** The answer to the question that the table's QR link asks. */
  customMemo = '';
  guestCustomerInfo = '';
  tblpwd = '';
  payment: 'newcard' | 'later' = 'newcard';
  paymethodLoading = false;
  scheduleOrderType: 'asap' | 'schedule' = 'asap';
  scheduleOrderTime?: PickupTime;

  /** True for a text that is no address; the fragment, when it looks like a typo. */
  emailError: boolean | string = false;
  emailConfirmed = false;
  warningCustomerDetail = false;
  warningEmailField = false;

  /** A checkout is under way. */
  onCheckout = false;
  /** A sign-in is about to take effect. */
  orderprocessing = false;
  /** The trial write succeeded. */
  writeable = false;

  abstract readonly gv: GlobalVarService;
  /** Small orders pay a flat processing fee. */
  readonly flatSmallFee: boolean = false;

  // The visit

  get pickup(): OrderType {
    return this.gv.pickup ?? 'pickup';
  }

  get fromTable() {
    return !!this.gv.directorderTable;
  }

  /** Neither from a table nor keyed in on the shop's own device. */
  get isOnline() {
    return !this.fromTable && !this.gv.directorder;
  }

  /** Staff take the order at the till. A table's tablet is signed in as staff too, but its guests order by themselves. */
  get isKeyedIn() {
    return !!this.gv.directorder && !this.gv.clientTablet;
  }

  get tableno() {
    return tableNumber(this.gv.directorderTable);
  }

  get tableType() {
    return (this.fromTable && (this.gv.directorderTableType as ServiceType | null)) || undefined;
  }

  /** The signed-in person works at the cart's shop. */
  get isStaff() {
    return !!this.gv.user?.shopkey && this.gv.user.shopkey === this.entry.shopkey;
  }

  get searchaddress() {
    return this.gv.locsetting.address || this.shopdata.address;
  }

  // The shop's terms

  get cart_option() {
    return this.entry.cart_option ?? {};
  }

  get paymentWarnMsg() {
    return this.cart_option.paymentWarnMsg;
  }

  get market() {
    return !!this.entry.market;
  }

  get appPayable() {
    return this.entry.appPayable ?? true;
  }

  /** An entry says false also for a shop that has never touched the switch, where it is on. */
  get shopPayable() {
    return this.entry.shopPayable !== false || (!!this.shopdata.name && this.shopdata.shopPayable == null);
  }

  get selectedOrderType() {
    return takesOrderType(this.entry, this.pickup) ? this.pickup : null;
  }

  /** This and the table's order code are terms for guests, not for staff who take their order. */
  get tableOrderPayMode() {
    return this.gv.directorder ? undefined : tablePayMode(this.sale());
  }

  get setTableorderPassword() {
    return this.fromTable && !this.gv.directorder && !!this.entry.setTableorderPassword;
  }

  get useshortno() {
    return !!this.entry.useshortno || !!findTable(this.shopdata.gridSet, this.tableno)?.autoshortno;
  }

  get hasPaxVariableMenu() {
    return this.entry.item.filter(line => line.appliedPax);
  }

  // The amounts

  sale(byCard = this.payment === 'newcard', entry = this.entry): Sale {
    return { entry, shop: this.shopdata, pickup: this.pickup, table: this.gv.directorderTable, byCard, flatSmallFee: this.flatSmallFee };
  }

  /** The totals for the chosen way to pay. */
  caltotal() {
    return saleTotals(this.sale());
  }

  calcTotal() {
    return saleTotals(this.sale(true)).total;
  }
}
