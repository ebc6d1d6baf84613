import { Component, DestroyRef, inject, Injector, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { TyroService } from '#ordering/cart/eftpos';
import { Database, DeviceStorage, Held, type StorageKey } from '#platform';
import type { ReconciliationReport } from '#platform/payments';
import { PayPage } from '#pos/payment/payatshop';
import {
  businessDay,
  businessDayOn,
  dayNames,
  type DetailEntry,
  HOUR_MS,
  isSameDay,
  midnightOf,
  ordinal,
  type ReportLayout,
  type ShoplistEntry,
} from '#records';
import { askOnce, Dialogs, Messages, popover, useIcons } from '#ui';
import { RunningDay } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import { datepickerModal, isoDate } from '#ui/datepicker';
import { type CashupTab, mayCashUp } from '../cash/opening';
import { type ReportShop, ReportStore } from '../store';
import { openBillOf } from './bill-opening';
import * as cash from './cash';
import { CsvExportService } from './csv-export.service';
import { setshopdata, show } from './loading';
import * as maintenance from './maintenance';
import * as outputs from './outputs';
import { reportOf } from './report';
import type { CalendarDay, CalendarRow } from './rules/calendar';
import { dateTexts, stepped, type ViewType } from './rules/dates';
import { type DetailKind, detailsOf } from './rules/details';
import type { ListedReport } from './rules/period';
import { remarksOf } from './rules/remarks';
import type { RowAction } from './rules/summary';
import { ChartCardComponent } from './screen/chart-card.component';
import { ReportDatesComponent } from './screen/report-dates.component';
import { DuplicatesComponent } from './screen/duplicates.component';
import * as reportIcons from './screen/icons';
import { ItemSalesComponent, type SalesDisplay } from './screen/item-sales.component';
import { MonthCalendarComponent } from './screen/month-calendar.component';
import { ShopSelectorComponent } from './screen/shop-selector.component';
import { SummaryCardsComponent } from './screen/summary-cards.component';
import { askForShop, getThumbnail, shopsOpenTo } from './shops';

useIcons(reportIcons);

const START_DAY: StorageKey<number> = { name: 'startDay_saleresult' };

/** Beyond so many px the date bar has scrolled away, and the header shows the date. */
const DATE_BAR_HEIGHT = 83;

const detailPopover = popover(
  () => import('./salesresult-popover/salesresult-popover.component').then(m => m.SalesresultPopoverComponent),
  {
    cssClass: 'wider',
  },
);

/** What a shop has sold in a business day, a week or a month. Nothing on it is live. */
@Component({
  selector: 'app-saleresult',
  imports: [
    UiModule,
    ChartCardComponent,
    ReportDatesComponent,
    DuplicatesComponent,
    ItemSalesComponent,
    MonthCalendarComponent,
    ShopSelectorComponent,
    SummaryCardsComponent,
  ],
  templateUrl: './saleresult.page.html',
  styleUrl: './saleresult.page.scss',
})
export class SaleresultPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly store = inject(ReportStore);
  readonly storage = inject(DeviceStorage);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
  readonly payPage = inject(PayPage);
  readonly authdata = inject(AuthDataService);
  readonly eftPOSfunc = inject(TyroService);
  readonly excelGenFunc = inject(CsvExportService);
  readonly runningDay = inject(RunningDay);
  readonly injector = inject(Injector);
  private readonly navCtrl = inject(NavController);
  readonly held = new Held(inject(DestroyRef));

  /** The shop on show; unset until it has been read. */
  shop?: ReportShop;
  /** The shop that was chosen on this page, in place of the user's own. */
  shoptofilter = '';
  shopselectTrigger = false;

  viewtype: ViewType = 'daily';
  /** The view as of the last tap on the selector. */
  firstViewType?: ViewType;
  /** Midnights: of today, and of the date that the user has moved to. */
  today = midnightOf(new Date());
  targetDate = this.today;
  /** The first day of a week; 0 is Sunday. */
  startDay = 0;
  date = '';
  dateArr = { start: '', end: '' };

  /** It is that of `shop`, `viewtype` and `targetDate` only while `hasReport`. */
  report = reportOf();
  /** Of a month; they follow its figures. */
  calendar?: CalendarRow[];
  previous?: (number | null)[];
  loading = true;
  hasFailed = false;
  /** How far the missing days have been computed; empty unless they are. */
  emptyDateLoadText = '';
  lastCalulating = Date.now();
  autoBulkLoading = true;
  comparingData = false;

  // How it is displayed, whichever report it is

  isScrolled = false;
  cashinfoOpen = false;
  cashinoutToggle = false;
  dupDataCheck = false;
  display: SalesDisplay = { topselling: 'menus', listup: 'total', ordering: 'desc' };
  sendingemail = false;

  get figures() {
    return this.report.figures;
  }

  get hasReport() {
    return !this.loading && !this.hasFailed;
  }

  get remarks() {
    return this.shop && this.hasReport ? remarksOf(this.report, this.shop) : [];
  }

  get isToday() {
    return isSameDay(this.targetDate, this.today);
  }

  /** The date's business day. */
  get day() {
    return businessDayOn(this.targetDate, this.shop?.resettime);
  }

  /** When the business day began that is running now. */
  get runningDayStart() {
    return businessDay(new Date(), this.shop?.resettime).start;
  }

  get shopname() {
    return this.shop?.shopdata.name ?? '';
  }

  get shopemail() {
    return this.shop?.shopdata.email;
  }

  get testfeature() {
    return this.shop?.shopdata.testfeature ?? {};
  }

  /** The printers where the device stands, whichever shop is on show. */
  get printer_setting() {
    return this.gv.printer_setting.length ? this.gv.printer_setting : (this.shop?.shopdata.printer_setting ?? []);
  }

  get printStatus() {
    return this.printer_setting.some(printer => printer.receipt && printer.ip);
  }

  get shoplist() {
    const { user, unlockedShop } = this.gv;
    return user ? shopsOpenTo(user, unlockedShop) : [];
  }

  get isDeveloper() {
    return !!this.gv.user?.developer;
  }

  get offsetTimeHour() {
    return (this.shop?.offsetTime ?? 0) / HOUR_MS;
  }

  ngOnInit() {
    void this.tryGetdata().then(cash.fetchDialogsAhead);
  }

  goHome() {
    return this.navCtrl.navigateRoot('/home');
  }

  // Loading

  async tryGetdata() {
    Object.assign(this, { loading: true, hasFailed: false });
    // After a reload the session is still on its way.
    const [user, startDay] = await this.held.latest('session', Promise.all([this.authdata.knownUser(), this.storage.get(START_DAY)]));
    if (!user?.shopkey) return void this.goHome();
    this.startDay = dayNames[Number(startDay)] ? Number(startDay) : 0;
    if (await setshopdata(this, user.shopkey)) await this.getdata(this.runningDayStart);
    else Object.assign(this, { loading: false, hasFailed: true });
  }

  getdata(date = this.targetDate) {
    return this.shop ? show(this, date) : this.tryGetdata();
  }

  recalculating() {
    return maintenance.recalculateDay(this);
  }

  recalculatingMonthdata() {
    return maintenance.recalculateMonth(this);
  }

  deleteDuplicate(entry: ListedReport) {
    return maintenance.deleteDuplicate(this, entry);
  }

  deleteDuplicateAll(entries: ListedReport[]) {
    return maintenance.deleteDuplicateAll(this, entries);
  }

  // Dates and views

  dateChange() {
    const isOngoing = !this.isToday && isSameDay(this.targetDate, this.runningDayStart);
    Object.assign(this, dateTexts(this.targetDate, this.viewtype, this.startDay, isOngoing));
  }

  yesterday() {
    return this.getdata(stepped(this.targetDate, this.viewtype, -1));
  }

  tomorrow() {
    return this.getdata(stepped(this.targetDate, this.viewtype, 1));
  }

  async openDatepicker() {
    const range = { shown: isoDate(this.targetDate), earliest: '2020-01-01', latest: isoDate(new Date()) };
    const { data } = await this.dialogs.open(this.held, datepickerModal, { ...range, wheels: true });
    if (data) await this.dateSelected(data);
  }

  /** "2024-03-06" */
  dateSelected(pickdatestr: string) {
    return this.getdata(new Date(`${pickdatestr}T00:00`));
  }

  changeViewType(viewtype: ViewType) {
    this.viewtype = viewtype;
    return this.getdata();
  }

  /** A second tap on the week or the month asks on which day weeks begin. */
  async clickViewType(tapped: ViewType) {
    const isSecondTap = tapped !== 'daily' && tapped === this.firstViewType && tapped === this.viewtype;
    this.firstViewType = tapped;
    if (isSecondTap) await this.selectStartDay();
  }

  async selectStartDay() {
    const options = dayNames.map((label, value) => ({ label, value, checked: value === this.startDay }));
    const chosen = await askOnce(this.held, 'start day', () =>
      this.messages.choose({ header: 'Select start day', options, ok: 'Confirm' }),
    );
    if (chosen === undefined) return;
    this.startDay = chosen;
    this.storage.save(START_DAY, chosen);
    await this.getdata();
  }

  async dayActionCalendar({ date }: CalendarDay) {
    if (!date || !this.isDeveloper) return;
    const question = { header: 'Load This Day', subHeader: '(dev)', message: dateText(date, 'EEE d MMMM y'), ok: 'Confirm' };
    if (await askOnce(this.held, 'load day', () => this.messages.confirm(question))) await this.getDayCalendar(date);
  }

  getDayCalendar(date: Date) {
    this.viewtype = this.firstViewType = 'daily';
    return this.getdata(date);
  }

  // Shops

  async getShoplist() {
    const shopkey = await askForShop(this);
    if (shopkey !== undefined) await this.shopfiltering(shopkey);
  }

  /** The empty text is the user's own shop. */
  async shopfiltering(shopkey: string) {
    if (!(await setshopdata(this, shopkey || (this.gv.user?.shopkey ?? '')))) return;
    this.shoptofilter = shopkey;
    await this.getdata();
  }

  shopSelectorToggle() {
    this.shopselectTrigger = !this.shopselectTrigger;
    if (this.shopselectTrigger) void getThumbnail(this);
  }

  selectshop({ shopkey }: ShoplistEntry) {
    this.shopselectTrigger = false;
    return this.shopfiltering(shopkey);
  }

  // The cards

  rowTapped({ action, event }: { action: RowAction; event: Event }) {
    if (action === 'cashinfo') this.cashinfoOpen = !this.cashinfoOpen;
    else if (action === 'cashinout') this.cashinoutToggle = !this.cashinoutToggle;
    else if (action === 'cashlist') void this.openCashlist();
    else void this.presentDetailPopover(event, action);
  }

  async presentDetailPopover(event: Event | undefined, kind: DetailKind) {
    const detailList = detailsOf(this.figures, kind);
    if (detailList.length) await this.dialogs.open(this.held, detailPopover, { parent: this, detailList }, { event });
  }

  onPaymentDetailClick(entry: DetailEntry) {
    return openBillOf(this, entry);
  }

  // Cash

  async openCashupCheck(target: CashupTab) {
    if (this.shop && (await mayCashUp(this, this.shop))) await this.opencashup(target);
  }

  opencashup(target: CashupTab) {
    return cash.opencashup(this, target);
  }

  openCashlist() {
    return cash.openCashlist(this);
  }

  // Paper, mail and files

  print() {
    return this.printStatus ? outputs.print(this) : this.errormsg('print');
  }

  doPrint(withoutTopSales: boolean): Promise<void> {
    return outputs.doPrint(this, withoutTopSales);
  }

  openPrintReport(event?: Event) {
    return this.printStatus ? outputs.openPrintReport(this, event) : this.errormsg('print');
  }

  doPrintNew(layout: ReportLayout): Promise<void> {
    return outputs.doPrintNew(this, layout);
  }

  getMarchantReport(): Promise<void> {
    return outputs.getMarchantReport(this);
  }

  reportCallback(answer: ReconciliationReport): Promise<void> {
    return outputs.reportCallback(this, answer);
  }

  emailreport() {
    return this.shopemail ? outputs.emailreport(this, this.shopemail) : this.errormsg('email');
  }

  downloadAsExcelFile() {
    return outputs.downloadAsExcelFile(this);
  }

  // Small things

  logScrolling(scrollTop: number) {
    this.isScrolled = scrollTop > DATE_BAR_HEIGHT;
  }

  /** "21st - 22 Mar 2024 9:05 AM by uid" */
  createdText({ date, createdDate, createUser }: this['report']['createdDateList'][number]) {
    const time = dateText(createdDate, 'dd MMM y h:mm a');
    return `${typeof date === 'number' ? ordinal(date) : date} - ${time}${createUser ? ` by ${createUser}` : ''}`;
  }

  errormsg(what: 'email' | 'print') {
    this.presentToast(what === 'email' ? 'Please set up restaurant email on [SHOP INFO>EDIT] first.' : 'Please check print connection');
  }

  presentToast(message: string, duration = 2500) {
    this.messages.toast(message, { duration });
  }
}
