import { Component, computed, ElementRef, inject, Injector, type OnDestroy, type OnInit, signal } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, DeviceLock, FontSize, GlobalVarService } from '#app';
import { GuestScreen } from '#app/guest-screen';
import { type PricedItem, windowAlert, windowStates } from '#menu/listing';
import { CartLines } from '#ordering/cart';
import { type CallKind, TableCalls } from '#ordering/table-session';
import { Database, DeviceStorage, type Doc, Held } from '#platform';
import type { Docket } from '#pos/orders/day';
import {
  type GroupCategory,
  type LimitTime,
  type MenuItem,
  type OrderLine,
  type OrderType,
  type Shop,
  shopClock,
  type TableCell,
  type TableTimer,
} from '#records';
import { linesTotal, platesTotal } from '#records/sale';
import { Dialogs, Messages, type ToastOptions } from '#ui';
import { RunningDay, ticking } from '#ui/clock';
import { IdleGuard } from '#ui/idle';
import { AttractScreenComponent } from './attract/attract-screen.component';
import * as attract from './attract/switching';
import * as calls from './calls';
import * as cart from './cart';
import * as escape from './escape';
import { calcLastOpenHour } from './kitchen-hours';
import * as browsing from './menu/browsing';
import { keepUnchanged, menuViewOf, offeredGroups, tabletMenu } from './menu/listing';
import { TabletMenuComponent } from './menu/tablet-menu.component';
import * as placing from './placing';
import { SidePanelComponent } from './side-panel/side-panel.component';
import * as start from './start';
import { summaryOf } from './table-orders';

type PanelView = 'history' | 'summary' | 'cart';

const WARNING_PAUSE_MS = 5 * 60_000;

/**
 * The self-order tablet: a till in a guest's hands, alone at one table for weeks. So nothing is read only once:
 * what it shows is computed from the live shop, the live menu and the clock.
 */
@Component({
  selector: 'app-clienttablet',
  imports: [AttractScreenComponent, TabletMenuComponent, SidePanelComponent],
  templateUrl: './clienttablet.page.html',
  styleUrl: './clienttablet.page.scss',
  host: { '(window:resize)': 'platformResize()' },
})
export class ClienttabletPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly authdata = inject(AuthDataService);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
  readonly nav = inject(NavController);
  readonly screen = inject(GuestScreen);
  readonly deviceLock = inject(DeviceLock);
  readonly idle = inject(IdleGuard);
  readonly runningDay = inject(RunningDay);
  readonly cartLines = inject(CartLines);
  readonly calls = inject(TableCalls);
  readonly injector = inject(Injector);
  readonly host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;
  private readonly font = inject(FontSize);

  readonly held = new Held();
  /** What the present guests have open. The attract screen takes it away. */
  readonly heldForGuests = new Held();

  // Shop and table

  shopkey = '';
  tableno?: number;
  readonly shopdata = signal<Shop | undefined>(undefined);
  readonly shop = computed(() => this.shopdata() ?? {});
  readonly options = computed(() => this.shop().clienttablet_options ?? {});
  readonly displayProcess = computed(() => this.shop().POS_options?.displayProcess ?? 2);
  readonly pickup = signal<OrderType>('dinein');
  /** Locked until the table's cell says otherwise. */
  clientTabletLock: NonNullable<TableCell['clientTabletLock']> = true;
  tableTimer: TableTimer | null = null;
  /** Staff have opened the buffet to this table. */
  readonly flexGroupCatShow = signal(false);
  /** When the page was built, and when it was last refreshed, in ms. */
  readonly datenow = Date.now();
  refreshed = this.datenow;
  /** Px; 0 leaves the menu panel what the side panel does not need. */
  panelwidth = 0;

  // The menu

  readonly storedMenu = signal<Doc<MenuItem>[] | undefined>(undefined);
  readonly loading = computed(() => !this.shopdata() || !this.storedMenu());
  private readonly windows = ticking(now => windowStates(this.shop(), shopClock(this.shop(), now)));
  readonly menus = keepUnchanged(() => {
    this.windows();
    return tabletMenu(this.storedMenu() ?? [], this.shop(), this.pickup(), shopClock(this.shop(), new Date()));
  });
  readonly groupCate = computed(() => offeredGroups(this.shop(), this.flexGroupCatShow()));
  /** A slug; the first group stands in for none, and for one that is no longer offered. */
  readonly chosenGroup = signal<string | undefined>(undefined);
  readonly selectedgroup = computed(() => this.groupCate().find(({ slug }) => slug === this.chosenGroup()) ?? this.groupCate().at(0));
  readonly selectedCat = signal('All');
  readonly menuView = computed(() => menuViewOf(this.menus(), this.shop(), this.selectedgroup(), this.selectedCat()));
  readonly hours = ticking(now => calcLastOpenHour(this.shop(), shopClock(this.shop(), now)));

  // The side panel

  paneldisplaytype: PanelView = 'history';
  /** The table's open orders, newest first. */
  readonly data = signal<Docket[]>([]);
  readonly summarydata = computed(() => summaryOf(this.data()));
  /** Every order's head also shows its number and cook time. */
  orderinfoToggle = false;
  comment: string | null = null;
  name?: string;
  noteToggle = false;
  /** From the first tap on "Place Order" until its lines have left the cart, or it has failed. */
  placeorderLoading = false;
  waitingAttendant = false;
  waitingCheckout = false;

  // The attract screen

  /** False while the attract screen covers the page. */
  touchToStart = false;
  touchToStartFadeOut = false;
  /** The banner in view, which the side panel's slider hands on to the attract screen's. */
  slide = 0;
  /** Quick taps on the hidden buttons of the side panel or the lock, and of the group bar. */
  escapeCount = 0;
  escapeCount_cat = 0;

  get lines() {
    return this.cartLines.lines;
  }

  get ordertotal() {
    return linesTotal(this.lines);
  }

  get platetotal() {
    return platesTotal(this.lines);
  }

  get orderPlaced() {
    return this.held.has('orderPlaced');
  }

  get warningCustomerDetail() {
    return this.held.has('warningCustomerDetail');
  }

  get blockCalling() {
    return this.held.has('blockCalling');
  }

  /** The attract screen is not fading just now. */
  get lockerClickable() {
    return !this.held.has('switching');
  }

  get closedWarningClicked() {
    return this.held.has('closedWarningClicked');
  }

  ngOnInit() {
    start.begin(this);
  }

  ngOnDestroy() {
    start.end(this);
  }

  refresh() {
    start.refresh(this);
  }

  platformResize() {
    this.panelwidth = 0;
  }

  fontsize() {
    this.font.step();
  }

  clickGroupCat(group: GroupCategory | undefined) {
    this.chosenGroup.set(group?.slug);
    this.showcate('All');
  }

  showcate(slug: string) {
    this.selectedCat.set(slug);
    this.host?.querySelector('app-tablet-menu .list')?.scrollTo(0, 0);
  }

  limittimeInfo(window: LimitTime) {
    browsing.tell(this, windowAlert(window));
  }

  dismissKitchenWarning() {
    this.flag('closedWarningClicked', WARNING_PAUSE_MS);
  }

  showDetail(item: PricedItem) {
    return browsing.showDetail(this, item);
  }

  switchPanel(view: PanelView) {
    this.paneldisplaytype = view;
  }

  removeitem(line: OrderLine) {
    cart.removeitem(this, line);
  }

  clearCartAlert() {
    return cart.clearCartAlert(this);
  }

  alertName() {
    return cart.alertName(this);
  }

  checkout() {
    return placing.checkout(this);
  }

  askCalling(kind: CallKind) {
    return calls.askCalling(this, kind);
  }

  callattendant() {
    return calls.raiseCall(this, 'attendant');
  }

  checkoutcall() {
    return calls.raiseCall(this, 'checkout');
  }

  offStaffCalling(kind: CallKind) {
    return calls.offStaffCalling(this, kind);
  }

  checkoutinform_modal() {
    return calls.checkoutinform_modal(this);
  }

  noteTableTimer() {
    calls.noteTableTimer(this);
  }

  touchToStartOrder() {
    attract.touchToStartOrder(this);
  }

  touchToStartOrderToggler(showsMenu = false) {
    if (this.lockerClickable) attract.switchScreen(this, showsMenu);
  }

  escapeBtn() {
    return escape.countTap(this, 'escapeCount');
  }

  escapeBtn_cat() {
    return escape.countTap(this, 'escapeCount_cat');
  }

  unlockself() {
    return escape.unlockself(this);
  }

  presentToast(message: string, options?: ToastOptions) {
    this.messages.toast(message, { duration: 2500, position: 'middle', cssClass: 'middleToast', ...options });
  }

  /** Turns the getter of that name on for a while. */
  flag(name: 'orderPlaced' | 'warningCustomerDetail' | 'blockCalling' | 'switching' | 'closedWarningClicked', ms: number) {
    this.held.after(name, ms, () => undefined);
  }
}
