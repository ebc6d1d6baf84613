import { Component, ElementRef, type OnDestroy, type OnInit, ViewChild, ViewEncapsulation } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { ImageUploadService } from '#app/image-upload';
import { Database, Held } from '#platform';
import {
  categoriesOf,
  docIn,
  hasTill,
  menuPath,
  type OrderType,
  type Pictured,
  type PlateItem,
  sellsByUnit,
  type ServiceType,
  shopPath,
  slugOf,
} from '#records';
import { Dialogs, type Inputs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { type Dragged, followDrag, isOn, type Switched } from '#ui/editing';
import { MenuCopyService } from '../copy/menu-copy.service';
import * as basics from './basics/basics';
import { BasicsComponent } from './basics/basics.component';
import { takenName } from './basics/texts';
import { DeveloperToolsComponent } from './developer/developer-tools.component';
import * as tools from './developer/tools';
import { discountOf, type DraftChoice, type DraftDiscount, type DraftItem, type DraftSet, type DraftSets } from './draft';
import * as draft from './draft';
import { type CategoryTag, EditorInputs, type EditorResult, type KeyedItem } from './editor-inputs';
import './icons';
import * as images from './images/images';
import { KitchenComponent } from './labels/kitchen.component';
import * as labels from './labels/labels';
import { LabelsComponent } from './labels/labels.component';
import { startFrom, takeStoredItem, takeStoredMenu } from './opening';
import * as choices from './options/choice-actions';
import { OptionsComponent } from './options/options.component';
import * as options from './options/set-actions';
import { newDailySet, newSet } from './options/sets';
import { openSoldoutRelated } from './options/soldout-related';
import { PriceComponent } from './price/price.component';
import * as prices from './price/prices';
import { isComplete } from './record';
import { removeAlert, save } from './saving';

/** Creates or changes one menu item. It works on the opener's own object, and puts it back unless it is saved. */
@Component({
  selector: 'app-addmenu',
  imports: [UiModule, BasicsComponent, PriceComponent, OptionsComponent, LabelsComponent, KitchenComponent, DeveloperToolsComponent],
  templateUrl: './addmenu.page.html',
  styleUrl: './addmenu.page.scss',
  // Its styles hold the rows, fields and chips that all its sections share.
  encapsulation: ViewEncapsulation.None,
})
export class AddmenuPage extends EditorInputs implements DraftDiscount, OnInit, OnDestroy {
  declare readonly opensWith: Inputs<AddmenuPage, 'key', keyof EditorInputs>;
  declare readonly closesWith: EditorResult;

  /** The working item: `menu`, once the editor has opened. */
  item!: DraftItem;
  /** The item as it is stored. */
  snapshot!: DraftItem;
  categoryTags: readonly CategoryTag[] = [];
  /** The typed name as names are compared, while another item has it. */
  dupmenu = '';

  discountrateToggle = false;
  discountrate: number | null = 0;
  discounttype = discountOf().discounttype;
  discount_ordertype = discountOf().discount_ordertype;
  discountmsg = '';

  initLoading = true;
  entered = false;
  /** The stored item is on its way, and the form shows the opener's copy. */
  reading = false;
  /** Settles when all that is read at the opening has come, or failed. */
  loaded: Promise<unknown> = Promise.resolve();
  /** Images are being uploaded. */
  loading = false;
  nowsaving = false;
  closed = false;
  /** Images or sold-out choices were stored, so the opener has to reload however the editor is closed. */
  menuChanged = false;
  /** A save was stopped by an option set: from then on, what is missing is marked. */
  marksProblems = false;
  /** The question about a set's links is open. */
  ignoreChange = false;
  kitchennameToggle = false;
  expPrintToggle = false;
  expKDSToggle = false;
  assignPrinterToggle = false;

  readonly messages: Messages;
  @ViewChild('form') private form?: ElementRef<HTMLElement>;
  readonly held = new Held();

  constructor(
    readonly gv: GlobalVarService,
    readonly db: Database,
    readonly imgupload: ImageUploadService,
    readonly dialogs: Dialogs,
    readonly copies: MenuCopyService,
    private readonly authdata: AuthDataService,
    messages: Messages,
  ) {
    super();
    this.messages = messages.withDefaults({ toast: { duration: 2200 } });
  }

  get shopkey() {
    return this.key ?? this.gv.user?.shopkey ?? undefined;
  }
  get shopPath() {
    return shopPath(this.shopkey!);
  }
  get menuPath() {
    return menuPath(this.shopkey!);
  }
  get itemPath() {
    return docIn(this.menuPath, this.menukey!);
  }
  get sets(): DraftSets {
    return this.item.options ?? [];
  }
  get hasPlate() {
    return draft.hasPlate(this.item);
  }
  get isPosShop() {
    return hasTill(this);
  }
  get isDeveloper() {
    return !!this.gv.user?.developer;
  }
  get isAdmin() {
    return !!this.gv.user?.admin;
  }

  ngOnInit() {
    this.menukey ||= this.menu?.id;
    this.initLoading = !!this.menu;
    this.held.after('opening', 150, () => (this.initLoading = false));
    startFrom(this, (this.menu ??= draft.newItem(this)));
    this.categoryTags = this.categories ?? [];
    this.reading = !!this.menukey;
    const item = this.menukey && takeStoredItem(this).then(() => (this.reading = false));
    this.loaded = Promise.all([item, this.key ? takeStoredMenu(this) : this.takeCurrentShop()]);
  }

  ionViewDidEnter() {
    this.entered = true;
  }

  ngOnDestroy() {
    this.held.releaseAll();
    if (this.item && !this.closed) this.resetMenu();
  }

  // Saving and closing
  saveableCheck = () => isComplete(this.item, this) && !(this.dupmenu && !this.menukey) && !this.nowsaving && !this.loading;
  save = () => save(this);
  removemenu = () => this.removeAlert();
  removeAlert = () => removeAlert(this);
  resetMenu = () => draft.putBack(this.item, this.snapshot);

  goback() {
    if (!this.nowsaving) this.close(false);
  }

  close(saved: boolean) {
    if (this.closed) return;
    this.closed = true;
    if (saved) draft.dropEditorMarks(this.item);
    else this.resetMenu();
    const result: EditorResult | undefined = saved ? { reload: true, menu: this.item } : this.menuChanged ? { reload: true } : undefined;
    void this.dialogs.leave(this, '/home', result);
  }

  // Status, name, description and category
  statusToggle = (event: Switched) => (this.item.menustatus = isOn(event));
  soldoutToggle = (event: Switched) => basics.soldoutToggle(this.item, isOn(event));
  makelower = (item: DraftItem) => (item.namelower = slugOf(item.name));
  dupChk = (typed: string) => (this.dupmenu = takenName(typed, this.menulist ?? [], this.menukey));
  stringTrimmer = () => basics.stringTrimmer(this);
  menucategoryChange = () => basics.menucategoryChange(this);
  textareaFocused = () => basics.textareaFocused(this.item);
  textareaBlured = () => basics.textareaBlured(this.item);

  // Images
  htmlupload = (picker: images.ImagePicker) => images.htmlupload(this, picker);
  featureImgAction = (picker: images.ImagePicker) => images.featureImgAction(this, picker);
  imglistAction = (position: number) => images.imglistAction(this, position);
  makeFeaturedImage = (position: number) => images.makeFeaturedImage(this, position);
  removeImage_list = (position?: number) => images.removeImage_list(this, position);
  deleteImages = (picture: Pictured) => this.imgupload.deleteImages(picture, this.messages);

  // Prices, plates and the discount
  setPrice = (type: OrderType, price: number | null) => prices.setPrice(this.item, type, price, this.market);
  numberOnlyPass = (field: prices.PriceField, type: OrderType) => prices.numberOnlyPass(this, field, type);
  toggleServiceType = () => prices.toggleServiceType(this);
  requirePriceToggle = (event: Switched) => (this.item.requirePrice = isOn(event));
  applydifferentprice = () => prices.applydifferentprice(this);
  togglePlateitem = () => prices.togglePlateitem(this);
  selectPlate = (plate: PlateItem, position: number) => prices.selectPlate(this.item, plate, position);
  changeDiscountType = () => (this.discounttype = this.discounttype === '%' ? '$' : '%');

  showDiscount(shown: boolean) {
    this.discountrateToggle = shown;
    this.discountrate = shown ? 10 : 0;
  }

  /** A number field that has the focus would count with the wheel instead of letting the screen scroll. */
  numberInputOnWheelPreventChange(event: Event, field: HTMLElement) {
    field.blur();
    event.stopPropagation();
  }

  // Option sets
  addoption = () => options.addSet(this, newSet());
  adddailyoption = () => options.addSet(this, newDailySet());
  addexistingMenu = () => options.addexistingMenu(this);
  showExistingMenu = () => options.showExistingMenu(this);
  copyfromothers = (linked?: boolean) => options.copyfromothers(this, linked);
  copyoptions = (source: KeyedItem) => options.copyoptions(this, source);
  removeopt = (position: number) => options.removeopt(this, position);
  optionReorderDown = (position: number) => options.swapWithNext(this.sets, position);
  optionReorderUp = (position: number) => options.swapWithNext(this.sets, position - 1);
  optbyday = options.optbyday;
  multioptionToggle = (event: Switched, set: DraftSet) => options.multioptionToggle(this, event, set);
  multioptionToggleWork = (multiple: boolean, set: DraftSet) => options.multioptionToggleWork(this, multiple, set);
  multioptionCount = (set: DraftSet, way: 'up' | 'down') => options.multioptionCount(this, set, way);
  toggleDuplicatableFunc = options.toggleDuplicatableFunc;
  togglePrintSeparate = (event: Switched, set: DraftSet) => options.togglePrintSeparate(this, event, set);
  changeRandomkey = (set: DraftSet) => options.changeRandomkey(this, set);
  controlParentKey = (set: DraftSet) => options.controlParentKey(this, set);
  toggleCommonOptions = () => options.toggleCommonOptions(this);
  scrollToLastOption = () => this.scrollToOption(this.sets.length - 1);

  showOptionProblem(position: number) {
    this.marksProblems = true;
    this.held.after('scroll', 100, () =>
      this.optionAt(position)?.querySelector('.missing-part')?.scrollIntoView({ behavior: 'smooth', block: 'center' }),
    );
  }

  // Choices
  addoptionitem = (position: number) => options.addoptionitem(this, this.sets[position]);
  addoptionexistingmenu = (position: number) => options.addoptionexistingmenu(this, this.sets[position]);
  removeoptionitem = (setPosition: number, position: number) => options.removeoptionitem(this, this.sets[setPosition], position);
  choiceControl = (setPosition: number, position: number) => choices.choiceControl(this, setPosition, position);
  optionLabeling = (choice: DraftChoice) => choices.optionLabeling(this, choice);
  selectConnection = (setPosition: number, choice: DraftChoice) => choices.selectConnection(this, setPosition, choice);
  selectPrintCategory = (choice: DraftChoice) => choices.selectPrintCategory(this, choice);
  setExpKDSComboOption = (choice: DraftChoice) => choices.setExpKDSComboOption(this, choice);
  adjustDuplicatable = choices.adjustDuplicatable;
  copyprice = choices.copyprice;
  openSoldoutRelated = (name: string) => openSoldoutRelated(this, name);

  optionTypeReorder(event: Dragged, set: DraftSet) {
    followDrag(set.items, event);
    options.renewDefault(this, set);
  }

  // Labels, kitchen and hall
  toggleFeaturedItem = (type: ServiceType) => labels.toggleFeaturedItem(this.item, type);
  addQuickString = (field: labels.RoutingField, name: string) => labels.addQuickString(this.item, field, name);
  individualHallScreen = () => labels.individualHallScreen(this);

  // Developers' tools
  addoptionSelect = () => tools.addoptionSelect(this);
  copyto = () => tools.copyto(this);
  copytocategory = () => tools.copytocategory(this);
  downexcel = () => tools.downexcel(this);
  dataCheck = () => tools.dataCheck(this);
  dataCheck_alert = () => tools.dataCheck_alert(this);
  switchOffRight = (right: 'admin' | 'developer') => tools.switchOffRight(this, right);

  presentToast(text: string) {
    this.messages.toast(text);
  }

  /** A notice that closes itself. */
  displayAlert(header: string, message?: string) {
    void this.messages.alert({ header, message, duration: 1500 });
  }

  tellFailure(whatFailed: string, error: unknown) {
    tellFailure(this.messages, whatFailed, error);
  }

  private scrollToOption(position: number) {
    this.held.after('scroll', 100, () => this.optionAt(position)?.scrollIntoView({ behavior: 'smooth', block: 'nearest' }));
  }

  private optionAt(position: number) {
    return this.form?.nativeElement.querySelectorAll('app-option-set')[position];
  }

  private async takeCurrentShop() {
    const shop = (await this.held.latest('shop', this.authdata.knownShop()))?.data;
    if (!shop) return;
    const { POSTYPE, plateitem, plateitemList } = shop;
    Object.assign(this, { POSTYPE, plateitem, plateitemList, market: sellsByUnit(shop) });
    this.categoryTags = this.categories = categoriesOf(shop);
    this.commonOptions = shop.addorder_option?.commonOptions;
  }
}
