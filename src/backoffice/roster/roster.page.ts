import { Component, type ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { cafe, diamond, downloadOutline, helpCircle, home, qrCode, ribbon, scan } from 'ionicons/icons';
import { combineLatest } from 'rxjs';
import { AuthDataService, GlobalVarService } from '#app';
import { type Doc, Held } from '#platform';
import type { Shop } from '#records';
import { Dialogs, type Inputs, useIcons } from '#ui';
import { RunningDay } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { DateBarComponent } from '../date-bar.component';
import { CodePanelComponent } from './attendance/code-panel.component';
import { AttendanceCodes } from './attendance/codes';
import { Scanning } from './attendance/scanning';
import { RosterExport } from './export';
import { RosterGridComponent } from './grid/grid.component';
import { RosterSettings } from './settings';
import { Shifts } from './shifts';
import { RosterSession } from './session';
import { WeekDates } from './week-dates';
import { WeekRecords } from './week-records';
import { WorkedHours } from './worked-hours';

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
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);
  private readonly runningDay = inject(RunningDay);
  private readonly held = new Held();

  readonly session = new RosterSession(this.held);
  readonly records = new WeekRecords(this.session);
  readonly dates = new WeekDates(this.session, this.records);
  readonly workedHours = new WorkedHours(this.session, this.records);
  readonly shifts = new Shifts(this.session, this.records, this.workedHours);
  readonly settings = new RosterSettings(this.session, this.records);
  readonly codes = new AttendanceCodes(this.session);
  readonly scanning = new Scanning(this.session, this.codes);
  readonly exporting = new RosterExport(this.session, this.records, () => this.exportcard.nativeElement);

  openedByModal = false;
  viewUserIcon = false;
  toggleEarningCell = false;

  ngOnInit() {
    void this.start();
  }

  ionViewDidLeave() {
    if (!this.codes.current?.data.expired) void this.codes.terminateCode();
  }

  ngOnDestroy() {
    this.ionViewDidLeave();
    this.held.releaseAll();
  }

  async closeModal() {
    await (this.openedByModal ? this.dialogs.close(this) : this.nav.navigateRoot('/home'));
  }

  private async start() {
    const { authdata, held, scanning } = this;
    const [shop] = await held.latest('start', Promise.all([authdata.knownShop(), this.dates.readStartDay()]));
    if (!shop) {
      this.session.messages.toast('Please sign in first');
      return void this.nav.navigateRoot('/home');
    }
    this.dates.getThisWeek();
    // The grid marks today.
    held.open('today', () => this.runningDay.follow(0, () => this.records.getTotalHours()));
    held.open('session', () => combineLatest([authdata.shop$, authdata.user$]).subscribe(([live]) => live && this.followSession(live)));
    if (scanning.cd && !this.openedByModal) await scanning.getScannedCode(scanning.cd);
  }

  /** Takes over the session's user and shop, and opens anew whatever depends on what has changed. */
  private followSession(live: Doc<Shop>) {
    const { session, records, dates } = this;
    const { shopkey, viewer, readsAll } = session;
    session.follow(live);
    const isOtherShop = session.shopkey !== shopkey;

    if (isOtherShop) {
      Object.assign(records, { memberList: [], hidingMember: [], attenderList: [], loading: true });
      dates.referenceDate = session.today;
      dates.getThisWeek();
    }
    if (isOtherShop || session.viewer.managable !== viewer.managable) {
      records.viewWorktime = session.viewer.managable;
      this.viewUserIcon = this.toggleEarningCell = false;
      void records.getStaff();
    }
    if (isOtherShop || session.readsAll !== readsAll) records.getAttenderWeek();
    if (isOtherShop || session.viewer.generates !== viewer.generates) this.codes.watchingCode();
    records.getTotalHours();
  }
}
