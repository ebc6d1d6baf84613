import { Component, type ElementRef, inject, Injector, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { cafe, diamond, downloadOutline, helpCircle, home, qrCode, ribbon, scan } from 'ionicons/icons';
import { combineLatest } from 'rxjs';
import { ShopMembers } from '#admin';
import { AuthDataService, GlobalVarService, ServerTimeService } from '#app';
import { CloudFunctions, Database, DeviceStorage, Held, Shell, type WriteOutcome } from '#platform';
import { addDays, localDate, type RosterOptions, type Shop, shopClock } from '#records';
import { CODE_SECONDS, dayIn, type ShiftEntry } from '#records/roster';
import { askOnce, Dialogs, fetchedService, type Inputs, Messages, type Question, tellFailure, tellIfQueued, useIcons } from '#ui';
import { RunningDay } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import { DateBarComponent } from '../date-bar.component';
import { CodePanelComponent } from './attendance/code-panel.component';
import * as codes from './attendance/codes';
import * as scanning from './attendance/scanning';
import * as exporting from './export';
import { type Grid, type GridColumn, gridOf } from './grid/grid';
import { RosterGridComponent } from './grid/grid.component';
import * as loading from './loading';
import * as navigation from './navigation';
import type { RosterMember } from './rules/members';
import { viewerOf } from './rules/viewer';
import { type ListedRecord, weekOf } from './rules/week';
import * as settings from './settings';
import * as shifts from './shifts';
import * as workedHours from './worked-hours';

useIcons({ cafe, diamond, downloadOutline, helpCircle, home, qrCode, ribbon, scan });

/** The week's shifts, worked hours and wages, and the codes by which staff start and finish work. */
@Component({
  selector: 'app-roster',
  imports: [UiModule, DateBarComponent, RosterGridComponent, CodePanelComponent],
  templateUrl: './roster.page.html',
  styleUrl: './roster.page.scss',
})
export class RosterPage implements OnInit, OnDestroy {
  declare readonly opensWith: Inputs<RosterPage, 'openedByModal'>;
  @ViewChild('exportcard') private exportcard!: ElementRef<HTMLElement>;

  openedByModal = false;
  /** The code in the address, which a phone's camera has opened. */
  cd = inject(ActivatedRoute, { optional: true })?.snapshot.paramMap.get('cd');

  shopkey = '';
  shopdata: Shop = {};
  viewer = viewerOf(undefined, {});
  memberList: RosterMember[] = [];
  hidingMember: RosterMember[] = [];
  /** The week's records, earliest first. */
  attenderList: ListedRecord[] = [];
  grid?: Grid;
  loading = true;
  failed = false;
  /** The server does not vouch for the records that are shown. */
  stale = false;

  /** 0 is Sunday. */
  startDay = 0;
  referenceDate = new Date();
  week = weekOf(this.referenceDate, this.startDay);
  /** The column of the one-day view, or -1 for the week. */
  viewOneday = -1;
  viewWorktime = false;
  viewUserIcon = false;
  toggleEarningCell = false;
  copiedRoster?: ShiftEntry;
  saving = false;
  savingimg = false;
  lastExported = '';

  /** The shop's code, whoever has made it. */
  current?: codes.CurrentCode;
  /** The one that this device has made last. */
  generated?: { code: string; shopkey: string; timelimit: number };
  /** By how many milliseconds the server's clock is ahead, once that is known. */
  serverAhead?: number;
  afterValidating: '' | 'success' | 'expired' | 'failed' = '';

  readonly sharing = settings.SHARING;
  readonly held = new Held();
  readonly messages: Messages;

  constructor(
    readonly gv: GlobalVarService,
    readonly db: Database,
    readonly functions: CloudFunctions,
    readonly shopMembers: ShopMembers,
    readonly serverTime: ServerTimeService,
    readonly storage: DeviceStorage,
    readonly shell: Shell,
    readonly dialogs: Dialogs,
    readonly nav: NavController,
    private readonly authdata: AuthDataService,
    private readonly injector: Injector,
    private readonly runningDay: RunningDay,
    messages: Messages,
  ) {
    this.messages = messages.withDefaults({ toast: { duration: 2500 } });
  }

  get today() {
    return dayIn(this.shopdata, new Date());
  }

  get roster_options(): RosterOptions {
    return this.shopdata.roster_options ?? {};
  }

  get showQRcode_thisDevice() {
    return !!this.current && this.current.code === this.generated?.code;
  }

  /** Seconds for which this device takes the current code to be good. */
  get timelimit() {
    return (this.showQRcode_thisDevice && this.generated?.timelimit) || CODE_SECONDS.shown;
  }

  get weekText() {
    return [this.week.startDate, this.week.endDate].map(date => dateText(date, 'EEE d MMM / y')).join('\u00a0~\u00a0');
  }

  ngOnInit() {
    void this.start();
  }

  ionViewDidLeave() {
    if (!this.current?.data.expired) void this.terminateCode();
  }

  ngOnDestroy() {
    this.ionViewDidLeave();
    this.held.releaseAll();
  }

  async closeModal() {
    await (this.openedByModal ? this.dialogs.close(this) : this.nav.navigateRoot('/home'));
  }

  /** One question at a time, which goes with the page. */
  ask<Answer>(question: (messages: Messages) => Question<Answer>) {
    return askOnce(this.held, 'question', () => question(this.messages));
  }

  async write(whatFailed: string, write: Promise<WriteOutcome>) {
    try {
      tellIfQueued(this.messages, await write);
    } catch (error) {
      tellFailure(this.messages, whatFailed, error);
    }
  }

  // The week

  getStaff() {
    return loading.getStaff(this);
  }

  getAttenderWeek() {
    loading.getAttenderWeek(this);
  }

  getThisWeek() {
    this.week = weekOf(this.referenceDate, this.startDay);
  }

  getTotalHours() {
    const { week, memberList: members, attenderList: records, shopdata: shop, viewer, viewWorktime } = this;
    this.grid = gridOf({ week, members, records, shop, viewer, viewWorktime, now: new Date() });
  }

  showWeekOf(date: Date) {
    const before = this.grid;
    this.viewOneday = -1;
    this.referenceDate = date;
    this.getThisWeek();
    if (this.shopkey) this.getAttenderWeek();
    this.getTotalHours();
    // The rows stay, unseen, until the new week's records are there: most shifts are the same in both and need not be drawn again.
    if (this.grid && before) this.grid = { ...this.grid, rows: before.rows, awaited: true };
  }

  showWorktime(shown: boolean) {
    this.viewWorktime = shown;
    this.getTotalHours();
  }

  lastweek() {
    this.showWeekOf(addDays(this.week.startDate, -7));
  }

  nextweek() {
    this.showWeekOf(addDays(this.week.startDate, 7));
  }

  prevDay() {
    navigation.stepDay(this, -1);
  }

  nextDay() {
    navigation.stepDay(this, 1);
  }

  selectDay() {
    this.viewOneday = this.viewOneday < 0 ? (this.referenceDate.getDay() - this.startDay + 7) % 7 : -1;
  }

  pickDate() {
    return navigation.pickDate(this);
  }

  dateSelected(date: Date) {
    this.showWeekOf(date);
    return this.selectStartDay();
  }

  selectStartDay() {
    return navigation.selectStartDay(this);
  }

  // Shifts

  timeManage(member: RosterMember, date: Date): Promise<void> {
    return shifts.timeManage(this, member, date);
  }

  addhours(member: RosterMember, date: Date) {
    return shifts.addhours(this, member, date);
  }

  typeshift(member: RosterMember, date: Date) {
    return shifts.typeshift(this, member, date);
  }

  editRoster(record: ListedRecord, shift: ShiftEntry) {
    return shifts.editRoster(this, record, shift);
  }

  addShiftNote(record: ListedRecord, shift: ShiftEntry) {
    return shifts.addShiftNote(this, record, shift);
  }

  floatCopiedRoster(shift: ShiftEntry) {
    return shifts.floatCopiedRoster(this, shift);
  }

  addCopiedRoster(member: RosterMember, date: Date) {
    return shifts.addCopiedRoster(this, member, date);
  }

  // Worked hours, wages and settings

  typeWorkedHours(member: RosterMember, date: Date, record?: ListedRecord) {
    return workedHours.typeWorkedHours(this, member, date, record);
  }

  editAttender(record: ListedRecord, member: RosterMember, date: Date) {
    return workedHours.editAttender(this, record, member, date);
  }

  deleteWorkHour(record: ListedRecord) {
    return workedHours.deleteWorkHour(this, record);
  }

  addBreakTime(record: ListedRecord) {
    return workedHours.addBreakTime(this, record);
  }

  dayControl(column: GridColumn) {
    return workedHours.dayControl(this, column);
  }

  hourlyWageSetting(member: RosterMember) {
    return settings.hourlyWageSetting(this, member);
  }

  lateTimeSetting() {
    return settings.lateTimeSetting(this);
  }

  updateRosterOption(options: RosterOptions) {
    return settings.updateRosterOption(this, options);
  }

  share(field: keyof RosterOptions, on: boolean) {
    return this.updateRosterOption({ [field]: on });
  }

  toggleRoleicon(member: RosterMember) {
    return settings.toggleRoleicon(this, member);
  }

  // Codes

  watchingCode() {
    codes.watchingCode(this);
  }

  autoExpiredCheck() {
    codes.autoExpiredCheck(this);
  }

  createQRcode(printed = false) {
    return codes.createQRcode(this, printed);
  }

  async printRoster(address: string) {
    const { printer_setting, name } = this.shopdata;
    const loading = import('#printing').then(m => m.PrinterService);
    const printfunc = await fetchedService(this.injector, loading, 'The code was not printed.');
    printfunc?.printRosterQR(printer_setting, name, this.gv.receiptPrintSelected, address, localDate(shopClock(this.shopdata, new Date())));
  }

  terminateCode() {
    return codes.terminateCode(this);
  }

  /** Developers open the code on the same device, so it must outlive this page. */
  qrclick() {
    if (!this.viewer.developer || !this.current) return;
    this.generated = undefined;
    void this.nav.navigateRoot(`/roster/${this.current.code}`);
  }

  ineternalScanBarcode() {
    return scanning.ineternalScanBarcode(this);
  }

  getScannedCode(code: string) {
    return scanning.getScannedCode(this, code);
  }

  // Export

  exportCondition() {
    return this.attenderList.length > 0 && (this.viewer.developer || this.gv.nativeShell);
  }

  exportRoster() {
    return exporting.exportRoster(this);
  }

  downloadAsImage() {
    return exporting.downloadAsImage(this, this.exportcard.nativeElement);
  }

  convertToCSV_roster() {
    return exporting.convertToCSV_roster(this);
  }

  private async start() {
    const { authdata, held } = this;
    const [startDay, shop] = await held.latest('start', Promise.all([this.storage.get(navigation.START_DAY), authdata.knownShop()]));
    if (!shop) {
      this.messages.toast('Please sign in first');
      return void this.nav.navigateRoot('/home');
    }
    this.startDay = Number(startDay) % 7 || 0;
    this.getThisWeek();
    // The grid marks today.
    held.open('today', () => this.runningDay.follow(0, () => this.getTotalHours()));
    held.open('session', () =>
      combineLatest([authdata.shop$, authdata.user$]).subscribe(([live]) => live && loading.followSession(this, live)),
    );
    if (this.cd && !this.openedByModal) await this.getScannedCode(this.cd);
  }
}
