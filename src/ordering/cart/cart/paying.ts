import { inject } from '@angular/core';
import type { Shop } from '#records';
import { type Sale, isBelowMinimum, isFree, saleTotals, tablePayMode, TablePayMode, takesOrderType } from '#records/sale';
import { OpenPayments } from '../card/open-payments';
import { consentModal } from '../dialogs';
import type { Customer } from './customer';
import { BELOW_MINIMUM, NO_CARDS, NO_SUCH_ORDERS } from './refusals';
import type { Visit } from './visit';

/** What the order costs, and how it is paid. */
export class Paying {
  private chosen: 'newcard' | 'later' = 'newcard';
  paymethodLoading = false;
  /** From the press of the card's pay button until its outcome is told. */
  isOnPaying = false;

  private readonly openPayments = inject(OpenPayments);

  constructor(
    readonly visit: Visit,
    readonly customer: Customer,
  ) {}

  // The amounts

  sale(byCard = this.payment === 'newcard', entry = this.visit.entry): Sale & { shop: Shop } {
    const { shopdata: shop, pickup, gv, terms } = this.visit;
    return { entry, shop, pickup, table: gv.directorderTable, byCard, flatSmallFee: terms.flatSmallFee };
  }

  /** The totals for the chosen way to pay. */
  caltotal() {
    return saleTotals(this.sale());
  }

  /** The dollars that a card is charged now. */
  calcTotal() {
    return saleTotals(this.sale(true)).total;
  }

  /** Guests who pay after their meal see no total. */
  get showsTotal() {
    return !this.visit.fromTable || !!this.tableOrderPayMode;
  }

  // The ways to pay

  get payment() {
    return this.isFree ? 'later' : this.chosen;
  }
  set payment(payment: 'newcard' | 'later') {
    this.chosen = payment;
  }

  /** Only a card could pay for it, and there is nothing to pay: so none is asked for, until the next dish. */
  get isFree() {
    return !this.visit.gv.directorder && isFree(this.sale(false));
  }

  get appPayable() {
    return this.visit.entry.appPayable ?? true;
  }

  /** An entry says false also for a shop that has never touched the switch, where it is on. */
  get shopPayable() {
    const { entry, shopdata } = this.visit;
    return entry.shopPayable !== false || (!!shopdata.name && shopdata.shopPayable == null);
  }

  /** A term for guests, not for staff who take their order. */
  get tableOrderPayMode() {
    return this.visit.gv.directorder ? undefined : tablePayMode(this.sale());
  }

  get paymentWarnMsg() {
    return this.visit.terms.showsPaymentWarning ? this.visit.cart_option.paymentWarnMsg : undefined;
  }

  get asksPayment() {
    return !this.isFree && (this.visit.isOnline || !!this.tableOrderPayMode);
  }

  /** The words on the choice to pay at the counter; undefined when there is none. */
  get counterOption(): string | undefined {
    const { fromTable, cart_option, gv, pickup } = this.visit;
    if (fromTable)
      return this.tableOrderPayMode === TablePayMode.cardOrCounter
        ? cart_option.tablePaySkipButton || 'Pay Cash at the Counter'
        : undefined;
    return gv.user?.admin || (pickup !== 'delivery' && this.shopPayable) ? 'Pay at the Restaurant' : undefined;
  }

  /** Chooses the card where one is asked for, unless the customer has chosen the counter and still may. */
  offerPayment() {
    const { isOnline, pickup } = this.visit;
    const asksCard = isOnline ? pickup === 'delivery' || this.appPayable : this.tableOrderPayMode;
    this.changePaymentMethod(!asksCard ? 'later' : this.counterOption ? this.chosen : 'newcard');
  }

  changePaymentMethod(payment = this.payment) {
    const { gv } = this.visit;
    this.payment = payment;
    // A takeaway counter's device may be signed in, and its account is not the customer's.
    if (payment === 'newcard' && gv.directorderTableType !== 'takeaway') this.customer.email ||= gv.user?.email ?? undefined;
  }

  /** For a table's guests who choose the counter. */
  skipPaymentAlert() {
    const { cart_option, dialogs, held, fromTable } = this.visit;
    const { tablePaySkipAlertToggle, tablePaySkipAlert: alert } = cart_option;
    if (!fromTable || !tablePaySkipAlertToggle || !alert?.title || !alert.message) return;
    void dialogs.open(held, consentModal, { alert });
  }

  /** To be asked before the lines are ordered in any other way: an earlier card payment may have placed them, or may yet. */
  async isClear(id?: string) {
    return !this.isOnPaying && this.openPayments.allow(id, this.visit.entry);
  }

  // What stands in the way

  /** What keeps the order from being placed, however it is paid. */
  get obstacle(): string | undefined {
    const { fromTable, tableno, gv, isOnline, selectedOrderType, pickup, entry } = this.visit;
    const totals = this.caltotal();
    if (fromTable && tableno === null && !gv.directorder) return 'This table is not known. Please scan its code again.';
    if (isOnline ? !selectedOrderType : pickup === 'dinein' && !takesOrderType(entry, 'dinein')) return NO_SUCH_ORDERS;
    if (isBelowMinimum(totals, pickup)) return BELOW_MINIMUM;
    return isOnline && totals.items < 0 ? 'The total cannot be below zero.' : undefined;
  }

  /** Why nothing on the form can place the order, where that is not plain to see. */
  get deadEnd(): string | undefined {
    if (this.payment === 'newcard') return this.appPayable || this.counterOption ? undefined : NO_CARDS;
    return this.visit.isOnline && !this.visit.searchaddress ? 'Please set your address in the location settings first.' : undefined;
  }
}
