/*
 * Runs the settings hub on the shop that the session supplies. What the live subscription delivers
 * goes through takeShop, which opens a shop in Settings when its id is new and then hands its data
 * to the working copy. Leaving the page, destroying it or hiding the app flushes the changes still
 * waiting in that copy. The page's subscriptions and timers sit in one Held, released on destroy.
 * A search goes to HubView first, and once the page has rendered, the words found in its sections
 * go there too.
 */
import { afterNextRender, Component, type ElementRef, inject, Injector, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { fromEvent } from 'rxjs';
import { AuthDataService, GlobalVarService } from '#app';
import { CustomerScreenSwitch } from '#app/devices';
import { Database, type Doc, Held, Shell } from '#platform';
import { type Shop, userPath } from '#records';
import { DigitalSignageComponent } from '#screens/signage';
import { useIcons } from '#ui';
import { HubUiModule } from './frame/hub-ui';
import { HubView } from './frame/hub-view';
import { Masonry } from './frame/masonry';
import { wordsIn } from './frame/searched.directive';
import * as settingIcons from './icons';
import { Questions } from './questions';
import { AddOrderComponent } from './sections/add-order/add-order.component';
import { CustomerOrders } from './sections/customer-order/customer-order';
import { CustomerOrderComponent } from './sections/customer-order/customer-order.component';
import { CustomerTabletComponent } from './sections/customer-tablet/customer-tablet.component';
import { BackupComponent } from './sections/developer/backup.component';
import { DeveloperComponent } from './sections/developer/developer.component';
import { Layout } from './sections/layout';
import { Counter } from './sections/pos/counter';
import { PosOptionComponent } from './sections/pos/pos-option.component';
import { PosSettingComponent } from './sections/pos/pos-setting.component';
import { DocketControlComponent } from './sections/printing/docket-control.component';
import { PrinterSettingComponent } from './sections/printing/printer-setting.component';
import { Printing } from './sections/printing/printing';
import { QrLinks } from './sections/qr-links/qr-links';
import { QrLinksComponent } from './sections/qr-links/qr-links.component';
import { QrStripComponent } from './sections/qr-links/qr-strip.component';
import { CustomerScreensComponent } from './sections/screens/customer-screens.component';
import { KitchenScreensComponent } from './sections/screens/kitchen-screens.component';
import { ServiceTypeComponent } from './sections/service-type/service-type.component';
import { TableOrderSettingsComponent } from './sections/table-order/table-order-settings.component';
import { GridSetComponent } from './sections/table-sets/grid-set.component';
import { TableSetsComponent } from './sections/table-sets/table-sets.component';
import { UsefulComponent } from './sections/useful/useful.component';
import { Settings } from './settings';
import { ShopStatusComponent } from './sign-up/shop-status.component';
import { SignUpComponent } from './sign-up/sign-up.component';
import { RegistrationStepsComponent } from './sign-up/steps.component';

useIcons(settingIcons);

/** The settings hub. For a visitor it is the business sign-up, and for somebody without a shop the steps that lead to one. */
@Component({
  selector: 'app-register',
  imports: [
    HubUiModule,
    IonSearchbar,
    AddOrderComponent,
    BackupComponent,
    DigitalSignageComponent,
    CustomerOrderComponent,
    CustomerScreensComponent,
    CustomerTabletComponent,
    DeveloperComponent,
    DocketControlComponent,
    GridSetComponent,
    KitchenScreensComponent,
    PosOptionComponent,
    PosSettingComponent,
    PrinterSettingComponent,
    QrLinksComponent,
    QrStripComponent,
    RegistrationStepsComponent,
    ServiceTypeComponent,
    ShopStatusComponent,
    SignUpComponent,
    TableOrderSettingsComponent,
    TableSetsComponent,
    UsefulComponent,
  ],
  providers: [HubView, Masonry, Questions, Settings, Layout],
  templateUrl: './register.page.html',
  styleUrl: './register.page.scss',
})
export class RegisterPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly nav = inject(NavController);
  readonly view = inject(HubView);
  readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly injector = inject(Injector);
  private readonly customerScreen = inject(CustomerScreenSwitch);

  /**
   * Must stay above qrLinks: fields are initialised from top to bottom, and qrLinks receives this
   * object in its constructor.
   */
  private readonly held = new Held();

  readonly questions = inject(Questions);
  readonly settings = inject(Settings);
  readonly layout = inject(Layout);
  /**
   * Parts like this are built in field initialisers, where Angular's injection context is open, so
   * they may call inject() themselves. Built later, say in ngOnInit, such a call would throw.
   */
  readonly counter = new Counter();
  readonly printing = new Printing();
  readonly customerOrders = new CustomerOrders();
  readonly qrLinks = new QrLinks(this.held);

  /** The shop is known, or that there is none. */
  checked = false;
  searchToggle = false;

  @ViewChild('grid') private grid?: ElementRef<HTMLElement>;
  @ViewChild(IonSearchbar) private searchbar?: IonSearchbar;

  ngOnInit() {
    this.gv.backrouter = '/register';
    void this.shell.screen.showStatusBar(true);
    void this.view.load();
    this.getdata();
    this.saveWhenHidden();
  }

  /** The order board has this switch too. */
  ionViewWillEnter() {
    // Coming back to a page that Ionic kept does not run ngOnInit again, so the switch is read
    // anew here. Until a shop is ready this is left to openShop.
    if (this.settings.didReady) void this.customerScreen.read(this.settings.shopkey);
  }

  ionViewWillLeave() {
    this.questions.heldInView.releaseAll();
    void this.settings.copy.flush();
  }

  ngOnDestroy() {
    // A page can be destroyed without having been left first. After a leave the second flush does
    // no harm: a group that is being written is not started twice, and one without unsaved changes
    // returns at once.
    this.ionViewWillLeave();
    this.held.releaseAll();
  }

  /** The session keeps the shop live anyway, so the hub never shows or builds on what was stored an hour ago. */
  getdata() {
    this.held.open('shop', () => this.authdata.shop$.subscribe(shop => this.takeShop(shop)));
  }

  private takeShop(shop: Doc<Shop> | null | undefined) {
    // Undefined means that the answer is still awaited, null that there is no shop, so null counts
    // as checked.
    this.checked = shop !== undefined;
    // A newer version of the same shop skips the reset, so an unsaved layout draft survives
    // somebody else's change to that shop.
    if (shop?.id !== this.settings.shopkey) this.openShop(shop);
    // Has to follow openShop: a working copy is bound to one shopkey, and `copy` must be looked up
    // after the switch, or the new shop's data would land in the old shop's copy.
    if (shop) this.settings.copy.follow(shop.data);
  }

  /**
   * Without a shop the reset still happens; only the customer screen and the user's shop name are
   * left alone.
   */
  private openShop(shop: Doc<Shop> | null | undefined) {
    this.questions.heldInView.releaseAll();
    this.settings.openShop(shop?.id);
    // One shop's unsaved floor and its table sets must not be offered to the next.
    this.layout.layoutDraft = undefined;
    this.layout.gridSetList = [];
    this.qrLinks.qrlist = [];
    if (!shop) return;

    const { id, data } = shop;
    void this.customerScreen.read(id);
    this.keepShopname(data);
  }

  /**
   * Copies the shop's name into the user's own record. Equal names write nothing, so opening the
   * same shop again costs no write, and a failure is only logged because the hub works without the
   * copy.
   */
  private keepShopname({ name }: Shop) {
    const { user } = this.gv;
    if (!user || !name || user.shopname === name) return;
    this.db.update(userPath(user.uid), { shopname: name }).catch(error => console.warn("The user keeps the shop's old name.", error));
  }

  /** An app that is put away may never see the end of a quiet period. A page that is closed or reloaded ends its writes too, so the browser asks first. */
  private saveWhenHidden() {
    if (typeof document === 'undefined') return;
    const { settings } = this;
    // The event fires on hiding and on showing alike; a flush with nothing unsaved does nothing.
    // `copy` is looked up when the event comes, so it is that of the shop open then.
    this.held.open('hidden', () => fromEvent(document, 'visibilitychange').subscribe(() => void settings.copy.flush()));
    // The question appears only while changes are unsaved. A write queued without a connection no
    // longer counts as unsaved, so it does not hold the page back.
    this.held.open('closing', () =>
      fromEvent(window, 'beforeunload').subscribe(event => settings.copy.isSaving() && event.preventDefault()),
    );
  }

  /**
   * Closing the search also clears it: the empty keyword takes the same way as a typed one.
   */
  searchToggler() {
    this.searchToggle = !this.searchToggle;
    if (this.searchToggle) this.searchbarFocus();
    else this.searchChanged('');
  }

  private searchbarFocus() {
    // A view child is undefined until its element has been rendered, hence the short wait and the
    // `?.`.
    this.held.after('focus', 50, () => void this.searchbar?.setFocus());
  }

  searchChanged(keyword: string | null | undefined) {
    this.view.beginSearch(keyword ?? '');
    // The words are read from the DOM, so counting has to wait until the new keyword has been
    // rendered. The injector is passed because an event handler runs outside an injection context,
    // where afterNextRender would throw.
    afterNextRender(() => this.getMatchedKeywordsCount(), { injector: this.injector });
  }

  private getMatchedKeywordsCount() {
    // Before the grid exists the list is empty, and HubView is told of no sections instead of the
    // call failing.
    const sections = this.grid?.nativeElement.querySelectorAll<HTMLElement>('app-section') ?? [];
    this.view.showMatches(Array.from(sections, section => ({ id: section.dataset['key'], text: wordsIn(section) })));
    // The sections that have closed leave their room first.
    this.held.after('first match', 100, () => this.grid?.nativeElement.querySelector('.highlight')?.scrollIntoView({ block: 'center' }));
  }
}
