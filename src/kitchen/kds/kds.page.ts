import { Component, inject, Injector, type OnDestroy, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, deviceKeys, GlobalVarService } from '#app';
import { Database, DeviceStorage, Held, Shell, type StorageKey } from '#platform';
import { Connection, OrderProgress } from '#pos/orders/display';
import type { Shop, StationSetup } from '#records';
import { Dialogs, fetchedService, Messages, Presenter, reloadApp, useIcons } from '#ui';
import { LiveTextDirective, RunningDay } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { EmptyStateComponent } from '#ui/empty-state';
import { KitchenDocketComponent } from './dockets/kitchen-docket.component';
import { DocketList } from './dockets/docket-list';
import { ItemRowComponent } from './dockets/item-row.component';
import type { KdsDocket, KdsLine } from './dockets/kds-docket';
import { Steady } from '../work-area/steady';
import { endDuplicateFilter, filterDuplicates, itemstateChange, nextState } from './dockets/taps';
import { timeLeftText, titleOf } from './dockets/wording';
import { WorkAreaDirective } from '../work-area/work-area.directive';
import { redraw, type ShownDocket } from './feed';
import { DocketHistoryComponent } from './history/docket-history.component';
import { type LocalKdsHistoryEntry, restoreItemFromLocalStorage } from './history/local-history';
import { LocalHistoryComponent } from './history/local-history.component';
import { type HistoryDocket, removehistory, restoreNew } from './history/shop-history';
import * as kitchenIcons from './icons';
import { getdata, reload } from './loading';
import { optionsOf } from './setting/options';
import { openQuickoption, settingPopover } from './setting/quick-options';
import { Station } from './station/station';
import { StationPanelComponent } from './station/station-panel.component';
import { saveSelectedCat, showkitchenlist, toggleEditmode } from './station/stations';

useIcons(kitchenIcons);

const SHOW_ONLY_SELECTED: StorageKey<boolean> = { name: 'showOnlySelected' };
const PRINT_LOCK_MS = 900;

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
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly dialogs = inject(Dialogs);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  readonly presenter = inject(Presenter);
  readonly progress = inject(OrderProgress);
  readonly runningDay = inject(RunningDay);
  readonly connection = inject(Connection);
  private readonly authdata = inject(AuthDataService);
  private readonly injector = inject(Injector);
  private readonly shell = inject(Shell);
  private readonly navCtrl = inject(NavController);
  readonly sound = this.shell.sounds.load('assets/kds.mp3');
  readonly held = new Held();
  /** Questions and notices, which go when another page covers this one. */
  readonly heldInView = new Held();

  // The shop and the station

  /** Empty until somebody with a shop is signed in. */
  shopkey = '';
  /** Whoever is signed in, if anybody, works for no shop. */
  noShop = false;
  shop: Shop = {};
  options = optionsOf({});
  station = new Station('', { ordertype: [], shopCate: [], tableSet: [] }, {});
  /** The set-up in the station panel, while that is open. */
  editedSetup?: StationSetup;
  loading_getdata = true;
  lastReload?: number;

  // The orders

  readonly list = new DocketList();
  /** Every order of the day that has a line for this station. */
  orders: KdsDocket[] = [];
  /** Those of them that are on the screen. */
  readonly steady = new Steady<ShownDocket>();
  /** The shop and reset hour that the feed is open for. */
  feedSubject?: string;
  /** The feed has answered. */
  hasOrders = false;
  allcount = 0;
  chips: { name: string; count: number }[] = [];
  selectedcat = 'all';
  categoryListing = false;
  /** Item control lists only this dish. */
  duplicateFilter?: string;
  /** A longer list than this rings; so the first one does not. */
  lastorderlength = 100;
  /** A tap on a header that waits for its second. */
  lastTimeTap?: number;
  nextResetTime?: number;
  readonly resettimetxt = (now: Date) => timeLeftText((this.nextResetTime ?? 0) - now.getTime());

  // The histories

  kdshistory: HistoryDocket[] = [];
  localhistory: LocalKdsHistoryEntry[] = [];
  historyToggle = false;
  localHistoryToggle = false;
  showOnlySelected = true;

  get selectedKitchen() {
    return this.station.name;
  }

  get activeCate() {
    return this.station.activeCate;
  }

  get cat_editmode() {
    return !!this.editedSetup;
  }

  get title() {
    return titleOf(this.allcount, this.selectedKitchen);
  }

  get printStatus() {
    return !!this.shop.printer_setting?.some(({ docket, ip }) => docket && ip);
  }

  async ngOnInit() {
    this.held.open('user', () =>
      this.authdata.user$.subscribe(user => {
        this.noShop = user !== undefined && !user?.shopkey;
        if ((user?.shopkey ?? '') === this.shopkey) return;
        this.shopkey = user?.shopkey ?? '';
        this.getdata();
      }),
    );
    settingPopover.load().catch(() => undefined);
    this.showOnlySelected = (await this.storage.get(SHOW_ONLY_SELECTED)) !== false;
  }

  ionViewWillEnter() {
    void this.shell.screen.keepAwake(true);
  }

  ionViewWillLeave() {
    void this.shell.screen.keepAwake(false);
    this.heldInView.releaseAll();
  }

  ngOnDestroy() {
    this.sound.stop();
    this.heldInView.releaseAll();
    this.held.releaseAll();
  }

  getdata() {
    getdata(this);
  }

  reload() {
    reload(this);
  }

  async refresh() {
    if (!(await reloadApp())) this.presentToast('Check the connection and try again.');
  }

  goHome() {
    return this.navCtrl.navigateRoot('/home');
  }

  presentToast(message: string) {
    this.messages.toast(message);
  }

  openQuickoption(event?: Event) {
    return openQuickoption(this, event);
  }

  // Stations

  showkitchenlist() {
    return showkitchenlist(this);
  }

  toggleEditmode() {
    toggleEditmode(this);
  }

  saveSelectedCat() {
    return saveSelectedCat(this);
  }

  cancelSelectedCat() {
    this.editedSetup = undefined;
  }

  selectCategory({ name }: { name: string }) {
    this.selectedcat = name;
    this.letGo();
  }

  toggleCategoryListing() {
    this.categoryListing = !this.categoryListing;
    this.storage.save(deviceKeys.categoryListing, this.categoryListing);
    this.presentToast(this.categoryListing ? 'One line categories' : 'Multi line categories');
  }

  // Cards and rows

  /** No finger is at work any more, so everything takes its place. */
  letGo() {
    this.steady.isHeld = false;
    redraw(this);
  }

  /** False for a tap on what has only just slid under the finger. */
  isAimedAt({ key }: ShownDocket) {
    return !this.steady.hasJustMoved(key, performance.now());
  }

  itemstateChange(order: KdsDocket, index: number, mode?: 'done') {
    return itemstateChange(this, order, index, mode);
  }

  nextState(order: KdsDocket) {
    return nextState(this, order);
  }

  filterDuplicates(line: KdsLine) {
    return filterDuplicates(this, line);
  }

  endDuplicateFilter() {
    endDuplicateFilter(this);
  }

  async printMenu(order: KdsDocket, index: number) {
    (await this.printer())?.printforkitchen(this.shop.printer_setting, order, null, index + 1, null, null, true);
  }

  async controlPrint(order: KdsDocket) {
    const lock = `print of ${order.orderkey}`;
    if (this.held.has(lock)) return this.presentToast('Please wait');
    this.held.after(lock, PRINT_LOCK_MS, () => undefined);
    (await this.printer())?.printforkitchen(this.shop.printer_setting, order);
  }

  // The histories

  toggleHistory() {
    this.editedSetup = undefined;
    const isOpen = this.historyToggle || this.localHistoryToggle;
    this.historyToggle = !isOpen && !this.options.itemcontrol;
    this.localHistoryToggle = !isOpen && this.options.itemcontrol;
  }

  toggleShowOnlySelected(on: boolean) {
    this.showOnlySelected = on;
    this.storage.save(SHOW_ONLY_SELECTED, on);
  }

  restoreNew(entry: HistoryDocket) {
    return restoreNew(this, entry);
  }

  removehistory(entry: HistoryDocket) {
    return removehistory(this, entry);
  }

  restoreItemFromLocalStorage(entry: LocalKdsHistoryEntry) {
    return restoreItemFromLocalStorage(this, entry);
  }

  async printMenuItem_history({ order, indexorg }: LocalKdsHistoryEntry) {
    (await this.printer())?.printforkitchen(this.shop.printer_setting, order, null, indexorg + 1);
  }

  /** Where a shop has printers, the session has fetched it at its start, so a docket can be printed without a network. */
  private async printer() {
    const loading = import('#printing').then(m => m.PrinterService);
    const printfunc = await fetchedService(this.injector, loading, 'The docket was not printed.');
    printfunc?.togglePrinterBeep((await this.storage.get(deviceKeys.printerBeepSound)) ?? true);
    return printfunc;
  }
}
