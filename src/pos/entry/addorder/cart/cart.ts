import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import type { PricedItem } from '#menu/listing';
import { CartLines, cartModal, detailModal } from '#ordering/cart';
import { deepCopy, type OrderLine, type PlateItem, roundToCent, typedAmount } from '#records';
import { type KnownLine, withLineIds } from '#records/line-changes';
import { canTake, cartEntryOf, MAX_QUANTITY, storedLine, unitCount } from '#records/lines';
import { linesTotal, platesTotal } from '#records/sale';
import { Dialogs, Messages } from '#ui';
import type { Destination } from '../destination';
import type { EntryScreen } from '../entry-screen';
import type { EntryShop } from '../entry-shop';
import type { EntryMenu } from '../menu/entry-menu';
import { askForQuickLine } from './quick-menu';
import { countsOf, needsDetail, oneTouchLine, plateLine, quickLine, sortedByCategory, withLine, withOnePlateLess } from './staff-lines';

const LOWEST_QUICK_PRICE = 0.5;
const MODE_NOTICE_MS = 5000;

/** The lines that staff enter, which are those of `gv.cart`, and how they get there. */
export class Cart {
  private readonly gv = inject(GlobalVarService);
  private readonly cartLines = inject(CartLines);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);

  /** With what follows from them. A line that changes is replaced, so that its row can tell. */
  lines: OrderLine[] = [];
  selected: OrderLine[] = [];
  counts = new Map<string, number>();
  ordertotal = 0;
  platetotal = 0;
  /** With the quantity that was added in a row. */
  lastAddedItem?: OrderLine;
  /** While modifying: the order's lines as they were when the screen opened. */
  opened: KnownLine[] = [];
  /** The shop's two settings, as they hold for this opening. */
  onetouch = false;
  categoryordering = false;
  /** Lines are dragged, not selected. */
  orderingToggle = false;
  /** The item whose detail a long press has opened. */
  longpress?: string;
  /** The cart is on its way, and takes no more changes. */
  onCheckout = false;

  constructor(
    private readonly shop: EntryShop,
    private readonly screen: EntryScreen,
    private readonly destination: Destination,
    private readonly menu: EntryMenu,
  ) {}

  open() {
    const { onetouch, categoryordering } = this.shop.addorder_option;
    this.onetouch = !!onetouch;
    this.categoryordering = !!categoryordering;
    // A note for the own order of whoever is at the till is not for this customer.
    this.cartLines.recount();
    const { order, modifying } = this.destination;
    if (order && modifying) {
      this.opened = withLineIds(order.detail.item.map(storedLine));
      this.changeLines(deepCopy(this.opened));
    }
    this.caltotal();
  }

  get total() {
    return roundToCent(this.ordertotal + this.platetotal);
  }

  showLines(lines: OrderLine[]) {
    if (this.onCheckout) return;
    if (this.gv.cart[0]?.shopkey !== this.shop.shopkey) {
      if (!lines.length) return;
      this.gv.cart = [cartEntryOf(this.shop)];
    }
    this.cartLines.replace(lines);
    this.caltotal();
  }

  /** Every change ends the selection. */
  changeLines(lines: OrderLine[]) {
    this.showLines(lines.map(line => (line.checked ? { ...line, checked: false } : line)));
  }

  caltotal() {
    this.lines = this.gv.cart[0]?.shopkey === this.shop.shopkey ? [...this.cartLines.lines] : [];
    this.selected = this.lines.filter(line => line.checked);
    this.counts = countsOf(this.lines);
    this.ordertotal = linesTotal(this.lines);
    this.platetotal = roundToCent(platesTotal(this.lines));
    this.orderingToggle &&= this.lines.length > 1;
  }

  cartcount() {
    return unitCount(this.lines);
  }

  async showDetail(touched: PricedItem, isLongPress = false) {
    if (this.onCheckout) return;
    // The screen may have stood open past the end of a happy hour.
    this.menu.menuOrganising();
    const menu = this.menu.menuOrg.find(({ id }) => id === touched.id) ?? touched;
    const { pickup, pax, modifying } = this.destination;
    if (this.onetouch && !isLongPress && !needsDetail(menu, pickup)) return this.asyncAddtoCard(menu);

    const { shopkey, shopname, shopdata, POSTYPE, orderedCategories, live } = this.shop;
    const ofShop = { shopkey, shopname, shopdata, POSTYPE, orderedCategories, categories: orderedCategories, menus: live.menus };
    const before = this.lines;
    if (isLongPress) this.longpress = menu.id;
    const inputs = { ...ofShop, menu, menukey: menu.id, pax };
    const { data, aborted } = await this.dialogs.open(this.screen.held, detailModal, inputs, { animated: false });
    if (aborted) return;
    this.longpress = undefined;
    if (!data?.item) return;

    // The detail has put its line into the shared cart itself, or let an equal one take it.
    const added = data.item;
    const lines = this.gv.cart[0]?.item ?? [];
    const taker = lines.includes(added) ? added : lines.slice(0, before.length).find(line => canTake(line, added));
    this.showAdded(
      lines.map(line => ({ ...line, ...(modifying && line === taker && { additional: true }) })),
      added,
    );
  }

  /** Adds one unit of an item that needs no detail. */
  asyncAddtoCard(item: PricedItem) {
    return this.add(oneTouchLine(item, this.destination.pickup, this.destination.pax, this.shop.plateitemList));
  }

  addPlateCount(plate: PlateItem) {
    return this.add(plateLine(plate, this.destination.pickup));
  }

  delPlateCount(plate: PlateItem) {
    const last = this.lastAddedItem;
    this.lastAddedItem = last?.menukey === plate.key && last.quantity > 1 ? { ...last, quantity: last.quantity - 1 } : undefined;
    this.changeLines(withOnePlateLess(this.lines, plate));
  }

  /** Asks until the line is good or the question is cancelled. It starts from the line that was typed last. */
  async instantmenu() {
    const last = this.lines.findLast(line => line.quickmenu);
    let typed = {
      itemname: last?.menuname ?? '',
      itemprice: last && last.menuprice > LOWEST_QUICK_PRICE ? String(last.menuprice) : '',
      quantity: '1',
    };
    for (;;) {
      const answer = await askForQuickLine(this.messages, this.screen.held, typed);
      if (!answer) return;
      typed = answer.values;
      const [price, quantity] = [typedAmount(typed.itemprice) ?? 0, Number(typed.quantity)];
      if (price < LOWEST_QUICK_PRICE) {
        this.screen.presentToast('The minimum item price is 50c');
        typed.itemprice = '';
      } else if (!Number.isInteger(quantity) || quantity < 1 || quantity > MAX_QUANTITY) {
        this.screen.presentToast('Quantity is required.');
        typed.quantity = '1';
      } else return this.add(quickLine(typed.itemname, price, quantity));
    }
  }

  /** Another shop's lines are those of the waiter's own order as a customer. */
  private async add(line: OrderLine) {
    if (this.onCheckout) return;
    const { shopkey } = this.shop;
    const question = { message: 'Order is only available with one restaurant. Wanna reset and proceed?' };
    const isOwnCart = this.gv.cart.every(entry => entry.shopkey === shopkey);
    if (!isOwnCart && !(await this.cartLines.makeRoomFor(shopkey, question))) return;
    this.showAdded(withLine(this.lines, this.destination.modifying ? { ...line, additional: true } : line), line);
  }

  private showAdded(lines: OrderLine[], added: OrderLine) {
    const last = this.lastAddedItem;
    const inARow = last && last.menukey === added.menukey && last.menuname === added.menuname ? last.quantity : 0;
    this.lastAddedItem = { ...added, quantity: inARow + added.quantity };
    this.changeLines(lines);
    if (this.categoryordering) this.autoReorder();
  }

  autoReorder(tell = false) {
    this.changeLines(sortedByCategory(this.lines, this.shop.orderedCategories));
    if (tell) this.screen.presentToast('Items re-sorted as order of category');
  }

  toggleOnetouch() {
    this.onetouch = !this.onetouch;
    this.onetouch_desc_alert();
  }

  onetouch_desc_alert() {
    const words = this.onetouch
      ? {
          header: 'One-Touch',
          subHeader: 'Touch to add, and Long Press to open detail',
          message: 'Menu items with no options, will be added by just touch the item. (Prices are displayed on the list)',
        }
      : { header: 'Via Detail', message: 'All Menu items should be added via detail popup.' };
    void this.messages.alert({ ...words, buttons: ['Okay'], duration: MODE_NOTICE_MS });
  }

  /** The customer's cart may remove lines or place them. */
  async showcart() {
    await this.dialogs.open(this.screen.held, cartModal, {}, { animated: false });
    this.caltotal();
    if (!this.lines.length) this.lastAddedItem = undefined;
  }
}
