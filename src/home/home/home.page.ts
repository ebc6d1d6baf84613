import { Component, Injector, type OnDestroy, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuController } from '@ionic/angular/menu-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { AuthDataService, GlobalVarService, ServerTimeService } from '#app';
import { enterCustomerTablet } from '#app/tablet-entry';
import { Database, DeviceStorage, Held, Shell } from '#platform';
import { type DriverAssignment, isPlatformStaff, midnightOf, type OrderDetail, timeAgo } from '#records';
import { Dialogs, Messages } from '#ui';
import { RunningDay } from '#ui/clock';
import { dial } from '#ui/dial';
import { BusinessPanelComponent } from './business/business-panel.component';
import * as developer from './business/developer';
import * as devices from './business/device-tools';
import * as entries from './business/entries';
import { switchShop } from './business/shop-switch';
import * as staffLock from './business/staff-lock';
import * as cards from './customer/card-actions';
import { CustomerPanelComponent } from './customer/customer-panel.component';
import { type OrderCard, OrderFeed } from './customer/order-feed';
import * as driver from './driver/driver-feed';
import { DriverPanelComponent } from './driver/driver-panel.component';
import { HomeState } from './home-state';
import * as lifecycle from './lifecycle';
import { NewsStripComponent } from './news/news-strip.component';
import { newsFor, PinnedNews } from './news/pinned-news';
import { type Role, roleLooks, SAVED_ROLE } from './role';

/** By then the page has what it needs itself. */
const SETTLED_MS = 1000;

/** Every screen behind this one needs them, so the first tap should not have to wait for them. */
const fetchSharedControls = () => void import('#ui/controls').catch(() => undefined);

/** A window wider than this many px has room for two panes. */
const SPLIT_VIEW_FROM = 940;

/**
 * The first page of the app: one frame around the panel of a customer, a shop or a driver.
 * It is standalone because only then can its panels load when they are first shown.
 */
@Component({
  selector: 'app-home',
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonMenuButton,
    IonSpinner,
    IonToolbar,
    BusinessPanelComponent,
    CustomerPanelComponent,
    DriverPanelComponent,
    NewsStripComponent,
  ],
  templateUrl: './home.page.html',
  styleUrl: './home.page.scss',
  host: { '[class.sv-dark]': 'atWork' },
})
export class HomePage extends HomeState implements OnInit, OnDestroy {
  /** The device's saved role has been read. */
  admitted = false;
  /** Unset until it is decided. Others read it in `gv.homeShowCont`, but what they write there does not change the panel. */
  role?: Role;
  /** Midnight of the day whose deliveries are listed. */
  start = midnightOf(new Date());
  readonly newsslider = { perView: 1, autoplay: 5000, loop: false, threshold: 10 };
  /** Px by which the background is blurred. */
  forblurbg?: number;
  devWidth?: number;

  readonly held = new Held();
  /** Ends when somebody else signs in. */
  readonly heldForPerson = new Held();
  /** Its dialogs. They go when another page comes to lie above, while the rest works on. */
  readonly heldInView = new Held();
  readonly orders = new OrderFeed(this.db);
  protected readonly roleLooks = roleLooks;

  constructor(
    readonly gv: GlobalVarService,
    readonly authdata: AuthDataService,
    readonly db: Database,
    readonly storage: DeviceStorage,
    readonly shell: Shell,
    readonly messages: Messages,
    readonly dialogs: Dialogs,
    readonly nav: NavController,
    readonly servertime: ServerTimeService,
    readonly injector: Injector,
    readonly runningDay: RunningDay,
    private readonly news: PinnedNews,
    private readonly menu: MenuController,
    private readonly platform: Platform,
  ) {
    super();
    this.initialize();
  }

  get atWork() {
    return this.role === 'business' || this.role === 'driver';
  }

  get canSwitchRole() {
    return this.isBusiness || this.isDriver || !!this.gv.user?.developer;
  }

  get hasList() {
    return this.role === 'personal' ? this.orderlist.length > 0 : this.role === 'driver' && this.driverdata.length > 0;
  }

  /** The user's current shop, whatever another screen may have left in `gv.shoptemp`. */
  get shop() {
    return this.authdata.shopdata;
  }

  /** Empty for a shop without a code; undefined while the code is not known. */
  get unlockcode() {
    const { codes } = this.authdata;
    return codes && String(codes.unlockcode ?? '');
  }

  get showsDevice() {
    return isPlatformStaff(this.gv.user) || !!this.shop?.testfeature?.deviceUUID;
  }

  // The frame

  initialize() {
    void this.shell.screen.showStatusBar(true);
  }

  ngOnInit() {
    this.gv.backrouter = '/home';
    void lifecycle.startUp(this);
  }

  ionViewWillEnter() {
    this.held.open('resize', () => this.platform.resize.subscribe(() => this.measure()));
    this.measure();
  }

  ionViewDidEnter() {
    this.held.after('controls', SETTLED_MS, fetchSharedControls);
    void this.menu.enable(true);
    const query = new URLSearchParams(globalThis.location?.search);
    const code = query.get('code');
    if (code) void this.uberEatsLogin(code, query.get('state'));
    if (this.role && this.gv.refreshhomerequire && this.gv.user) lifecycle.reloadOrders(this);
  }

  ionViewWillLeave() {
    this.heldInView.releaseAll();
    this.held.release('resize');
  }

  ngOnDestroy() {
    this.held.releaseAll();
    this.heldForPerson.releaseAll();
    this.heldInView.releaseAll();
    this.orders.clear();
  }

  /** Another shop has become the current one, or none. */
  initShop() {
    this.buttonLock = true;
    this.gv.unlockedShop = undefined;
    this.getmyshop();
    void this.getdata();
  }

  getdata() {
    return lifecycle.chooseRole(this);
  }

  switchUsertype() {
    return lifecycle.switchRole(this);
  }

  afterSwichedUserType() {
    lifecycle.settleBackground(this);
  }

  savecont() {
    this.storage.save(SAVED_ROLE, this.role ?? 'personal');
  }

  logScrolling({ detail: { scrollTop } }: { detail: { scrollTop: number } }) {
    if (scrollTop % 3 === 0 && scrollTop >= 0 && scrollTop <= 1000) this.forblurbg = scrollTop / 100;
  }

  loadmore() {
    return lifecycle.seeMore(this);
  }

  presentLoading(duration?: number) {
    return this.messages.loading(undefined, { duration });
  }

  presentToast(message: string, duration = 2500, color = 'dark') {
    this.messages.toast(message, { duration, color });
  }

  // News

  /** What was read before shows at once, so that the strip does not push the buttons away under a finger. */
  async getpinnednews() {
    const show = () => (this.newslist = newsFor(this.news.posts, this.role, this.gv.user));
    show();
    await this.heldForPerson.latest('news', this.news.recall());
    show();
    await this.heldForPerson.latest('news', this.news.read()).catch(error => console.warn('The news were not read.', error));
    show();
  }

  newsClick(_id: string) {
    void this.nav.navigateForward('/news');
  }

  // Customer

  getpersonal() {
    if (!this.gv.user) return;
    this.orders.follow(this.gv.user.uid, this.dpcount_personal, orderlist => {
      this.orderlist = orderlist;
      this.loading = this.loadingmore = false;
    });
  }

  startOrdering() {
    this.gv.directorder = false;
    this.gv.directorderTable = null;
    void this.nav.navigateForward('/home/list');
  }

  showstate(order: OrderCard) {
    return cards.showState(this, order);
  }

  remove(orderkey: string) {
    return cards.hideCard(this, orderkey);
  }

  tipmodal(order: OrderCard) {
    return cards.review(this, order);
  }

  call(detail: OrderDetail) {
    return cards.callShop(this, detail.shopkey);
  }

  calltodriver({ contact }: Partial<DriverAssignment>) {
    dial(this, contact);
  }

  // Business

  getmyshop() {
    this.held.open('shop', () => this.authdata.shop$.subscribe(() => this.measure()));
    if (this.gv.user?.shopkey) void this.checkDevice();
  }

  switchShop(event?: Event) {
    return switchShop(this, event);
  }

  openshop(shopkey: string, shopname: string) {
    void this.nav.navigateForward(['/home/list/shop', shopkey, shopname]);
  }

  movepage(route: string, target: string) {
    void this.nav.navigateForward(`${route}?target=${target}`);
  }

  openAsRoot(address: string) {
    void this.nav.navigateRoot(address);
  }

  enterCustomerTable() {
    return enterCustomerTablet(this);
  }

  openWaitlist() {
    return entries.chooseWaitlist(this);
  }

  openSecondDisplay() {
    return entries.enterCustomerScreen(this);
  }

  openSMSmarketing() {
    this.openAsRoot('/sms');
  }

  openExpenseManage() {
    void this.nav.navigateForward('/expense-manage');
  }

  openLoyaltyModal() {
    return entries.openLoyalty(this);
  }

  runChatbot() {
    return entries.createChatbotModal(this);
  }

  /** `code` comes back from a sign-in at the delivery marketplace. */
  uberEatsLogin(code: string, state: string | null) {
    return entries.linkMarketplace(this, code, state);
  }

  unlockButton() {
    return staffLock.unlock(this);
  }

  changeUnlockpassword() {
    return staffLock.changeCode(this);
  }

  checkDevice() {
    return devices.checkDevice(this);
  }

  showDeviceActionSheet() {
    return devices.offerDeviceTools(this);
  }

  changeDeviceName() {
    return devices.renameDevice(this);
  }

  openDeviceInfoModal() {
    return devices.listDevices(this);
  }

  toggleTestFeature(name: string, value: boolean) {
    return developer.switchFeature(this, name, value);
  }

  getTimeBoth() {
    return developer.timesInBothZones(this);
  }

  // Driver

  getdriverdata() {
    driver.followDeliveries(this);
  }

  getdriver() {
    driver.takeRecord(this);
  }

  checkAmidriving() {
    driver.followDuty(this);
  }

  gofordrive() {
    void this.nav.navigateForward('/driver;ondrive=true');
  }

  timeForToday(date: Date) {
    return timeAgo(date, new Date(), 'exact');
  }

  private measure() {
    this.devWidth = this.platform.width();
    this.gv.splitview = !!this.gv.POSTYPE && this.devWidth > SPLIT_VIEW_FROM;
  }
}
