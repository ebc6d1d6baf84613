import { afterNextRender, Component, type ElementRef, inject, Injector, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, type DeviceSettings, GlobalVarService } from '#app';
import { CustomerScreenSwitch, StoredSettings } from '#app/devices';
import { enterCustomerTablet } from '#app/tablet-entry';
import { TyroService } from '#ordering/cart/eftpos';
import { Database, DeviceStorage, type Doc, Held, Shell } from '#platform';
import { type CommonOption, hasTill, isOwnerOrManager, isPlatformStaff, type PosType } from '#records';
import type { TableSet } from '#records/layout';
import { pviewsettingModal } from '#screens';
import { DigitalSignageComponent } from '#screens/signage';
import { type AlertOptions, askOnce, Dialogs, type FormField, Messages, type Question, tellFailure, useIcons } from '#ui';
import type { Dragged, FilePicker } from '#ui/editing';
import { HubView } from './frame/hub-view';
import { Masonry } from './frame/masonry';
import { HubParts } from './frame/parts';
import { wordsIn } from './frame/searched.directive';
import * as settingIcons from './icons';
import * as lifecycle from './lifecycle';
import { inMap, type OptionsOf, type ShopChanges } from './saving/changes';
import type { SaveGroupName } from './saving/save-groups';
import { WorkingCopy } from './saving/working-copy';
import { AddOrderComponent } from './sections/add-order/add-order.component';
import * as commonOptions from './sections/add-order/common-options';
import * as orderEntry from './sections/add-order/order-entry';
import * as customerOrder from './sections/customer-order/customer-order';
import { CustomerOrderComponent } from './sections/customer-order/customer-order.component';
import * as banners from './sections/customer-tablet/banners';
import * as tablet from './sections/customer-tablet/customer-tablet';
import { CustomerTabletComponent } from './sections/customer-tablet/customer-tablet.component';
import * as backup from './sections/developer/backup';
import { BackupComponent } from './sections/developer/backup.component';
import { DeveloperComponent } from './sections/developer/developer.component';
import * as franchise from './sections/developer/franchise';
import * as terminalAccount from './sections/developer/terminal-account';
import * as codes from './sections/pos/codes';
import * as counter from './sections/pos/counter';
import { PosOptionComponent } from './sections/pos/pos-option.component';
import { PosSettingComponent } from './sections/pos/pos-setting.component';
import * as terminal from './sections/pos/terminal';
import { DocketControlComponent } from './sections/printing/docket-control.component';
import { PrinterSettingComponent } from './sections/printing/printer-setting.component';
import * as printing from './sections/printing/printing';
import * as qrLinks from './sections/qr-links/links';
import { type ExportedLink, manageQRlist } from './sections/qr-links/managing';
import { QrLinksComponent } from './sections/qr-links/qr-links.component';
import { QrStripComponent } from './sections/qr-links/qr-strip.component';
import { CustomerScreensComponent } from './sections/screens/customer-screens.component';
import { KitchenScreensComponent } from './sections/screens/kitchen-screens.component';
import * as pickupBoard from './sections/screens/pickup-board';
import * as notices from './sections/service-type/notices';
import { ServiceTypeComponent } from './sections/service-type/service-type.component';
import * as tableOrder from './sections/table-order/table-order';
import { TableOrderSettingsComponent } from './sections/table-order/table-order-settings.component';
import * as gridSet from './sections/table-sets/grid-set';
import { GridSetComponent } from './sections/table-sets/grid-set.component';
import * as tableSets from './sections/table-sets/table-sets';
import { TableSetsComponent } from './sections/table-sets/table-sets.component';
import * as links from './sections/useful/links';
import { UsefulComponent } from './sections/useful/useful.component';
import { ShopStatusComponent } from './sign-up/shop-status.component';
import { SignUpComponent } from './sign-up/sign-up.component';
import { RegistrationStepsComponent } from './sign-up/steps.component';

useIcons(settingIcons);

/** The settings hub. For a visitor it is the business sign-up, and for somebody without a shop the steps that lead to one. */
@Component({
  selector: 'app-register',
  imports: [
    HubParts,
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
  providers: [HubView, Masonry],
  templateUrl: './register.page.html',
  styleUrl: './register.page.scss',
})
export class RegisterPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly shell = inject(Shell);
  readonly dialogs = inject(Dialogs);
  readonly nav = inject(NavController);
  readonly injector = inject(Injector);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  readonly view = inject(HubView);
  readonly eftposFunc = inject(TyroService);
  private readonly deviceSettings = inject(StoredSettings);
  readonly customerScreen = inject(CustomerScreenSwitch);

  readonly held = new Held();
  /** Its alerts and dialogs. They go when the page is left, or the shop is another. */
  readonly heldInView = new Held();
  copy = new WorkingCopy('', this.db, this.messages);
  /** The shop is known, or that there is none. */
  checked = false;
  searchToggle = false;
  /** The card "Sushi Plate" is open. */
  sushicard = false;
  tagKeyword = '';
  /** Named, and waiting for its picture to be chosen. */
  newCommonOption?: CommonOption;

  // A write is on its way: of the closing hour, a tag, a common option, the skipped categories, the business number.
  nowsaving = false;
  savingNoteTag = false;
  comoptLoading = false;
  skipStatusCategorySaving = false;
  abnSaving = false;

  @ViewChild('grid') private grid?: ElementRef<HTMLElement>;
  @ViewChild(IonSearchbar) private searchbar?: IonSearchbar;

  // ---- What the sections show

  /** The shop whose settings are shown. */
  get shopkey() {
    return this.copy.shopkey;
  }

  /** There is a shop to save to. No switch is shown before. */
  get didReady() {
    return !!this.shopkey;
  }

  /** The shop with the changes made here. It is only read: `change` and `save` alter it. */
  get shopoptions() {
    return this.copy.settings();
  }

  get hasFullPos() {
    return hasTill(this.shopoptions);
  }

  get hasTablePos() {
    return this.shopoptions.POSTYPE === 'table';
  }

  get hasPrinters() {
    return this.shopoptions.printer_setting.length > 0;
  }

  get resettimetxt() {
    return counter.hourLabel(this.shopoptions.resettime);
  }

  get useEFTPOS() {
    return !this.gv.manualEFTPOS;
  }

  get isAdmin() {
    return !!this.gv.user?.admin;
  }

  get isDeveloper() {
    return !!this.gv.user?.developer;
  }

  get isPlatformStaff() {
    return isPlatformStaff(this.gv.user);
  }

  /** The home page's staff lock holds also for those who come by address. */
  get isLocked() {
    const { user, unlockedShop } = this.gv;
    return !!user?.shopkey && !isOwnerOrManager(user.shopowner) && !this.isPlatformStaff && unlockedShop !== user.shopkey;
  }

  get searchKeyword() {
    return this.view.searchKeyword();
  }

  // ---- The frame

  ngOnInit() {
    this.gv.backrouter = '/register';
    void this.shell.screen.showStatusBar(true);
    void this.view.load();
    this.getdata();
    lifecycle.saveWhenHidden(this);
  }

  /** The order board has this switch too. */
  ionViewWillEnter() {
    if (this.didReady) void this.customerScreen.read(this.shopkey);
  }

  ionViewWillLeave() {
    this.heldInView.releaseAll();
    void this.copy.flush();
  }

  ngOnDestroy() {
    this.ionViewWillLeave();
    this.held.releaseAll();
  }

  getdata() {
    lifecycle.getdata(this);
  }

  searchToggler() {
    this.searchToggle = !this.searchToggle;
    if (this.searchToggle) this.searchbarFocus();
    else this.searchChanged('');
  }

  searchbarFocus() {
    this.held.after('focus', 50, () => void this.searchbar?.setFocus());
  }

  searchChanged(keyword: string | null | undefined) {
    this.view.beginSearch(keyword ?? '');
    afterNextRender(() => this.getMatchedKeywordsCount(), { injector: this.injector });
  }

  getMatchedKeywordsCount() {
    const sections = this.grid?.nativeElement.querySelectorAll<HTMLElement>('app-section') ?? [];
    this.view.showMatches(Array.from(sections, section => ({ id: section.dataset['key'], text: wordsIn(section) })));
    // The sections that have closed leave their room first.
    this.held.after('first match', 100, () => this.grid?.nativeElement.querySelector('.highlight')?.scrollIntoView({ block: 'center' }));
  }

  presentToast(message: string, duration?: number) {
    this.messages.toast(message, { duration });
  }

  // ---- Asking and saving

  /** One question at a time: `await page.ask(messages => messages.choose({ … }))`. */
  ask<Answer>(question: (messages: Messages) => Question<Answer>) {
    return askOnce(this.heldInView, 'question', () => question(this.messages));
  }

  /** The texts entered under the fields' names, or nothing after "Cancel". */
  async askValues<Name extends string>({ ok, ...alert }: AlertOptions & { fields: Record<Name, FormField>; ok: string }) {
    return (await this.ask(messages => messages.form({ ...alert, buttons: ['Cancel', ok] })))?.values;
  }

  /** For switches: shown now, written with the group after its quiet period. */
  change(group: SaveGroupName, changes: ShopChanges) {
    if (this.didReady) this.copy.change(group, changes);
  }

  /** For what was confirmed: written at once. False when it was refused, which has been told. */
  save(changes: ShopChanges, ifStored?: string) {
    return this.copy.save(changes, ifStored);
  }

  /** For what belongs to this device. It is in force at once. */
  saveOnDevice(settings: Partial<DeviceSettings>) {
    return this.deviceSettings.apply(settings).catch(error => tellFailure(this.messages, 'This device did not keep the setting.', error));
  }

  // ---- Switches, by save group

  changeOrdertype(changes: ShopChanges) {
    this.change('orderTypes', changes);
  }

  togglePOSoptions(options: OptionsOf<'POS_options'>) {
    this.change('posOptions', inMap('POS_options', { ...options, ...(options.hideClearAfterPayment && { doneAndProcessdone: false }) }));
  }

  toggleCartOption(options: OptionsOf<'cart_option'>) {
    this.change('cartOptions', inMap('cart_option', options));
  }

  toggleShopOption(options: OptionsOf<'shop_options'>) {
    this.change('shopOptions', inMap('shop_options', options));
  }

  toggleCustomerOption(options: OptionsOf<'customer_options'>) {
    this.change('customerOptions', inMap('customer_options', options));
  }

  changePaytype(changes: ShopChanges) {
    this.change('paymentTypes', changes);
  }

  togglepossettingOpt(changes: ShopChanges) {
    this.change('posSwitches', changes);
  }

  toggleAddorderOpt(options: OptionsOf<'addorder_option'>) {
    orderEntry.changeOptions(this, options);
  }

  togglePlateitem(plateitem: boolean) {
    this.change('plateItem', { plateitem });
  }

  /** Orders that go straight to the kitchen cannot also start as done. */
  toggleKDS(changes: ShopChanges) {
    this.change('kitchenDisplay', { ...changes, ...((changes.KDS ?? this.shopoptions.KDS) && { 'POS_options.skipprocess': false }) });
  }

  togglePickupBoard(changes: ShopChanges) {
    this.change('pickupBoard', changes);
  }

  // ---- Service types and the counter

  editTakeawayMessage() {
    return notices.editTakeawayMessage(this);
  }

  dineinInShopOnlyMessage() {
    return notices.editDineInNotice(this);
  }

  togglePOSTYPE(type: PosType) {
    return counter.togglePosType(this, type);
  }

  setResettime() {
    return counter.setResettime(this);
  }

  changeCashpad() {
    return counter.changeCashpad(this);
  }

  selectDoneAndClear() {
    return counter.selectDoneAndClear(this);
  }

  selectShowUnpaid() {
    return counter.selectShowUnpaid(this);
  }

  tempbillLocation() {
    return counter.chooseTempBillLocation(this);
  }

  surcharge() {
    return counter.setSurcharge(this);
  }

  setCardSurcharge() {
    return counter.setCardSurcharge(this);
  }

  openPlateitemSetting() {
    return counter.openPlates(this);
  }

  openCustomOption() {
    return counter.openAddOnOptions(this);
  }

  // ---- Codes

  setManagementPassword() {
    return codes.setCode(this, 'password_manage');
  }

  setClearBillPwd() {
    return codes.setCode(this, 'password_clearbill');
  }

  setUnlockCode() {
    return codes.setCode(this, 'unlockcode');
  }

  toggleCashdrawerPwd(locked: boolean) {
    return codes.lockCashDrawer(this, locked);
  }

  // ---- Card terminals

  toggleeftPOSTYPE(kind: terminal.TerminalKind) {
    return terminal.chooseKind(this, kind);
  }

  toggleManualEFTPOS(useEFTPOS: boolean) {
    return this.saveOnDevice({ manualEFTPOS: !useEFTPOS });
  }

  showADSetting() {
    return terminal.setUpPlatformTerminal(this);
  }

  showtyrosetting() {
    return terminal.pairTyro(this);
  }

  disconnectTyro() {
    return terminal.disconnectTyro(this);
  }

  setEFTPOSDATA() {
    return terminalAccount.editAccount(this);
  }

  showEFTPOS() {
    return terminalAccount.showAccount(this);
  }

  toMerchantBank() {
    return terminalAccount.flipSettlement(this);
  }

  // ---- Order entry

  noteTagInputFunc_new() {
    return orderEntry.addTag(this);
  }

  delkeyword(position: number) {
    return orderEntry.removeTag(this, position);
  }

  nameCommonOptions(picker: { click(): void }) {
    return commonOptions.askForNewOption(this, picker);
  }

  addCommonOptions(picker: FilePicker) {
    return commonOptions.addNewOption(this, picker);
  }

  editCommonOptions(option: CommonOption) {
    return commonOptions.editOption(this, option);
  }

  skipStatusCategorySave(categories: string) {
    return orderEntry.saveSkippedCategories(this, categories);
  }

  lockDocketModify() {
    return orderEntry.chooseDocketLock(this);
  }

  toggleLockCancelOrder(locked: boolean) {
    return this.save({ 'POS_options.lockCancelOrder': locked });
  }

  // ---- Printing and automatic confirmation

  printconfig() {
    return printing.openPrinters(this);
  }

  saveabn(abn: string) {
    return printing.saveAbn(this, abn);
  }

  autoprint() {
    return this.save({ printer_autokitchen: !this.shopoptions.printer_autokitchen });
  }

  autoorderconfirmAlert() {
    return printing.chooseConfirmMode(this);
  }

  setAutoConfirmTime() {
    return printing.choosePreparingTime(this);
  }

  skipUnpaidAutoConfirm() {
    return this.save({ autoConfirmSkipUnpaid: !this.shopoptions.autoConfirmSkipUnpaid });
  }

  cancelDocketPrint() {
    return this.save({ canceledOrderDocketPrint: !this.shopoptions.canceledOrderDocketPrint });
  }

  printEntireDocketCancelMenu() {
    return this.save({ entireCancelDocketPrint: !this.shopoptions.entireCancelDocketPrint });
  }

  // ---- Customers' orders

  setOrderdoneMessage() {
    return customerOrder.setOrderNotices(this);
  }

  setMinimumOrder() {
    return customerOrder.setMinimumOrder(this);
  }

  setSpecificOrder() {
    return customerOrder.setSpecificOrder(this);
  }

  customerfee() {
    return customerOrder.setFeeRates(this);
  }

  // ---- The screens beside the till

  toggleHSOptions(options: OptionsOf<'HS_options'>) {
    return this.save(inMap('HS_options', options));
  }

  toggleCustomerscreen(active: boolean) {
    return this.customerScreen.set(this.shopkey, active);
  }

  setPromotionView() {
    const { name: shopname, newOrderedCate, promotionScreenArr } = this.shopoptions;
    return this.dialogs.open(this.heldInView, pviewsettingModal, { key: this.shopkey, shopname, newOrderedCate, promotionScreenArr });
  }

  setPickupboardMessage() {
    return pickupBoard.setMessage(this);
  }

  setPickupboardOrdertype() {
    return pickupBoard.setOrderTypes(this);
  }

  setPickupboardStatetype() {
    return pickupBoard.setParts(this);
  }

  gotoPickupboard() {
    return this.nav.navigateForward('/oview');
  }

  // ---- Franchise and backups

  addfranchise() {
    return franchise.addPartner(this);
  }

  removefranchise() {
    return franchise.removePartners(this);
  }

  franchiseAlertToggle(franchiseAlert: boolean) {
    return this.save({ franchiseAlert });
  }

  storebackup() {
    return backup.backUpStore(this);
  }

  menubackup() {
    return backup.backUpMenu(this);
  }

  // ---- Useful links

  saveLink = false;

  toggleLinksOpt(servoraCheckin: boolean) {
    this.change('checkinLink', { servoraCheckin });
  }

  toggleLinksOpt_new(typed: string) {
    return links.saveCheckinLink(this, typed);
  }

  shareLink(kind: links.LinkKind) {
    return links.shareLink(this, kind);
  }

  moveLink(kind: links.LinkKind) {
    return links.moveLink(this, kind);
  }

  // ---- Table orders

  displayProcessFunc() {
    return tableOrder.displayProcessFunc(this);
  }

  setTableOrderPayMode() {
    return tableOrder.setTableOrderPayMode(this);
  }

  setTableOrderCustomerInfo() {
    return tableOrder.setTableOrderCustomerInfo(this);
  }

  clearIndividualPaymode() {
    return tableOrder.clearIndividualPaymode(this);
  }

  setTableorderPaymentInform() {
    return tableOrder.setTableorderPaymentInform(this);
  }

  setSkipPaymentButton_tablePay() {
    return tableOrder.setSkipPaymentButton(this);
  }

  setSkipPaymentButton_alert() {
    return tableOrder.setSkipPaymentAlert(this);
  }

  expireTableOrderTime() {
    return tableOrder.expireTableOrderTime(this);
  }

  setTableOrderExpire(options: OptionsOf<'POS_options'>) {
    return this.save(inMap('POS_options', options));
  }

  // ---- QR links

  qrlist: ExportedLink[] = [];

  generateQRCode() {
    return qrLinks.generateQRCode(this);
  }

  removeQRCode() {
    return qrLinks.removeQRCode(this);
  }

  getQRlist() {
    return qrLinks.getQRlist(this);
  }

  manageQRlist(selectAll?: boolean) {
    return manageQRlist(this, selectAll);
  }

  // ---- Table sets and the list of tables

  /** The saved sets that are known in this visit. */
  gridSetList: Doc<TableSet>[] = [];
  toggleGridSet = false;
  layoutDraft?: gridSet.LayoutDraft;

  /** The layout with the edits that are not saved yet. */
  get workingLayout() {
    return this.layoutDraft?.cells ?? this.shopoptions.gridSet;
  }

  /** Keeps the layout as a set; `saveGridSet` makes it the shop's. */
  saveGridset() {
    return tableSets.saveGridset(this);
  }

  selectGridSet() {
    return tableSets.selectGridSet(this);
  }

  deleteGridSet() {
    return tableSets.deleteGridSet(this);
  }

  getGridset_fromOtherShop() {
    return tableSets.getGridsetFromOtherShop(this);
  }

  setTableNumber(at: number) {
    return gridSet.setTableNumber(this, at);
  }

  setTableName(at: number) {
    return gridSet.setTableName(this, at);
  }

  removeGrid(at: number) {
    return gridSet.removeGrid(this, at);
  }

  doReorder(drag: Dragged) {
    return gridSet.doReorder(this, drag);
  }

  reOrderGridSet() {
    return gridSet.reOrderGridSet(this);
  }

  saveGridSet() {
    return gridSet.saveGridSet(this);
  }

  // ---- Customer tablet

  bannerLoading = false;

  toggleClientTabletActivation(options: OptionsOf<'clienttablet_options'>) {
    this.change('customerTablet', inMap('clienttablet_options', options));
    if (options.activation === false) void tablet.openLockedTablets(this);
  }

  setClienttabletMessage() {
    return tablet.setClienttabletMessage(this);
  }

  whenCustomerPay() {
    return tablet.whenCustomerPay(this);
  }

  setClienttabletOption() {
    return tablet.setClienttabletOption(this);
  }

  maxItemsOnceToggler() {
    return tablet.maxItemsOnceToggler(this);
  }

  toggleClientTabletLock(lock: boolean) {
    return tablet.toggleClientTabletLock(this, lock);
  }

  htmlupload(picker: FilePicker) {
    return banners.htmlupload(this, picker);
  }

  removeImage_list(at?: number) {
    return banners.removeBanners(this, at);
  }

  enterCustomerTable() {
    return enterCustomerTablet(this);
  }
}
