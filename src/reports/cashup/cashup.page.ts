import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, DeviceStorage, Held, type StorageKey, Timestamp, type WriteOutcome } from '#platform';
import { PrinterService } from '#printing';
import { type Denomination, type PrinterSetting, roundToCent, type StoredTime } from '#records';
import { cashSales } from '#records/figures';
import { askOnce, Dialogs, type Inputs, Messages, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import type { CashDay } from '../cash/cash-day';
import { countOf, totalOf } from '../cash/count';
import { cashExpected } from '../cash/day-cash';
import '../cash/icons';
import { cashinoutModal, type CashupTab, mayCashUp, runningCashDay } from '../cash/opening';
import { balance } from '../saleresult/rules/summary';
import { DollarsPipe } from '../saleresult/screen/dollars.pipe';
import { ReportStore } from '../store';
import { CashCountComponent } from './cash-count.component';
import { startingEntryOf, startingIdOf, storeCashup, storeStartingCash } from './saving';

/** A closing count that is under way on this device. */
const DEVICE_COPY: StorageKey<{ date?: Date; data?: Denomination[]; othercash?: number | null; shopkey?: string }> = {
  name: 'cashindrawer',
};

/** Counts a day's starting cash, and at closing its drawer against what should be in it. */
@Component({
  selector: 'app-cashup',
  imports: [UiModule, CashCountComponent, DollarsPipe],
  templateUrl: './cashup.page.html',
  styleUrl: './cashup.page.scss',
})
export class CashupPage implements OnInit {
  declare readonly opensWith: Inputs<CashupPage, 'day' | 'date' | 'isToday' | 'printer_setting', 'target'>;

  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  readonly db = inject(Database);
  readonly messages = inject(Messages);
  private readonly store = inject(ReportStore);
  private readonly storage = inject(DeviceStorage);
  private readonly dialogs = inject(Dialogs);
  private readonly printfunc = inject(PrinterService);
  private readonly navCtrl = inject(NavController);
  readonly held = new Held(inject(DestroyRef));

  /** As a page, unset until the user's shop has been read. */
  day?: CashDay;
  date = '';
  isToday = true;
  target: CashupTab = 'cashierin';
  printer_setting?: PrinterSetting[];

  starting = countOf();
  startingcash = 0;
  drawer = countOf();
  cashupnote = '';

  loading = true;
  saving = false;
  hasFailed = false;
  /** The server did not answer, so the sums are those that the report page had. */
  isStale = false;
  showsSales = false;
  showsMoves = false;

  readonly openedAt = new Date();

  /** A starting cash gets the server's time, so it can be saved for no other day than the running one. */
  get isRunning() {
    return this.day?.includes(new Date()) ?? true;
  }

  get startmoney() {
    return this.day && startingEntryOf(this.day);
  }

  get totalamount_drawer() {
    return totalOf(this.drawer);
  }

  get summary() {
    if (!this.day) return undefined;
    const { cash, state } = this.day;
    const expected = cashExpected({ ...cash, startingcash: this.startingcash }, state.figures);
    const difference = roundToCent(this.totalamount_drawer - expected);
    return {
      ...cash,
      ...state,
      sales: cashSales(state.figures),
      moves: roundToCent(cash.totalCashin - cash.totalCashout),
      expected: balance(expected),
      difference: (difference >= 0 ? '+ ' : '') + balance(difference),
    };
  }

  ngOnInit() {
    void this.load();
  }

  async load() {
    Object.assign(this, { loading: true, hasFailed: false });
    const day = this.day;
    if (day) {
      // What the report page knows is there to be read while the server is asked.
      await this.fillIn(day);
      await this.held.latest('day', day.readAll(this.db, this.store)).catch(() => (this.isStale = true));
    } else await this.loadRunningDay();
    if (!this.day) return;
    await this.fillIn(this.day);
    this.loading = false;
  }

  getTodayStartamount({ cash }: CashDay) {
    const entry = this.startmoney?.data;
    this.starting = countOf(entry?.eachmoney, entry?.othercash);
    this.startingcash = entry ? Number(entry.cashin) || 0 : cash.startingcash;
  }

  /** The day's cash-up; before the first, what has been counted on this device. */
  async getCashdrawer(day: CashDay) {
    const { cashindrawer, othercash_drawer, cashupnote } = day.state.cashup;
    this.cashupnote = cashupnote ?? '';
    this.drawer = countOf(cashindrawer, othercash_drawer);
    if (cashindrawer?.length) return;
    const copy = await this.storage.get(DEVICE_COPY);
    if (copy?.date && copy.shopkey === day.shop.shopval && day.includes(new Date(copy.date)))
      this.drawer = countOf(copy.data, copy.othercash);
  }

  recalc_startingcash() {
    this.startingcash = totalOf(this.starting);
  }

  recalc_drawer() {
    const { day, drawer, openedAt } = this;
    if (day?.includes(openedAt))
      this.storage.save(DEVICE_COPY, { date: openedAt, data: drawer.pieces, othercash: drawer.other, shopkey: day.shop.shopval });
  }

  resetCashdrawer() {
    this.drawer = countOf();
  }

  saveCashierIn() {
    return this.save('The starting cash was not saved.', async day => {
      // Another till may have saved one since this screen was opened.
      const time = await this.timeAfter(day.readEntries(this.db));
      const id = this.startmoney?.id;
      const question = { header: 'Overwrite Starting Cash?', message: 'Starting Cash is already set', ok: 'Save' };
      if (id && !(await askOnce(this.held, 'overwrite', () => this.messages.confirm(question)))) return undefined;
      return this.isRunning ? this.saveCashInFunc(day, id, time) : undefined;
    });
  }

  saveCashInFunc(day: CashDay, id = startingIdOf(day), time = this.db.now()) {
    const { user } = this.gv;
    const cashier = user ? { uid: user.uid, name: user.name, role: user.shopowner } : undefined;
    return storeStartingCash(this.db, day, id, time, this.starting, cashier);
  }

  cashierout() {
    return this.save('The cash-up was not saved.', async day => {
      const time = await this.timeAfter(day.readCashup(this.store));
      return storeCashup(this.db, this.store, day, time, this);
    });
  }

  async openCashlist() {
    if (this.day) await this.dialogs.open(this.held, cashinoutModal, { day: this.day });
  }

  openCashDrawer() {
    this.printfunc.opencashdrawer(this.printer_setting ?? this.gv.printer_setting, this.gv.receiptPrintSelected);
  }

  close() {
    return this.dialogs.leave(this, '/saleresult');
  }

  /** "9:05 AM, 07/Jun/2024" */
  stampText(time: StoredTime) {
    return dateText(time, 'h:mm a, dd/MMM/y');
  }

  /** A connection may have died without a sign. The server's time would then be that of the arrival, after a later count. */
  private timeAfter(reading: Promise<unknown>) {
    return reading.then(
      () => this.db.now(),
      () => Timestamp.now(),
    );
  }

  private fillIn(day: CashDay) {
    this.getTodayStartamount(day);
    return this.getCashdrawer(day);
  }

  /** The address is no way round the password. */
  private async loadRunningDay() {
    try {
      const day = await this.held.latest('day', runningCashDay(this));
      if (!day || !(await mayCashUp(this, day.shop))) return void this.navCtrl.navigateRoot('/home');
      await this.held.latest('day', day.readAll(this.db, this.store));
      this.day = day;
    } catch (error) {
      console.warn("The day's cash did not load.", error);
      this.hasFailed = true;
    }
  }

  /** `write` answers with nothing when it was called off. A failure leaves the count on the screen. */
  private async save(failure: string, write: (day: CashDay) => Promise<WriteOutcome | undefined>) {
    if (!this.day || this.loading || this.saving) return;
    this.saving = true;
    const outcome = await write(this.day).catch(error => tellFailure(this.messages, failure, error));
    if (outcome) {
      tellIfQueued(this.messages, outcome);
      await this.close();
    }
    this.saving = false;
  }
}
