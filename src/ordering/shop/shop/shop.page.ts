import { type AfterViewInit, Component, type ElementRef, NgZone, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { merge, Subject } from 'rxjs';
import { AuthDataService, GlobalVarService } from '#app';
import { isGroupOffered, isHiddenGroup, type ListedItem } from '#menu/listing';
import { CartLines, switchOrderType } from '#ordering/cart';
import { TableCalls, TableSessions } from '#ordering/table-session';
import { Database, DeviceStorage, Held, Shell } from '#platform';
import { type GroupCategory, openNow, type OrderType, type Shop, shopClock } from '#records';
import { Dialogs, Messages, whileShown } from '#ui';
import { Franchise } from '../franchiselist/franchise';
import { ShopNotice } from '../notice/shop-notice';
import { StaffCall } from '../table-guest/staff-call';
import { TableVisit } from '../table-guest/table-visit';
import { openCart, openItem, tapItem } from './hand-off';
import { loadMenu, loadShop, ShopReader, watchTable } from './loading';
import { ALL, getNextCategory, getPrevCategory, selectGroup, showGroup } from './menu/group-bar';
import { checkWindows } from './menu/show-menu';
import { Vote } from './menu/vote';
import { keepOrderTypeValid } from './order-type';
import { ScannedLink } from './scanned-link';
import { ShopScroll } from './scrolling';
import { ShopState, type ShopTab, shopTabs } from './shop-state';
import { arrangeCategories, arrangeItems, editItem } from './staff-tools';
import { TAKEAWAY, takeTable } from './table-identity';
import { viewerOf } from './viewer';

const CHECK_EVERY_MS = 60_000;

/** One shop as its customers see it, opened from the shop list, a shared link or a scanned code. */
@Component({
  selector: 'app-shop',
  standalone: false,
  templateUrl: './shop.page.html',
  styleUrl: './shop.page.scss',
})
export class ShopPage extends ShopState implements OnInit, AfterViewInit, OnDestroy {
  @ViewChild(IonContent) content!: IonContent;
  @ViewChild('body') body!: ElementRef<HTMLElement>;
  @ViewChild('titleEl') titleEl?: ElementRef<HTMLElement>;

  /** Every watch, timer, load and dialog of the page. All of it ends when the page is left. */
  readonly held = new Held();
  /** The shop has been read and the table is known: at the entry, and after each change of order type or link. */
  readonly loaded$ = new Subject<Shop>();
  /** The page is back and reads nothing again: what was held must be started anew. */
  readonly resumed$ = new Subject<Shop>();

  readonly reader = new ShopReader(this);
  readonly scroll = new ShopScroll(this);
  readonly vote = new Vote(this);
  readonly visit = new TableVisit(this);
  readonly staffCall = new StaffCall(this);
  readonly notice = new ShopNotice(this);
  readonly franchise = new Franchise(this);
  /** The cart stays when the page goes from under it, since it may be taking a payment. Only an expired link closes it. */
  readonly heldForCart = new Held();
  /** Set while the cart is open, and settles when it has closed. */
  cartModal?: Promise<unknown>;
  /** Set when the page was opened by a scanned code. */
  link?: ScannedLink;
  /** The order type that the menu was filtered and priced for. */
  pricedFor?: OrderType;
  private away = false;

  constructor(
    readonly activatedRoute: ActivatedRoute,
    readonly navCtrl: NavController,
    readonly gv: GlobalVarService,
    readonly authdata: AuthDataService,
    readonly db: Database,
    readonly storage: DeviceStorage,
    readonly shell: Shell,
    readonly messages: Messages,
    readonly dialogs: Dialogs,
    readonly cartLines: CartLines,
    readonly sessions: TableSessions,
    readonly calls: TableCalls,
    readonly zone: NgZone,
  ) {
    super();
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

  // Lifecycle

  ngOnInit() {
    const { paramMap, queryParamMap } = this.activatedRoute.snapshot;
    const qrkey = paramMap.get('qrkey');
    this.link = qrkey ? new ScannedLink(this, qrkey) : undefined;
    this.key = paramMap.get('key') ?? '';
    this.title = paramMap.get('name')?.replaceAll('%20', ' ') ?? '';
    this.do = paramMap.get('do') ?? '';
    this.activeTab = shopTabs.find(tab => tab === queryParamMap.get('tab')) ?? 'menu';
    this.loaded$.subscribe(() => void this.franchise.greet());
    merge(this.loaded$, this.resumed$).subscribe(() => {
      this.staffCall.start();
      this.visit.start();
    });
    this.enter();
    void this.describeDevice();
  }

  ngAfterViewInit() {
    void this.scroll.attach(this.content, this.body.nativeElement);
  }

  ionViewDidEnter() {
    this.didEntered = true;
    this.held.every('openCheckInterval', CHECK_EVERY_MS, () => this.checkOpen());
    this.held.open('network', () => this.shell.network.changes$.subscribe(({ connected }) => this.connectionChanged(connected)));
    if (this.away) this.resume();
  }

  ionViewWillLeave() {
    this.away = true;
    this.held.releaseAll();
  }

  ngOnDestroy() {
    this.ionViewWillLeave();
    this.loaded$.complete();
    this.resumed$.complete();
  }

  // Entry and loading

  /** Also the way out of a failure. */
  enter() {
    this.startLoading();
    this.link?.follow();
    if (this.key) void this.initHelper(this.do || this.scannedQR);
  }

  initHelper(tableValue: string) {
    takeTable(this, tableValue);
    return this.getshopinfo();
  }

  getshopinfo() {
    return loadShop(this);
  }

  getmenu() {
    return loadMenu(this, this.reader.menu());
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

  // Hours and time windows

  checkOpen() {
    Object.assign(this, openNow(this.openhours, shopClock(this.shopdata ?? {}, new Date())));
  }

  limittimeCheck(live: boolean) {
    checkWindows(this, live);
  }

  limittimeLiveChecker() {
    this.held.every('limittimeLiveCheckInterval', CHECK_EVERY_MS, () => this.limittimeCheck(true));
  }

  // Order type

  accepts(type: OrderType) {
    return { pickup: this.shopTakeawayable, delivery: this.shopDeliverable, dinein: this.shopDineinable }[type];
  }

  reOrdertype() {
    keepOrderTypeValid(this);
  }

  async changeOrdertype(type: OrderType) {
    if (this.accepts(type) && (await switchOrderType(this, type))) await this.getshopinfo();
  }

  /** The cart may have changed the order type. */
  followOrderType() {
    if (!this.away && this.pricedFor && this.orderType !== this.pricedFor) void this.getshopinfo();
  }

  // From the menu to the cart

  showDetail(item: ListedItem) {
    return tapItem(this, item);
  }

  openDetail(item: ListedItem) {
    return openItem(this, item);
  }

  async priceToast(button: string, message: string) {
    const toast = this.messages.toast(message, {
      duration: 1800,
      cssClass: 'pricetoast',
      button: { text: button, cssClass: 'gotocart' },
      closable: true,
    });
    if (await whileShown(this.held, 'added', toast).closed) await this.showcart();
  }

  showcart() {
    return openCart(this);
  }

  // Tabs, groups and categories

  shoptabChange(tab: ShopTab) {
    if (tab === 'menu') this.groupfunc_client_selected = '';
    if (tab === this.activeTab) void this.scroll.toBody();
    else this.scroll.rewind();
    if (tab === 'menu' && !this.groupfunc_client) this.selectedCat = this.categories[0]?.slug ?? '';
    this.activeTab = tab;
  }

  titleTapped(event: Event) {
    if (this.franchise.offered && this.scroll.scrTop < 10) void this.franchise.popoverFranchiseList(event);
    else void this.scroll.gotop();
  }

  getGroupCategoryCondition(group: GroupCategory) {
    const { admin, member } = this.viewer;
    return isGroupOffered(group, { buffet: this.flexGroupCatShow, buffetOnly: this.isBuffetOnly }, admin || member);
  }

  shouldShowHiddenIcon(group: GroupCategory) {
    return isHiddenGroup(group) && this.getGroupCategoryCondition(group);
  }

  clickGroupCat(group: GroupCategory) {
    selectGroup(this, group);
    this.groupfunc_client_selected = group.name;
    void this.scroll.toBody();
  }

  /** Selects the group's first category, unless the preferred one is among them. */
  showgroup(preferred?: string) {
    showGroup(this, preferred);
  }

  showcate(slug = ALL) {
    this.selectedCat = slug;
    void this.scroll.toBody();
  }

  goPrevCategory() {
    this.showcate(getPrevCategory(this.selectedCatArr, this.selectedCat)?.slug);
  }

  goNextCategory() {
    this.showcate(getNextCategory(this.selectedCatArr, this.selectedCat)?.slug);
  }

  // The table's guest and the shop's notice

  initTableorder() {
    return this.visit.initTableorder();
  }

  openTableorder() {
    this.visit.openTableorder();
  }

  showShopnotice_modal() {
    return this.notice.showShopnotice_modal();
  }

  editShopnotice() {
    return this.notice.editShopnotice();
  }

  // For the shop's own people

  addMenu(item?: ListedItem) {
    return editItem(this, item);
  }

  categoryOrderModal() {
    return arrangeCategories(this);
  }

  reorderitem(category: string) {
    return arrangeItems(this, category);
  }

  // Messages

  presentToast(message: string, duration = 2500, color = 'dark') {
    this.messages.toast(message, { duration, color });
  }

  /** A message over the page, until it is tapped away or its time is up. */
  presentLoading(message: string, duration?: number) {
    whileShown(
      this.held,
      'inform',
      this.messages.loading(message, { spinner: false, cssClass: 'inform', backdropDismiss: true, duration }),
    );
  }

  /** Another page may have taken the table or changed the order type meanwhile, and windows have opened and closed. */
  private resume() {
    const { gv, shopdata } = this;
    this.away = false;
    const sameTable = (gv.directorderTable ?? '') === this.scannedQR && (!this.scannedQR || gv.tableorderShopkey === this.key);
    if (!shopdata || this.loading || !sameTable || gv.directorder || gv.pickup !== this.pricedFor) return this.enter();

    this.drawn = Infinity;
    this.link?.follow();
    watchTable(this);
    this.checkOpen();
    this.limittimeCheck(true);
    this.limittimeLiveChecker();
    this.resumed$.next(shopdata);
  }

  private connectionChanged(connected: boolean) {
    if (connected && this.failure === 'unreadable') this.enter();
  }

  private async describeDevice() {
    const { model, osVersion, platform } = await this.shell.device.info().catch(() => ({ model: '', osVersion: '', platform: '' }));
    this.gv.clientinfo = {
      model: model || '-',
      osVersion: osVersion || '-',
      platform: platform || '-',
      userAgent: globalThis.navigator?.userAgent || '-',
    };
  }
}
