import { inject } from '@angular/core';
import { GlobalVarService, OrderDestination } from '#app';
import { Database, Held } from '#platform';
import {
  type CartEntry,
  findTable,
  isSameTable,
  type OrderLine,
  type OrderType,
  type ServiceType,
  type Shop,
  shopPath,
  tableNumber,
} from '#records';
import { cartEntryOf } from '#records/lines';
import { isClosedToCustomers, isOutsideStrictHours, numbered, takesOrderType } from '#records/sale';
import { Dialogs, Messages } from '#ui';
import { CartLines } from '../lines/cart-lines';
import type { CartTerms } from './cart-terms';

/** The lines in the cart, the shop that they come from, and from where they are ordered. */
export class Visit {
  readonly gv = inject(GlobalVarService);
  readonly lines = inject(CartLines);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
  readonly held = new Held();
  private readonly db = inject(Database);
  private readonly destination = inject(OrderDestination);

  /** The entry of `gv.cart`. It stays here, for its settings, when the cart is emptied. */
  entry: CartEntry = { shopkey: '', item: [] };
  /** The document of the shop that the lines come from. */
  shopdata: Shop = {};
  shopclosed = false;
  /** The shop's document is at hand. */
  ready = false;
  pax = 1;
  scannedQR = false;
  /** A checkout is under way: the lines stay as they are. */
  onCheckout = false;
  /** The screen has gone; an order that is on its way goes on without it. */
  left = false;

  constructor(
    readonly terms: CartTerms,
    private readonly termsChanged: () => void,
  ) {}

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

  /** The last move from the table of which this phone has heard. */
  get lastMove() {
    const { arrival, directorderTable } = this.gv;
    return arrival?.shopkey === this.entry.shopkey && isSameTable(arrival.table, directorderTable) ? arrival.lastMove : undefined;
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

  get cart_option() {
    return this.entry.cart_option ?? {};
  }

  get market() {
    return !!this.entry.market;
  }

  get selectedOrderType() {
    return takesOrderType(this.entry, this.pickup) ? this.pickup : null;
  }

  /** A term for guests, not for staff who take their order. */
  get setTableorderPassword() {
    return this.fromTable && !this.gv.directorder && !!this.entry.setTableorderPassword;
  }

  get useshortno() {
    return !!this.entry.useshortno || !!findTable(this.shopdata.gridSet, this.tableno)?.autoshortno;
  }

  /** A takeaway QR link makes an ordinary takeaway order; every other table dines in. */
  settleOrderType() {
    const { gv, destination } = this;
    if (gv.directorderTable === 'takeaway') destination.change({ pickup: 'pickup', directorderTable: null, directorder: false });
    else if (gv.directorderTable) destination.change({ pickup: 'dinein' });
  }

  get title(): string {
    if (this.gv.directorderTableName) return String(this.gv.directorderTableName);
    if (this.pickup === 'delivery') return 'Delivery';
    if (this.pickup === 'pickup') return this.market ? 'Click & Collect' : 'Takeaway';
    return this.gv.directorderTableType === 'takeaway' ? 'Takeaway' : 'Dine in';
  }

  /** For guests whom staff have moved: their code, printed or typed, is still that of the old table. */
  get movedText() {
    const { directorderMoved, directorderTableName, directorderTable } = this.gv;
    return directorderMoved
      ? `You have moved to ${directorderTableName || `Table. ${directorderTable}`}. Your order goes there.`
      : undefined;
  }

  // The lines

  get hasLines() {
    return this.gv.cart[0] === this.entry && this.entry.item.length > 0;
  }

  removeitem(line: OrderLine) {
    if (this.onCheckout) return;
    this.lines.remove(line);
    if (this.terms.renumbers) this.numberLines();
  }

  numberLines() {
    this.entry.item = numbered(this.entry.item);
  }

  /** Makes an entry the cart's; one without lines leaves the cart empty. */
  takeEntry(entry: CartEntry) {
    this.entry = entry;
    this.numberLines();
    this.gv.cart = [entry];
    this.lines.replace(entry.item);
  }

  /** Lines that were away are on the form again, beside what was added meanwhile. */
  putBack(entry: CartEntry) {
    this.lines.putBack(entry);
    this.entry = this.gv.cart.at(0) ?? entry;
    this.numberLines();
  }

  // The shop

  /** Hours, tables and the account that is paid must be those of the shop that the lines come from. */
  async takeOwnShop(openedFrom?: string) {
    const { shopkey } = this.entry;
    const { shoptemp } = this.gv;
    const known = openedFrom === shopkey ? this.shopdata : shoptemp?.id === shopkey ? shoptemp.data : undefined;
    this.takeShop(known ?? {});
    const renewed = this.renewTerms();
    if (!known) await renewed;
  }

  async getRenewShopdata() {
    try {
      this.takeShop((await this.held.latest('shop', this.db.get(shopPath(this.entry.shopkey)))) ?? this.shopdata);
    } catch (error) {
      console.warn('The cart keeps what it knows of the shop.', error);
    }
  }

  /** The entry has the shop's settings as the page has read them, perhaps hours ago. A surcharge may have begun or ended since. */
  async renewTerms() {
    const before = this.shopdata;
    await this.getRenewShopdata();
    const { entry, shopdata } = this;
    if (!this.hasLines || shopdata === before) return;
    Object.assign(entry, cartEntryOf({ shopkey: entry.shopkey, shopname: entry.shopname, shopdata }), { item: entry.item });
    this.termsChanged();
  }

  private takeShop(shop: Shop) {
    this.shopdata = shop;
    const turnsAway = !!shop.name && !this.isStaff && !this.gv.directorder && isClosedToCustomers(shop, this.fromTable);
    this.shopclosed = turnsAway || (!this.isKeyedIn && isOutsideStrictHours(shop, new Date()));
    if (this.ready) this.termsChanged();
  }

  presentToast(message: string, duration = 2500, color = 'dark') {
    this.messages.toast(message, { duration, color });
  }
}
