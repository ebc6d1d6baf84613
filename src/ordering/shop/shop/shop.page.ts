/*
 * Builds the shop page out of parts that share one ShopState, and ties their work to the page's
 * life cycle. ngOnInit copies the route into that state and calls enter(), which starts the entry
 * directly for a known shop key or leaves it to the scanned link to find one. The entry reports
 * back through two callbacks, which start the table's services and the fetching of later screens.
 * Leaving releases all that the state holds, so a return either picks up the loaded menu and
 * restarts its watches, or enters from the beginning.
 */
import { type AfterViewInit, Component, type ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { Shell } from '#platform';
import { MINUTE_MS } from '#records';
import { PictureDirective, reloadApp, useIcons } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';
import { Franchise } from '../franchiselist/franchise';
import { InfoTabComponent } from '../info/info-tab.component';
import { NoticeSlidesComponent } from '../notice/notice-slides.component';
import { ShopNotice } from '../notice/shop-notice';
import { ReviewTabComponent } from '../reviews/review-tab.component';
import { StaffBellComponent } from '../table-guest/bell.component';
import { GuestGateComponent } from '../table-guest/gate.component';
import { TableOrdersButtonComponent } from '../table-guest/orders-button.component';
import { StaffCall } from '../table-guest/staff-call';
import { TableVisit } from '../table-guest/table-visit';
import { ShopEntry } from './entry';
import * as shopIcons from './icons';
import { CategoryBarComponent } from './menu/category-bar.component';
import { MenuListComponent } from './menu/menu-list.component';
import { ShopMenu } from './menu/shop-menu';
import { Vote } from './menu/vote';
import { VoteBoxComponent } from './menu/vote-box.component';
import { Ordering } from './ordering';
import { ScannedLink } from './scanned-link';
import { ShopScroll } from './scrolling';
import { ShopState, shopTabs } from './shop-state';
import { StaffTools } from './staff-tools';
import { ShopSummaryComponent } from './summary/summary.component';
import { ShopTabBarComponent } from './tab-bar/tab-bar.component';

// Runs once as the module loads, before any instance of the page exists.
useIcons(shopIcons);

/** How long the first pictures have the connection to themselves. */
const PICTURES_FIRST_MS = 600;

/**
 * One shop as its customers see it, opened from the shop list, a shared link or a scanned code.
 * A guest waits for it on a phone, so it takes the few controls that it needs and not the shared set.
 */
@Component({
  selector: 'app-shop',
  imports: [
    CategoryBarComponent,
    EmptyStateComponent,
    GuestGateComponent,
    InfoTabComponent,
    IonBackButton,
    IonBadge,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonToolbar,
    MenuListComponent,
    NoticeSlidesComponent,
    PictureDirective,
    ReviewTabComponent,
    ShopSummaryComponent,
    ShopTabBarComponent,
    StaffBellComponent,
    TableOrdersButtonComponent,
    VoteBoxComponent,
  ],
  templateUrl: './shop.page.html',
  styleUrl: './shop.page.scss',
})
export class ShopPage implements OnInit, AfterViewInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly navCtrl = inject(NavController);
  private readonly activatedRoute = inject(ActivatedRoute);
  private readonly shell = inject(Shell);

  /**
   * The order of these fields matters. Initializers run from top to bottom, and each part is
   * handed those made above it, so moving one up would pass undefined. They also have to be made
   * here, since parts such as ShopState and Ordering call inject(), which works only while the
   * page is being constructed.
   */
  readonly shop = new ShopState();
  readonly menu = new ShopMenu(this.shop);
  readonly scroll = new ShopScroll(this.shop, this.menu);
  readonly vote = new Vote(this.shop);
  readonly notice = new ShopNotice(this.shop);
  readonly franchise = new Franchise(this.shop, this.scroll, this.notice);
  readonly staffCall = new StaffCall(this.shop);
  /**
   * The callbacks are arrow functions because the ordering, staff and visit parts do not exist yet
   * at this point. They are looked up when the entry calls back.
   */
  readonly entry = new ShopEntry(
    this.shop,
    this.menu,
    () => this.entered(),
    () => this.menuShown(),
  );
  readonly staff = new StaffTools(this.shop, this.menu, this.scroll, this.entry);
  readonly ordering = new Ordering(this.shop, this.menu, this.scroll, this.entry, this.vote);
  readonly visit = new TableVisit(this.shop, this.entry, this.ordering);
  readonly link = new ScannedLink(this.shop, this.entry, this.ordering);

  /**
   * Turns true at the first arrival, and nothing in this class sets it back on leaving.
   */
  didEntered = false;

  @ViewChild(IonContent) private content!: IonContent;
  @ViewChild('body') private body!: ElementRef<HTMLElement>;
  /**
   * May be absent, in which case the franchise greeting is passed undefined.
   */
  @ViewChild('titleEl') private titleEl?: ElementRef<HTMLElement>;

  ngOnInit() {
    const { paramMap, queryParamMap } = this.activatedRoute.snapshot;
    const { shop } = this;
    shop.qrkey = paramMap.get('qrkey');
    // Empty when the route carries only a scanned code. ScannedLink then fills in the key from the
    // code's link.
    shop.key = paramMap.get('key') ?? '';
    shop.do = paramMap.get('do') ?? '';
    // An unknown or absent tab in the address, such as "?tab=foo", falls back to the menu.
    shop.activeTab = shopTabs.find(tab => tab === queryParamMap.get('tab')) ?? 'menu';
    this.enter();
    void this.describeDevice();
  }

  /**
   * The earliest hook at which both view queries are filled in.
   */
  ngAfterViewInit() {
    void this.scroll.attach(this.content, this.body.nativeElement);
  }

  /**
   * Ionic calls this at each arrival, not just the first, so the minute check and the network
   * subscription that leaving released are set up again. On the first arrival "away" is still
   * false, and ngOnInit has already begun the entry, so resume() is skipped.
   */
  ionViewDidEnter() {
    const { shop } = this;
    this.didEntered = true;
    shop.held.every('openCheckInterval', MINUTE_MS, () => shop.checkOpen());
    shop.held.open('network', () => this.shell.network.changes$.subscribe(({ connected }) => this.connectionChanged(connected)));
    if (shop.away) this.resume();
  }

  ionViewWillLeave() {
    // An open cart outlives this, being held apart from the page. When it closes, Ordering sees
    // this flag and does not read the shop again for a page that is out of view.
    this.shop.away = true;
    this.shop.held.releaseAll();
  }

  ngOnDestroy() {
    this.ionViewWillLeave();
  }

  /** Also the way out of a failure. */
  enter() {
    const { shop } = this;
    shop.startLoading();
    // Comes without effect for a page opened by key. With a code on the first visit the key is
    // still empty, so the next line does nothing and the link starts the entry. On a retry the key
    // is known and the next line must start it, since ScannedLink ignores links that it has
    // already entered with.
    this.link.follow();
    if (shop.key) void this.entry.initHelper(shop.do || shop.scannedQR);
  }

  private entered() {
    void this.franchise.greet(this.titleEl?.nativeElement);
    this.followTable();
    void this.ordering.showWaiting();
    void this.vote.wannaOrderCount();
  }

  private followTable() {
    this.staffCall.start();
    this.visit.start();
  }

  private menuShown() {
    const { gv } = this;
    // The named timer belongs to the page, so leaving within the 600 ms cancels the fetch.
    this.shop.held.after('fetchAhead', PICTURES_FIRST_MS, () => this.ordering.fetchNextScreens());
    if (!gv.afterAddmenu) return;
    // Cleared before the call, so that showing the menu again does not open the same step twice.
    gv.afterAddmenu = false;
    void this.staff.addMenu();
  }

  /** Another page may have taken the table or changed the order type meanwhile, and windows have opened and closed. */
  private resume() {
    const { gv, shop, menu } = this;
    shop.away = false;
    // With table "5" the global table must still be "5" and belong to this shop, as another shop
    // may have a table "5" too. Without a table both sides are empty, and the shop key is not
    // compared.
    const sameTable = (gv.directorderTable ?? '') === shop.scannedQR && (!shop.scannedQR || gv.tableorderShopkey === shop.key);
    // A load cut off by leaving still has "loading" set and would never finish by itself, so it
    // starts over. So does a menu priced for another order type, for example pickup prices after a
    // change to delivery.
    if (!shop.shopdata || shop.loading || !sameTable || gv.directorder || gv.pickup !== menu.pricedFor) return this.enter();

    menu.drawn = Infinity;
    // Leaving closed this watch. Hearing the same link again changes nothing, while a link that
    // changed meanwhile enters the shop anew.
    this.link.follow();
    this.entry.watchTable();
    shop.checkOpen();
    menu.limittimeCheck(true);
    menu.limittimeLiveChecker();
    this.followTable();
  }

  /** For a part of the page that could not be fetched. */
  protected async reload() {
    if (!(await reloadApp())) this.shop.presentToast('There is still no connection.');
  }

  private connectionChanged(connected: boolean) {
    // A missing or refused shop is not tried again, as a restored connection would not change that
    // answer.
    if (connected && this.shop.failure === 'unreadable') this.enter();
  }

  private async describeDevice() {
    // A failed lookup yields empty strings, which "||" turns into "-" just like single values that
    // the device leaves blank. The entry does not wait for this.
    const { model, osVersion, platform } = await this.shell.device.info().catch(() => ({ model: '', osVersion: '', platform: '' }));
    this.gv.clientinfo = {
      model: model || '-',
      osVersion: osVersion || '-',
      platform: platform || '-',
      userAgent: globalThis.navigator?.userAgent || '-',
    };
  }
}
