import { Component, DestroyRef, type DoCheck, inject } from '@angular/core';
import { cloudOffline, contract, document, expand, options, refresh, settings } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import type { ListedItem } from '#menu/listing';
import { Database, DeviceStorage, Held, type StorageKey } from '#platform';
import type { Hall } from '#pos/board';
import { PrinterService } from '#printing';
import type { HallPrepareRow, HallRow, TableCallRow } from '#records';
import { Dialogs, type Inputs, Messages, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { saveHallSetting } from '../serving/hall-setting';
import { Serving } from '../serving/serving';
import { SteadyList } from '../work-area/steady-list';
import { WorkAreaDirective } from '../work-area/work-area.directive';
import * as dishes from './dishes';
import { HallRowComponent } from './list/hall-row.component';
import { HallTileComponent } from './list/hall-tile.component';
import { TruncatePipe } from './list/truncate.pipe';
import { viewdocketModal } from './opening';
import { type EditedSetting, HallSettingComponent } from './setting/hall-setting.component';
import { offMustHallScreenMenu, settingToEdit, settingToSave, showHallSetting } from './setting/settings';
import * as tiles from './tiles';

useIcons({ cloudOffline, contract, document, expand, options, refresh, settings });

const LARGE_TILES: StorageKey<boolean> = { name: 'hallScreen_callAreaSize' };

/** The screen from which staff carry the food out. It lies over the order board, which keeps its lists. */
@Component({
  selector: 'app-hallscreen',
  imports: [UiModule, HallRowComponent, HallSettingComponent, HallTileComponent, TruncatePipe, WorkAreaDirective],
  templateUrl: './hallscreen.page.html',
  styleUrl: './hallscreen.page.scss',
  host: { class: 'sv-dark' },
})
export class HallscreenPage implements DoCheck {
  declare readonly opensWith: Inputs<HallscreenPage, 'parent'>;

  /** Reached by its address, the screen has none. */
  parent?: Hall;

  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly messages = inject(Messages);
  readonly printService = inject(PrinterService);
  readonly serving = inject(Serving);
  private readonly dialogs = inject(Dialogs);
  readonly held = new Held(inject(DestroyRef));

  readonly rows = new SteadyList<HallRow>();
  readonly preparations = new SteadyList<HallPrepareRow>();
  readonly calls = new SteadyList<TableCallRow>();
  tableCallSizeBig = false;
  /** Set while the settings panel is open. */
  edited?: EditedSetting;

  constructor() {
    void this.storage.get(LARGE_TILES).then(isLarge => (this.tableCallSizeBig = !!isLarge));
  }

  get shopkey() {
    return this.gv.user?.shopkey ?? '';
  }

  get HS_options() {
    return this.parent?.shop.shopdata?.HS_options ?? {};
  }

  get showPax() {
    return !!this.parent?.shop.addorder_option?.useCustomerNo;
  }

  ngDoCheck() {
    if (!this.parent) return;
    this.rows.follow(this.parent.halldata);
    this.preparations.follow(this.parent.hallpreparedata);
    this.calls.follow(this.parent.tablecalldata);
  }

  /** The board is drawn again while this screen slides away. */
  ionViewWillLeave() {
    if (this.parent) this.parent.screen.hidecontent = false;
  }

  close() {
    return this.dialogs.leave(this, '/orderrecords');
  }

  // The list

  singleMenuDone(row: HallRow) {
    return dishes.singleMenuDone(this, row);
  }

  doneOnebyOne(row: HallRow) {
    return dishes.doneOnebyOne(this, row);
  }

  backOnebyOne(row: HallRow) {
    return dishes.backOnebyOne(this, row);
  }

  undoMenuDone() {
    return dishes.undoMenuDone(this);
  }

  printMenu_hall(row: HallRow) {
    dishes.printMenu_hall(this, row);
  }

  viewDocket(orderdata: HallRow, itemindex: number) {
    return this.dialogs.open(this.held, viewdocketModal, { orderdata, itemindex });
  }

  // The footer

  preparedAction(row: HallPrepareRow) {
    return this.preparations.tapAway(row, tiles.preparedAction(this, row));
  }

  undoPrepareDone() {
    return tiles.undoPrepareDone(this);
  }

  tableCallAction(row: TableCallRow) {
    return this.calls.tapAway(row, tiles.tableCallAction(this, row));
  }

  undoCallDone() {
    return tiles.undoCallDone(this);
  }

  toggleCallAreaSize() {
    this.tableCallSizeBig = !this.tableCallSizeBig;
    this.storage.save(LARGE_TILES, this.tableCallSizeBig);
  }

  // The settings

  toggleHallSetting() {
    this.edited = this.edited ? undefined : this.parent && settingToEdit(this.parent);
  }

  async saveSelectedCat() {
    const { edited } = this;
    this.edited = undefined;
    if (edited) await saveHallSetting(this, settingToSave(edited));
  }

  cancelSelectedCat() {
    this.edited = undefined;
  }

  offMustHallScreenMenu(item: ListedItem) {
    return offMustHallScreenMenu(this, item);
  }

  showHallSetting() {
    return showHallSetting(this);
  }
}
