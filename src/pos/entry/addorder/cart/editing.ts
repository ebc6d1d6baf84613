/*
 * Turns what staff do to the cart's lines into new lists of lines: ticking, removing, changing
 * options, dividing, dragging and repricing. An edit reads `cart.lines`, works out the new list
 * with the line helpers and hands it to `cart.changeLines`; ticking goes through `cart.showLines`
 * instead. Methods that wait for a dialog read `cart.lines` again after the answer, so the edit
 * applies to the cart as it is by then.
 */
import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { customoptionModal } from '#menu';
import { detailModal } from '#ordering/cart';
import { type OrderLine, type OrderType, shopClock } from '#records';
import { addOnEdit, comboOf, dividedLines, withOptionEdit } from '#records/lines';
import { Dialogs } from '#ui';
import { type Dragged, followDrag } from '#ui/editing';
import { askDivision } from '../../divideitem';
import type { Destination } from '../destination';
import type { EntryScreen } from '../entry-screen';
import type { EntryShop } from '../entry-shop';
import type { EntryMenu } from '../menu/entry-menu';
import type { Cart } from './cart';
import { repriced } from './staff-lines';

/** What staff do with the lines that are in the cart. */
export class CartEditing {
  /**
   * `inject` works only in an injection context, so an instance must be constructed inside one,
   * even though its other collaborators come as arguments.
   */
  private readonly gv = inject(GlobalVarService);
  private readonly dialogs = inject(Dialogs);

  constructor(
    private readonly shop: EntryShop,
    private readonly screen: EntryScreen,
    private readonly destination: Destination,
    private readonly menu: EntryMenu,
    private readonly cart: Cart,
  ) {}

  checkToggleMenuitem(line: OrderLine) {
    if (line.canceled) return;
    // Matched by identity: `line` must be the very object now in the cart, and after this call a
    // fresh copy stands in its place.
    this.cart.showLines(this.cart.lines.map(present => (present === line ? { ...line, checked: !line.checked } : present)));
  }

  clearCheckItem() {
    this.cart.changeLines(this.cart.lines);
  }

  removeitem(line: OrderLine) {
    const { cart } = this;
    // Looked up while the line is still in the cart, so that everything belonging to its combo
    // leaves with it.
    const combo = comboOf(cart.lines, line);
    if (cart.lastAddedItem?.menukey === line.menukey) cart.lastAddedItem = undefined;
    cart.changeLines(cart.lines.filter(present => !combo.includes(present)));
  }

  async openCustomOption() {
    const inputs = { shopdata: this.shop.shopdata, cart: this.gv.cart[0] };
    const { data } = await this.dialogs.open(this.screen.held, customoptionModal, inputs, { animated: false });
    const edit = data && addOnEdit(data, 'Add On');
    if (edit) this.cart.changeLines(this.cart.lines.map(line => (line.checked ? edit(line) : line)));
  }

  async editoption() {
    const { cart, screen } = this;
    // Two names suffice to tell none, one and several ticked lines apart.
    const [line, another] = cart.selected;
    if (another) return screen.presentToast('Select one menu to edit option');
    if (!line) return;
    if (line.sepKey) return screen.presentToast('You cannot edit Combo Menu. Please remove and re-add instead.', 8000);

    const { shopkey, shopname, shopdata } = this.shop;
    const menu = this.menu.menuOrg.find(({ id }) => id === line.menukey);
    const ofLine = { menu, menukey: line.menukey ?? '', title: line.menuname, addedmenu: line, comment: line.comment };
    const inputs = { shopkey, shopname, shopdata, orderedtype: this.destination.pickup, ...ofLine };
    const { data, aborted } = await this.dialogs.open(screen.held, detailModal, inputs, { animated: false });
    // An aborted dialog leaves the cart untouched, while one closed without data still passes the
    // unchanged lines through `changeLines`, as `clearCheckItem` does.
    if (!aborted) cart.changeLines(data ? withOptionEdit(cart.lines, line, data, new Date()) : cart.lines);
  }

  async runDivide(event: Event) {
    const [line] = this.cart.selected;
    const division = line && (await askDivision(this.dialogs, this.screen.held, line, event));
    if (division) this.cart.changeLines(dividedLines(this.cart.lines, line, division));
  }

  reorderToggle() {
    const { cart } = this;
    this.clearCheckItem();
    if (cart.categoryordering) this.screen.presentToast('Temporary Turned Off Auto Category Ordering');
    // Must run before `categoryordering` is cleared below: with it on, manual ordering always ends
    // up on; with it off, each call flips the toggle.
    cart.orderingToggle = cart.categoryordering || !cart.orderingToggle;
    cart.categoryordering = false;
  }

  doReorder(drag: Dragged) {
    const lines = [...this.cart.lines];
    followDrag(lines, drag);
    this.cart.changeLines(lines);
  }

  changeCartPrice() {
    const { live, shopdata: shop } = this.shop;
    const menus = new Map(live.menus.map(item => [item.id, item]));
    const pricing = { shop, type: this.destination.pickup, now: shopClock(shop, new Date()) };
    this.cart.changeLines(repriced(this.cart.lines, menus, pricing));
  }

  switchOrderType(target: OrderType | number) {
    // Must come first, because repricing reads `destination.pickup`. Moving to a table leaves that
    // type alone, so the lines are then repriced for the same type.
    this.destination.change(target);
    this.changeCartPrice();
  }
}
