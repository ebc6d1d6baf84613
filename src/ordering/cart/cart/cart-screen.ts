import { Directive, type OnDestroy, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { emailError, type OrderLine } from '#records';
import { numbered, type OrderDraft, type OrderRefusal, type OrderRequest, type PlacedOrder } from '#records/sale';
import { Dialogs, type Inputs, Messages } from '#ui';
import type { CardCheckout } from '../checkout/card-checkout';
import { Checkout } from '../checkout/checkout';
import type { Placement } from '../checkout/placement';
import type { CombinedOrder, Share } from '../checkout/shared-carts';
import { CartLines } from '../lines/cart-lines';
import { CartForm } from './cart-form';
import * as choices from './choices';
import * as closing from './closing';
import * as opening from './opening';
import * as placing from './placing';
import { tellRefusal } from './refusals';
import { disableCheckout, disablePlaceOrder } from './sections';
import * as sharing from './sharing';

/** All that a customer's cart does. A page adds the template. */
@Directive()
export abstract class CartScreen extends CartForm implements CardCheckout, OnInit, OnDestroy {
  declare readonly opensWith: Inputs<CartScreen, never, 'shopkey' | 'shopdata' | 'pax' | 'useCustomerNo' | 'scannedQR'>;
  declare readonly closesWith: { pax?: number; historyanimation?: { trigger: boolean } } | undefined;

  /** The form's section for name and number, while it shows. */
  customerDetail?: HTMLElement;
  /** The same for the receipt's e-mail address. */
  receiptEmail?: HTMLElement;

  /** The shop's document is at hand. */
  ready = false;
  /** Settles when the lines carry today's prices, or could not be checked. */
  pricesChecked = Promise.resolve();
  /** Set once the order is handed over. */
  placement?: Placement;
  /** The order that is on its way. Its lines go back into the cart unless it arrives. */
  unplaced?: OrderRequest;

  /** The guest's lines in the table's shared cart, and that cart as a whole. */
  share?: Share;
  sumorder?: CombinedOrder;
  waitforothers = false;
  /** Since when the table's code is valid, in milliseconds. */
  codeSince?: number;

  /** A second tap on the way out must not go back a second page. */
  closing = false;
  /** The screen has gone; an order that is on its way goes on without it. */
  left = false;
  readonly card = this.services.cards.of(this);
  readonly held = new Held();
  /** Minimum order and required categories hold. */
  readonly checksRules: boolean = true;
  /** The words around a part of an e-mail address that looks mistyped. */
  readonly typoQuestion = { before: 'Is the email address containing ', after: ' really correct?', confirm: 'Yes' };

  constructor(
    readonly gv: GlobalVarService,
    readonly authdata: AuthDataService,
    readonly db: Database,
    readonly lines: CartLines,
    readonly services: Checkout,
    readonly messages: Messages,
    readonly dialogs: Dialogs,
    readonly nav: NavController,
  ) {
    super();
  }

  get orderDone() {
    return !!this.placement;
  }

  get tblorderconfirmed() {
    return !!this.sumorder;
  }

  get hasLines() {
    return this.gv.cart[0] === this.entry && this.entry.item.length > 0;
  }

  ngOnInit() {
    return opening.openCart(this);
  }

  ngOnDestroy() {
    this.left = true;
    this.held.releaseAll();
    this.placement?.release();
    placing.leaveUnplaced(this);
  }

  getRenewShopdata() {
    return opening.getRenewShopdata(this);
  }

  // The lines

  removeitem(line: OrderLine) {
    if (this.onCheckout) return;
    this.lines.remove(line);
    this.numberLines();
  }

  numberLines() {
    this.entry.item = numbered(this.entry.item);
  }

  // The customer's details and choices

  showCustomAlert() {
    return choices.showCustomAlert(this);
  }

  haveNoticeRequiredItems() {
    choices.haveNoticeRequiredItems(this);
  }

  notifyPreparingTime() {
    choices.notifyPreparingTime(this);
  }

  adjustNumberPeople(up: boolean) {
    choices.adjustNumberPeople(this, up);
  }

  setpax_cart(event: Event) {
    return choices.askGuestCount(this, event);
  }

  unableChangePeopleAlert() {
    choices.unableChangePeopleAlert(this);
  }

  showOrderScheduler(choice: CartForm['scheduleOrderType'] = 'schedule') {
    return choices.choosePickupTime(this, choice);
  }

  emailValidation() {
    this.emailError = emailError(this.email);
    if (this.emailError) this.emailConfirmed = false;
    else if (this.email) this.warningEmailField = false;
  }

  confirmWrongEmail() {
    this.emailConfirmed = true;
    this.emailError = this.warningEmailField = false;
  }

  changePaymentMethod(payment = this.payment) {
    this.payment = payment;
    // A takeaway counter's device may be signed in, and its account is not the customer's.
    if (payment === 'newcard' && this.gv.directorderTableType !== 'takeaway') this.email ||= this.gv.user?.email ?? undefined;
  }

  paylaterSelected() {
    this.payment = 'later';
    this.confirmWrongEmail();
    this.card.closeActivePaymentMethod();
  }

  skipPaymentAlert() {
    choices.skipPaymentAlert(this);
  }

  highlightCustomerDetail() {
    this.warningCustomerDetail = true;
    this.customerDetail?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }

  highlightEmailField() {
    this.warningEmailField = true;
    this.receiptEmail?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }

  // Paying at the counter

  disablePlaceOrder() {
    return disablePlaceOrder(this);
  }

  disableCheckout() {
    return disableCheckout(this);
  }

  /** "Checkout" */
  async order() {
    if (await placing.hasCustomer(this)) await this.checkout();
  }

  /** "Place order" */
  confirm() {
    return sharing.ordersTogether(this) ? sharing.handOver(this) : this.checkout();
  }

  checkout() {
    return placing.checkout(this);
  }

  saveLastTableorder(placed: PlacedOrder, orderdata: OrderDraft) {
    return this.services.placedOrders.record(placed, orderdata, this.shopdata);
  }

  // Ordering together at a table

  sumDirectororderTable(share: Share) {
    sharing.sumDirectororderTable(this, share);
  }

  alldoneorder() {
    return sharing.alldoneorder(this);
  }

  donebyother() {
    sharing.donebyother(this);
  }

  // Paying by card

  cardRequest() {
    return placing.cardRequest(this);
  }

  placedByCard(request: OrderRequest, placed: PlacedOrder, charged: number) {
    placing.placedByCard(this, request, placed, charged);
  }

  refused(refusal: OrderRefusal) {
    if (refusal.reason === 'changed') placing.takeEntry(this, refusal.entry);
    tellRefusal(this, refusal);
    void opening.renewTerms(this);
  }

  // Leaving

  close(role?: 'addmore') {
    return closing.leave(this, { pax: this.pax }, role);
  }

  gomain() {
    return closing.gomain(this);
  }

  close_for_takeaway() {
    return closing.closeTracker(this);
  }

  presentToast(message: string, duration = 2500, color = 'dark') {
    this.messages.toast(message, { duration, color });
  }
}
