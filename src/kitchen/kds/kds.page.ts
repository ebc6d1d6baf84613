import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, deviceKeys, GlobalVarService } from '#app';
import { Database, deleteField, DeviceStorage, Held, keepWatchingDoc, Shell } from '#platform';
import { Connection } from '#pos/orders/display';
import { categoriesOf, type Changes, isEqual, type Shop, shopPath } from '#records';
import { Dialogs, popover, reloadApp, useIcons } from '#ui';
import { LiveTextDirective, WrongClock } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { EmptyStateComponent } from '#ui/empty-state';
import { WorkAreaDirective } from '../work-area/work-area.directive';
import { ItemRowComponent } from './dockets/item-row.component';
import { KitchenDocketComponent } from './dockets/kitchen-docket.component';
import { DocketTaps } from './dockets/taps';
import { titleOf } from './dockets/wording';
import { DocketFeed } from './feed';
import { DocketHistoryComponent } from './history/docket-history.component';
import { KitchenHistory } from './history/history';
import { LocalHistoryComponent } from './history/local-history.component';
import * as kitchenIcons from './icons';
import { Kitchen } from './kitchen';
import { Questions } from './questions';
import { type KitchenOptions, optionChanges, optionsOf } from './setting/options';
import { StationPanelComponent } from './station/station-panel.component';
import { Stations } from './station/stations';

useIcons(kitchenIcons);

const settingPopover = popover(() => import('./setting/setting.component').then(m => m.SettingComponent), { cssClass: 'wider' });
const RELOAD_PAUSE_MS = 5000;

/** The kitchen display: what one station has to cook today, as dockets or, in item control, as single lines. */
@Component({
  selector: 'app-kds',
  imports: [
    UiModule,
    KitchenDocketComponent,
    DocketHistoryComponent,
    EmptyStateComponent,
    ItemRowComponent,
    LiveTextDirective,
    LocalHistoryComponent,
    StationPanelComponent,
    WorkAreaDirective,
  ],
  providers: [Connection],
  templateUrl: './kds.page.html',
  styleUrl: './kds.page.scss',
  host: { class: 'sv-dark' },
})
export class KdsPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly connection = inject(Connection);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly dialogs = inject(Dialogs);
  private readonly authdata = inject(AuthDataService);
  private readonly shell = inject(Shell);
  private readonly navCtrl = inject(NavController);
  private readonly wrongClock = inject(WrongClock);
  private readonly held = new Held();

  readonly kitchen = new Kitchen();
  readonly questions = new Questions();
  readonly history = new KitchenHistory(this.kitchen, this.questions, this.held);
  readonly feed = new DocketFeed(this.kitchen, this.questions, this.history, this.held);
  readonly taps = new DocketTaps(this.kitchen, this.questions, this.history, this.feed, this.held);
  readonly stations = new Stations(this.kitchen, this.questions, this.feed, this.held);

  /** Whoever is signed in, if anybody, works for no shop. */
  noShop = false;
  private lastReload?: number;
  categoryListing = false;
  historyToggle = false;
  localHistoryToggle = false;

  get title() {
    return titleOf(this.feed.allcount, this.kitchen.selectedKitchen);
  }

  ngOnInit() {
    this.held.open('user', () =>
      this.authdata.user$.subscribe(user => {
        this.noShop = user !== undefined && !user?.shopkey;
        if ((user?.shopkey ?? '') === this.kitchen.shopkey) return;
        this.kitchen.shopkey = user?.shopkey ?? '';
        this.getdata();
      }),
    );
    this.wrongClock.follow(this.held);
    settingPopover.load().catch(() => undefined);
  }

  ionViewWillEnter() {
    void this.shell.screen.keepAwake(true);
  }

  ionViewWillLeave() {
    void this.shell.screen.keepAwake(false);
    this.questions.heldInView.releaseAll();
  }

  ngOnDestroy() {
    this.feed.sound.stop();
    this.questions.heldInView.releaseAll();
    this.held.releaseAll();
  }

  /** Loads the options and the station. What other devices save of the station counts from the next load. */
  getdata() {
    const { shopkey } = this.kitchen;
    this.kitchen.loading_getdata = true;
    this.feed.feedSubject = undefined;
    if (!shopkey) return this.held.release('shop', 'station', 'day', 'orders', 'history');
    this.gv.noteSharedDevice();

    let isConfirmed = false;
    this.held.open('shop', () =>
      keepWatchingDoc(this.db, shopPath(shopkey), {
        next: (shop, { fromCache }) => {
          if (!shop) this.kitchen.loading_getdata = false;
          else if (isConfirmed) this.followShop(shop);
          else void this.load(shop);
          isConfirmed ||= !fromCache;
        },
        live: isLive => this.connection.note('shop', isLive),
      }),
    );
    this.history.setKdsHistory();
  }

  private async load(shop: Shop) {
    this.kitchen.shop = shop;
    this.kitchen.options = optionsOf(shop.KDS_options);
    if (this.kitchen.options.printAddlInfos) this.gv.printAddlInfos = true;
    await this.history.readLocalHistory();
    this.categoryListing = !!(await this.held.latest('listing', this.storage.get(deviceKeys.categoryListing)));
    await this.stations.restoreStation();
    this.kitchen.loading_getdata = false;
  }

  /** Printers, options, the reset hour and the shop's own categories are always the present ones. */
  private followShop(shop: Shop) {
    const before = this.kitchen.shop;
    this.kitchen.shop = shop;
    if (this.kitchen.loading_getdata) return;
    if (!isEqual(before.KDS_options, shop.KDS_options)) this.takeOptions(optionsOf(shop.KDS_options));
    // A renamed category is renamed in the stations too, and its dishes would stop coming to one that kept the old name.
    if (!isEqual(categoriesOf(before), categoriesOf(shop))) void this.stations.restoreStation();
    else if (before.resettime !== shop.resettime) this.feed.watchNewOrder();
  }

  reload() {
    const left = (this.lastReload ?? 0) + RELOAD_PAUSE_MS - Date.now();
    if (left > 0) return this.questions.presentToast(`Please retry in ${Math.ceil(left / 1000)}s`);
    this.lastReload = Date.now();
    this.getdata();
  }

  async refresh() {
    if (!(await reloadApp())) this.questions.presentToast('Check the connection and try again.');
  }

  goHome() {
    return this.navCtrl.navigateRoot('/home');
  }

  async openQuickoption(event?: Event) {
    const { gv, kitchen, questions } = this;
    const { shopkey } = kitchen;
    if (!shopkey || kitchen.loading_getdata) return;
    const opened = optionsOf(kitchen.shop.KDS_options);
    const { data: chosen } = await this.dialogs.open(questions.heldInView, settingPopover, { options: opened }, { event });
    if (!chosen) return;

    const changes: Changes<Shop> = optionChanges(opened, chosen);
    if (!!gv.printAddlInfos !== !!opened.printAddlInfos) changes['KDS_options.printAddlInfos'] = gv.printAddlInfos || deleteField();
    const before = kitchen.options;
    this.takeOptions(chosen);
    try {
      if (Object.keys(changes).length) await this.db.update(shopPath(shopkey), changes);
    } catch (error) {
      this.takeOptions(before);
      questions.tellFailure('The options were not saved.', error);
    }
  }

  takeOptions(options: KitchenOptions) {
    this.kitchen.options = options;
    if (!options.itemcontrol) this.feed.endDuplicateFilter();
    this.feed.watchNewOrder();
  }

  toggleCategoryListing() {
    this.categoryListing = !this.categoryListing;
    this.storage.save(deviceKeys.categoryListing, this.categoryListing);
    this.questions.presentToast(this.categoryListing ? 'One line categories' : 'Multi line categories');
  }

  toggleEditmode() {
    if (this.kitchen.loading_getdata) return;
    this.historyToggle = false;
    this.stations.editStation();
  }

  toggleHistory() {
    const { itemcontrol } = this.kitchen.options;
    const isOpen = this.historyToggle || this.localHistoryToggle;
    this.stations.editedSetup = undefined;
    this.historyToggle = !isOpen && !itemcontrol;
    this.localHistoryToggle = !isOpen && itemcontrol;
  }
}
