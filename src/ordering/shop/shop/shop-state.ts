import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Held } from '#platform';
import { dayNames, isUnseen, type LimitTime, openNow, type OrderType, type QrLink, type Shop, shopClock } from '#records';
import { Dialogs, Messages, whileShown } from '#ui';
import { factsOf } from './shop-facts';
import { firstDayCalc } from './summary/hours';
import { viewerOf } from './viewer';

export const shopTabs = ['menu', 'info', 'review'] as const;
export type ShopTab = (typeof shopTabs)[number];

export const TAKEAWAY = 'takeaway';

/** The guest count of a table that nobody has counted. */
export const USUAL_PAX = 2;

/** The shop that the page shows, how its guest came to it, and what all parts of the page share. */
export class ShopState {
  readonly gv = inject(GlobalVarService);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
  /** Every watch, timer, load and dialog of the page. All of it ends when the page is left. */
  readonly held = new Held();

  /** From the entry, or a change of order type, until the menu is in. */
  loading = false;
  /** Why there is no menu to show. */
  failure?: 'missing' | 'unreadable' | 'refused';
  /** Another page is in front. */
  away = false;
  activeTab: ShopTab = 'menu';

  // Which shop, and from where

  key = '';
  /** The shop's own name, once it is read. Links and addresses have names too, which anybody can word. */
  title = '';
  /** The table value of a shop link. */
  do = '';
  /** The scanned code by which the page was opened, if it was, and that code's link. */
  qrkey: string | null = null;
  scanned?: QrLink;
  /** The link that the page follows: of a merged table, that of the table it is merged into. */
  scannedQRObj?: QrLink;
  /** The table number or "takeaway" that the page was opened with; empty without one. */
  scannedQR = '';
  /** The table to which the guest's link or code leads. Staff may have moved him from there. */
  linkedTable = '';

  // The table

  pax = USUAL_PAX;
  /** The menu waits until the guest has given a phone number. */
  tableOrderCustomerInfo = 0;
  customerInfoConfirmed = false;

  // The shop

  shopdata?: Shop;
  limittime: LimitTime[] = [];
  /** Within the opening hours, whatever `shopstatus` says. */
  open = false;
  /** 0 is Sunday. It is yesterday while yesterday's hours run past midnight. */
  day = new Date().getDay();

  readonly dayarr = dayNames;

  get facts() {
    // Anybody can found a shop called "Refunds", and its notice would ask for passwords under the platform's address.
    const isHidden = !!this.shopdata && isUnseen(this.shopdata) && !this.viewer.member && !this.viewer.admin;
    return factsOf(this.shopdata, isHidden);
  }

  accepts(type: OrderType) {
    const { shopTakeawayable, shopDeliverable, shopDineinable } = this.facts;
    return { pickup: shopTakeawayable, delivery: shopDeliverable, dinein: shopDineinable }[type];
  }

  startLoading() {
    this.loading = true;
    this.failure = undefined;
  }

  fail(failure: ShopState['failure'], error?: unknown): undefined {
    if (error) console.warn('The shop could not be read.', error);
    this.loading = false;
    this.failure = failure;
  }

  checkOpen() {
    Object.assign(this, openNow(this.facts.openhours, shopClock(this.shopdata ?? {}, new Date())));
  }

  presentToast(message: string, duration = 2500, color = 'dark') {
    this.messages.toast(message, { duration, color });
  }

  /** A message over the page, until it is tapped away or its time is up. */
  presentLoading(message: string, duration?: number) {
    const notice = this.messages.loading(message, { spinner: false, cssClass: 'inform', backdropDismiss: true, duration });
    whileShown(this.held, 'inform', notice);
  }

  get viewer() {
    return viewerOf(this.gv.user, this.key);
  }

  get orderType(): OrderType {
    return this.gv.pickup ?? 'pickup';
  }

  get atTable() {
    return !!this.scannedQR && this.scannedQR !== TAKEAWAY;
  }

  /** The menu of a table with service is in view: the guest may call staff and look at the table's orders. */
  get servedAtTable() {
    return this.atTable && this.gv.directorderTableType === 'dinein' && this.activeTab === 'menu' && !this.gatePending;
  }

  /** What to do about something that did not load. */
  get wayOut() {
    return this.gv.cartcount ? 'Check the connection. Your cart is kept.' : 'Check the connection.';
  }

  /** Until then a cart from before a reload would open without its table, and be ordered as a takeaway. */
  get visitKnown() {
    return !!this.shopdata || this.failure === 'missing';
  }

  get gatePending() {
    return !!this.tableOrderCustomerInfo && !this.customerInfoConfirmed;
  }

  get specificCategoryToDisplay() {
    return this.scanned?.specificCategoryToDisplay || null;
  }

  /** The categories are gathered in groups. */
  get groupfunc_client() {
    return !!this.shopdata?.groupfunc_client && !this.specificCategoryToDisplay;
  }

  get dayarr_todayfirst() {
    return firstDayCalc(this.day);
  }
}
