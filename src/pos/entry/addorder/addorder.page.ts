import { Component, type DoCheck, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { GlobalVarService } from '#app';
import type { ListedItem, MenuSection, PricedItem } from '#menu/listing';
import { CartLines } from '#ordering/cart';
import { StaffOrders } from '#ordering/cart/checkout';
import { Database, DeviceStorage, Held } from '#platform';
import { OrderLines } from '#pos/orders';
import { SavedBills } from '#pos/payment';
import { PrinterService } from '#printing';
import {
  deepCopy,
  type LimitTime,
  type MenuCategory,
  type OrderLine,
  type OrderType,
  type PlateItem,
  roundToCent,
  tableNumber,
} from '#records';
import { type KnownLine, withLineIds } from '#records/line-changes';
import { cartEntryOf, storedLine, unitCount } from '#records/lines';
import { linesTotal, type OrderDraft, platesTotal } from '#records/sale';
import { Dialogs, type Inputs, Messages, type ToastOptions } from '#ui';
import { UiModule } from '#ui/controls';
import type { Dragged } from '#ui/editing';
import * as adding from './cart/adding';
import { CartPanelComponent } from './cart/cart-panel.component';
import * as selectedLines from './cart/selected-lines';
import { countsOf, sortedByCategory } from './cart/staff-lines';
import * as destination from './destination';
import { EntryInputs, type EntryResult, type Errand, type MenuGroup } from './entry-inputs';
import './icons';
import * as layout from './layout';
import * as arranging from './menu/arranging';
import * as browsing from './menu/browsing';
import { SEARCHED_FIELDS, type SearchedField } from './menu/search';
import { MenuPanelComponent } from './menu/menu-panel.component';
import { isSetAside, type MainAction, type TitleFunction } from './opening';
import * as placing from './placing';
import * as shortNumber from './short-number';
import { placeOf, titleOf } from './wording';

/** Order entry: staff fill a cart from the menu, and place it as a new order or put it into one that exists. */
@Component({
  selector: 'app-addorder',
  imports: [UiModule, IonSearchbar, CartPanelComponent, MenuPanelComponent],
  templateUrl: './addorder.page.html',
  styleUrl: './addorder.page.scss',
})
export class AddorderPage extends EntryInputs implements OnInit, DoCheck, OnDestroy {
  declare readonly opensWith: Inputs<AddorderPage, 'parent' | 'shopkey', keyof Errand | 'viewmode'>;
  declare readonly closesWith: EntryResult;
  /** Its frame, which Ionic hands it. */
  modal?: HTMLIonModalElement;

  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly cartLines = inject(CartLines);
  readonly staffOrders = inject(StaffOrders);
  readonly orderLines = inject(OrderLines);
  readonly savedBills = inject(SavedBills);
  readonly printfunc = inject(PrinterService);
  readonly storage = inject(DeviceStorage);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
  readonly nav = inject(NavController);
  readonly platform = inject(Platform);
  readonly held = new Held();
  /** An answer that comes late must not close what has been opened since. */
  private hasLeft = false;

  ngOnInit() {
    const { gv, order } = this;
    gv.addorderModal = this.modal;
    if (this.modal) this.modal.canDismiss = async (_, role) => role !== 'backdrop' || layout.mayGoBack(this);
    this.onetouch = !!this.addorder_option.onetouch;
    this.categoryordering = !!this.addorder_option.categoryordering;
    this.groupfunc = this.parent.shop.groupfunc;
    this.groupSlug = this.groupCate.at(0)?.slug;
    if (order) {
      this.tableno = order.detail.tableno ?? null;
      this.dineinno = tableNumber(order.detail.dineinno);
      this.selectedtableName = order.detail.tableName ?? null;
    }
    if (order && this.modifying) {
      this.opened = withLineIds(order.detail.item.map(storedLine));
      this.changeLines(deepCopy(this.opened));
    }
    gv.selectedtable = destination.cellOf(this);
    destination.shareDestination(this);
    this.caltotal();

    this.deviceWidthFunc();
    this.held.open('resize', () => this.platform.resize.subscribe(() => this.platformResize()));
    void layout.restoreSettings(this);
    void shortNumber.offerNumber(this);
  }

  ngDoCheck() {
    if (this.isMenuStale) this.menuOrganising();
  }

  ngOnDestroy() {
    this.hasLeft = true;
    this.held.releaseAll();
    // Out of view, the order is closed because it is paid.
    if (!isSetAside(this.modal)) placing.recallDocket(this);
    this.gv.addorderModal = undefined;
    if (this.shopkey) this.cartLines.clear();
  }

  async close(result?: EntryResult) {
    if (!this.hasLeft) await this.dialogs.leave(this, '/orderrecords', result);
  }

  presentToast(message: string, duration = 2500, position: ToastOptions['position'] = 'bottom', color = 'dark') {
    this.messages.toast(message, { duration, position, color });
  }

  // The screen

  /** The panel in view, where only one fits. */
  activatedView: '' | 'menu' | 'cart' = '';
  columns = 4;
  titfunc: TitleFunction = 'searchmenu';
  devWidth = 0;
  /** Of the menu panel, in px; 0 leaves it to the layout. */
  panelwidth = 0;
  grabbing = false;
  @ViewChild(MenuPanelComponent) menuPanel?: MenuPanelComponent;

  /** The search bar takes the focus when it appears. */
  @ViewChild(IonSearchbar) set searchbar(bar: IonSearchbar | undefined) {
    if (bar) this.held.after('focus', 100, () => void bar.setFocus());
  }

  get title() {
    return titleOf(this);
  }

  get showsBottomBar() {
    return this.gv.cartcount > 0 && this.lines.length > 0 && (!this.hasTill || this.activatedView === 'menu');
  }

  deviceWidthFunc() {
    layout.deviceWidthFunc(this);
  }

  platformResize() {
    layout.platformResize(this);
  }

  switchViewmode() {
    layout.switchViewmode(this);
  }

  customColumns() {
    return layout.customColumns(this);
  }

  titfuncOpen() {
    if (this.titfunc === 'scrolltop') this.contentScrollToTop();
    else this.searchMenuInit();
  }

  titfuncSet() {
    return layout.titfuncSet(this);
  }

  contentScrollToTop() {
    this.menuPanel?.scrollToTop('smooth');
  }

  resizer(x: number) {
    this.panelwidth = layout.fittedPanel(x, this.devWidth);
  }

  resize_mousedown({ target, pointerId }: PointerEvent) {
    (target as Element).setPointerCapture(pointerId);
    this.grabbing = true;
  }

  resize_mousemove({ clientX }: PointerEvent) {
    if (this.grabbing) this.resizer(clientX);
  }

  resize_mouseup() {
    this.grabbing = false;
    return this.savePanelsize_addorder();
  }

  resetPanelwidth() {
    this.panelwidth = 0;
    this.presentToast('Reset adjusted size');
    return this.savePanelsize_addorder();
  }

  savePanelsize_addorder() {
    return layout.savePanelsize(this);
  }

  // The menu

  /** Every item with its price, those that the search has left, and those in the chosen group and category. */
  menuOrg: PricedItem[] = [];
  menus: PricedItem[] = [];
  sections: MenuSection[] = [];
  /** What `menuOrg` was made of. */
  pricedFor?: { menus: ListedItem[]; pickup: OrderType; showsWords: boolean; windows: string };
  groupfunc = false;
  groupSlug?: string;
  /** The chosen group's categories. */
  selectedCatArr: MenuCategory[] = [];
  /** "All", "plateitem", "soldout" or a category's slug. */
  selectedCat = 'All';
  searchmenuToggle = false;
  searchstr = '';
  /** What the menu is filtered by; empty until enough is typed. */
  searchKey = '';
  searchin = Object.keys(SEARCHED_FIELDS) as SearchedField[];
  /** The item whose detail a long press has opened. */
  longpress?: string;

  get groupCate() {
    return this.groupfunc ? this.parent.shop.groupCate : [];
  }

  get selectedgroup() {
    return this.groupCate.find(({ slug }) => slug === this.groupSlug);
  }

  /** The cards are large enough for words in place of initials. */
  get showsWords() {
    return !!this.viewmode && !!this.splitview;
  }

  get isMenuStale() {
    const { pricedFor } = this;
    return pricedFor?.menus !== this.parent.shop.menus || pricedFor.pickup !== this.pickup || pricedFor.showsWords !== this.showsWords;
  }

  menuOrganising() {
    browsing.menuOrganising(this);
  }

  resortmenu() {
    browsing.resortmenu(this);
  }

  clickGroupCat(group: MenuGroup) {
    this.showgroup(group.slug === this.groupSlug ? undefined : group);
  }

  showgroup(group: MenuGroup | undefined) {
    browsing.showgroup(this, group);
  }

  showcate(slug: string) {
    this.selectedCat = slug || 'All';
    this.resortmenu();
    this.menuPanel?.scrollToTop();
  }

  searchMenuInit() {
    this.searchmenuToggle = true;
    if (!this.splitview) this.activatedView = 'menu';
  }

  searchMenuitem(typed = this.searchstr) {
    // The bar reports its text a moment late, also when it has been closed since.
    this.searchstr = this.searchmenuToggle ? typed : '';
    browsing.searchMenuitem(this);
  }

  searchKeypress(event: KeyboardEvent) {
    if (event.key === 'Enter') this.searchMenuitem((event.target as HTMLInputElement).value);
    if (event.key !== 'Escape') return;
    // It would close the whole screen, cart and all.
    event.stopPropagation();
    this.resetSearch();
  }

  resetSearch() {
    browsing.resetSearch(this);
  }

  searchOption() {
    return browsing.searchOption(this);
  }

  limittimeInfo(window: LimitTime) {
    browsing.limittimeInfo(this, window);
  }

  categoryOrderModal() {
    return arranging.categoryOrderModal(this);
  }

  reorderitem(slug: string) {
    return arranging.reorderitem(this, slug);
  }

  // The cart

  /** The lines of `gv.cart`, and what follows from them. A line that changes is replaced, so that its row can tell. */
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

  get total() {
    return roundToCent(this.ordertotal + this.platetotal);
  }

  showLines(lines: OrderLine[]) {
    if (this.onCheckout) return;
    if (this.gv.cart[0]?.shopkey !== this.shopkey) {
      if (!lines.length) return;
      this.gv.cart = [cartEntryOf(this)];
    }
    this.cartLines.replace(lines);
    this.caltotal();
  }

  /** Every change ends the selection. */
  changeLines(lines: OrderLine[]) {
    this.showLines(lines.map(line => (line.checked ? { ...line, checked: false } : line)));
  }

  caltotal() {
    this.lines = this.gv.cart[0]?.shopkey === this.shopkey ? [...this.cartLines.lines] : [];
    this.selected = this.lines.filter(line => line.checked);
    this.counts = countsOf(this.lines);
    this.ordertotal = linesTotal(this.lines);
    this.platetotal = roundToCent(platesTotal(this.lines));
    this.orderingToggle &&= this.lines.length > 1;
  }

  cartcount() {
    return unitCount(this.lines);
  }

  showDetail(item: PricedItem, isLongPress = false) {
    return adding.showDetail(this, item, isLongPress);
  }

  asyncAddtoCard(item: PricedItem) {
    return adding.addOneUnit(this, item);
  }

  addPlateCount(plate: PlateItem) {
    return adding.addPlate(this, plate);
  }

  delPlateCount(plate: PlateItem) {
    adding.removePlate(this, plate);
  }

  instantmenu() {
    return adding.instantmenu(this);
  }

  toggleOnetouch() {
    this.onetouch = !this.onetouch;
    this.onetouch_desc_alert();
  }

  onetouch_desc_alert() {
    adding.explainAdding(this);
  }

  checkToggleMenuitem(line: OrderLine) {
    selectedLines.toggleLine(this, line);
  }

  clearCheckItem() {
    this.changeLines(this.lines);
  }

  removeitem(line: OrderLine) {
    selectedLines.removeitem(this, line);
  }

  openCustomOption() {
    return selectedLines.openCustomOption(this);
  }

  editoption() {
    return selectedLines.editoption(this);
  }

  runDivide(event: Event) {
    return selectedLines.runDivide(this, event);
  }

  reorderToggle() {
    selectedLines.reorderToggle(this);
  }

  doReorder(drag: Dragged) {
    selectedLines.doReorder(this, drag);
  }

  autoReorder(tell = false) {
    this.changeLines(sortedByCategory(this.lines, this.orderedCategories));
    if (tell) this.presentToast('Items re-sorted as order of category');
  }

  changeCartPrice() {
    selectedLines.changeCartPrice(this);
  }

  /** The tap on the bottom bar. */
  openCart() {
    if (this.POSTYPE === 'basic') void this.showcart();
    else this.activatedView = this.activatedView === 'cart' ? 'menu' : 'cart';
  }

  showcart() {
    return adding.showcart(this);
  }

  // Table, order type and guests

  /** In a shop where guests pay first, the number on their table. */
  dineinno: number | null = null;
  paxModified = false;
  timerStart = false;

  get place() {
    return placeOf(this);
  }

  dineinNumber() {
    return destination.pickTable(this, false);
  }

  dineinNumber_free() {
    return destination.pickTable(this, true);
  }

  switchOrderType(target: OrderType | number) {
    destination.switchOrderType(this, target);
  }

  setpax(event: Event) {
    return destination.setpax(this, event);
  }

  adjustNumberPeople(up: boolean) {
    destination.adjustNumberPeople(this, up);
  }

  toggleTimerStart() {
    destination.toggleTimerStart(this);
  }

  // Placing

  comment: string | null = null;
  noteToggle = false;
  /** The device's next short number. The order gets it only once it is taken. */
  shortno?: number;
  takenum = false;
  mainActionButton: MainAction = 'placeorder';
  /** The cart is on its way, and takes no more changes. */
  onCheckout = false;
  /** The order that "Checkout" has sent to the kitchen. Staff may come back from the pay page and go on with it. */
  sentDocket?: OrderDraft;

  async toggleOrdernote() {
    this.noteToggle = !this.noteToggle;
    if (!this.noteToggle && this.comment && (await this.messages.confirm({ header: 'Delete Note?', ok: 'Delete' }))) this.comment = '';
  }

  takennum() {
    return shortNumber.takeNumber(this);
  }

  autotakenum() {
    this.presentToast('Short order number will generate after placing order.', 2500, 'top', 'danger');
  }

  changeMainButton(action: MainAction) {
    placing.changeMainButton(this, action);
  }

  checkout() {
    return placing.checkout(this);
  }

  /** `direct` is for a shop whose guests usually pay afterwards. */
  prepayNeworder(direct = false) {
    this.gv.directCheckout = direct;
    return placing.prepayNeworder(this);
  }

  placemenu() {
    return placing.placemenu(this);
  }
}
