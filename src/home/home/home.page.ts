import { Component, inject, Injector, type OnDestroy, type OnInit } from '@angular/core';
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
import { AuthDataService, GlobalVarService, type SessionUser } from '#app';
import { DeviceStorage, type Doc, Held, Shell } from '#platform';
import type { NewsPost } from '#records';
import { BusinessPanelComponent } from './business/business-panel.component';
import { DeviceTools } from './business/device-tools';
import { Entries } from './business/entries';
import { ShopSwitch } from './business/shop-switch';
import { StaffLock } from './business/staff-lock';
import { CustomerOrders } from './customer/customer-orders';
import { CustomerPanelComponent } from './customer/customer-panel.component';
import { Deliveries } from './driver/deliveries';
import { DriverPanelComponent } from './driver/driver-panel.component';
import { NewsStripComponent } from './news/news-strip.component';
import { newsFor, PinnedNews } from './news/pinned-news';
import { PAGE_SIZE } from './page-size';
import { Questions } from './questions';
import { type Role, roleChoices, roleFor, roleLooks, SAVED_ROLE } from './role';

/** How long the page waits for the session before it shows the customer's panel meanwhile. */
const PATIENCE_MS = 500;
const ROLE_CHANGE_MS = 300;
const BLACKOUT_MS = 1200;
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
export class HomePage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  private readonly storage = inject(DeviceStorage);
  private readonly shell = inject(Shell);
  private readonly nav = inject(NavController);
  private readonly injector = inject(Injector);
  private readonly news = inject(PinnedNews);
  private readonly menu = inject(MenuController);
  private readonly platform = inject(Platform);
  private readonly held = new Held();

  readonly questions = new Questions();
  readonly orders = new CustomerOrders(this.questions);
  readonly deliveries = new Deliveries(this.questions.heldForPerson);
  readonly lock = new StaffLock(this.questions);
  readonly shops = new ShopSwitch(this.questions);
  readonly devices = new DeviceTools(this.questions);
  readonly entries = new Entries(this.questions);

  /** The device's saved role has been read. */
  admitted = false;
  /** Unset until it is decided. Others read it in `gv.homeShowCont`, but what they write there does not change the panel. */
  role?: Role;
  isBusiness = false;
  isDriver = false;
  newslist: Doc<NewsPost>[] = [];
  readonly newsslider = { perView: 1, autoplay: 5000, loop: false, threshold: 10 };
  /** The background picture has given way to plain black. */
  afterUserTypeChanged = false;
  /** Px by which the background is blurred. */
  forblurbg?: number;
  devWidth?: number;
  protected readonly roleLooks = roleLooks;

  constructor() {
    this.initialize();
  }

  get atWork() {
    return this.role === 'business' || this.role === 'driver';
  }

  get canSwitchRole() {
    const { user } = this.gv;
    // Whoever has handed over their current shop still has the others to choose from.
    return this.isBusiness || this.isDriver || !!user?.developer || !!user?.shoplist?.length;
  }

  /** What "See more" lengthens. */
  get shownList() {
    if (this.role === 'personal' && this.orders.orderlist.length) return this.orders;
    return this.role === 'driver' && this.deliveries.driverdata.length ? this.deliveries : undefined;
  }

  initialize() {
    void this.shell.screen.showStatusBar(true);
  }

  async ngOnInit() {
    this.gv.backrouter = '/home';
    const saved = await this.held.latest('start', this.storage.get(SAVED_ROLE));
    this.admitted = true;
    const patience = saved && saved !== 'personal' ? PATIENCE_MS : 0;
    this.held.after('patience', patience, () => (this.role = this.gv.homeShowCont = 'personal'));
    this.followUser();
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
    if (this.role && this.gv.refreshhomerequire && this.gv.user) this.reloadOrders();
  }

  ionViewWillLeave() {
    this.questions.heldInView.releaseAll();
    this.held.release('resize');
  }

  ngOnDestroy() {
    this.ionViewWillLeave();
    this.held.releaseAll();
    this.questions.heldForPerson.releaseAll();
    this.orders.clear();
  }

  private followUser() {
    let former: SessionUser | null | undefined;
    this.held.open('user', () =>
      this.authdata.user$.subscribe(user => {
        if (user === undefined) return;
        const before = former;
        former = user;
        this.held.release('patience');

        const somebodyElse = before === undefined || before?.uid !== user?.uid;
        if (somebodyElse) this.forgetPerson();
        if (somebodyElse || before?.shopkey !== user?.shopkey) this.initShop();
        else if (before?.driver !== user?.driver) void this.getdata();
        this.deliveries.getdriver();
        this.deliveries.checkAmidriving();
      }),
    );
  }

  /** Leaves nothing of one person to the next. */
  private forgetPerson() {
    this.questions.heldForPerson.releaseAll();
    this.orders.clear();
    this.deliveries.clear();
    this.newslist = [];
    this.afterUserTypeChanged = false;
    if (this.atWork) this.role = undefined;
  }

  /** Another shop has become the current one, or none. */
  initShop() {
    this.lock.close();
    this.getmyshop();
    void this.getdata();
  }

  getmyshop() {
    this.held.open('shop', () => this.authdata.shop$.subscribe(() => this.measure()));
  }

  private measure() {
    this.devWidth = this.platform.width();
    this.gv.splitview = !!this.gv.POSTYPE && this.devWidth > SPLIT_VIEW_FROM;
  }

  private reloadOrders() {
    this.deliveries.dpcount_driver = PAGE_SIZE;
    this.orders.clear();
    this.orders.getpersonal();
  }

  /** `code` comes back from a sign-in at the delivery marketplace. */
  async uberEatsLogin(code: string, state: string | null) {
    const loaded = await import('../marketplace/store-link').catch(() => this.questions.messages.offerReload());
    if (loaded) await this.injector.get(loaded.StoreLink).connect(code, state);
  }

  // The role

  async getdata() {
    const { user } = this.gv;
    this.isBusiness = !!user?.shopkey;
    this.isDriver = !!user?.driver;
    this.orders.loading = !!user;
    const saved = user ? await this.questions.heldForPerson.latest('role', this.storage.get(SAVED_ROLE)) : null;
    const role = roleFor(saved, user);
    this.loadPanel(role);
    this.showRole(role);
  }

  async switchUsertype() {
    const { messages, heldForPerson } = this.questions;
    if (!this.gv.user) return;
    const question = messages.sheet({ header: 'Select user type to use servora', buttons: roleChoices(this.gv.user) });
    const choice = await heldForPerson.latest('role switch', question);
    if (!choice || choice === this.role) return;

    this.questions.presentLoading(ROLE_CHANGE_MS);
    const role = choice === 'business_select' ? 'business' : choice;
    if (choice === 'business_select') void this.shops.switchShop();
    this.loadPanel(role);
    await heldForPerson.wait('role change', ROLE_CHANGE_MS);
    this.showRole(role);
    this.savecont();
  }

  savecont() {
    this.storage.save(SAVED_ROLE, this.role ?? 'personal');
  }

  private loadPanel(role: Role) {
    if (role === 'personal') this.orders.getpersonal();
    if (role === 'driver') this.deliveries.getdriverdata();
  }

  private showRole(role: Role) {
    this.role = this.gv.homeShowCont = role;
    // Any shop can make a customer a member by their number. It must not get to set up, or even lock, their phone.
    if (role === 'business') void this.devices.checkDevice();
    void this.getpinnednews();
    this.afterSwichedUserType();
  }

  // What lies around the panel

  afterSwichedUserType() {
    const { heldForPerson } = this.questions;
    heldForPerson.release('blackout');
    if (this.atWork) heldForPerson.after('blackout', BLACKOUT_MS, () => (this.afterUserTypeChanged = true));
    else this.afterUserTypeChanged = false;
  }

  logScrolling({ detail: { scrollTop } }: { detail: { scrollTop: number } }) {
    if (scrollTop % 3 === 0 && scrollTop >= 0 && scrollTop <= 1000) this.forblurbg = scrollTop / 100;
  }

  /** What was read before shows at once, so that the strip does not push the buttons away under a finger. */
  async getpinnednews() {
    const { heldForPerson } = this.questions;
    const show = () => (this.newslist = newsFor(this.news.posts, this.role, this.gv.user));
    show();
    await heldForPerson.latest('news', this.news.recall());
    show();
    await heldForPerson.latest('news', this.news.read()).catch(error => console.warn('The news were not read.', error));
    show();
  }

  newsClick(_id: string) {
    void this.nav.navigateForward('/news');
  }
}
