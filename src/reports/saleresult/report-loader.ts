/*
 * Loads the report of the chosen shop, view and date, and holds the state that the screen reads.
 * `show` settles the date, freezes the request in a `Load`, and puts the finished report in place
 * in one step. A day is put together here, from its stored report or from fresh figures, while
 * weeks and months are left to `PeriodLoader`. A month then gets its calendar, its comparison and,
 * if it needs them, its detail lists.
 */
import { inject } from '@angular/core';
import { Database, type Held } from '#platform';
import { businessDayOn, toDate } from '#records';
import { storedFigures } from '#records/figures';
import { getCashinout } from '../cash/day-cash';
import { cashupIn, isFinished, ReportStore } from '../store';
import type { DateChoice } from './date-choice';
import type { PeriodLoader } from './period-loader';
import { type Load, type Report, reportOf } from './report';
import type { CalendarRow } from './rules/calendar';
import type { ViewType } from './rules/dates';
import { remarksOf } from './rules/remarks';
import type { ShopChoice } from './shop-choice';

/** The report on show. Every load goes through `show`, and only the newest reaches the screen. */
export class ReportLoader {
  private readonly db = inject(Database);
  private readonly store = inject(ReportStore);

  /** It is that of the shop, view and date on show only while `hasReport`. */
  report = reportOf();
  /** Of a month; they follow its figures. */
  calendar?: CalendarRow[];
  /**
   * Undefined while nothing is compared, and also when the month before has no report.
   */
  previous?: (number | null)[];
  comparingData = false;
  /**
   * True from the start, so `hasReport` does not hold before the first load is through.
   */
  loading = true;
  hasFailed = false;

  /**
   * `periods` is read inside the functions, when a load runs, so the table does not need it while
   * the fields are being set up.
   */
  private readonly usualWay: Record<ViewType, (load: Load) => Promise<Report>> = {
    daily: load => this.loadDay(load),
    weekly: load => this.periods.getperioddata(load),
    monthly: load => this.periods.loadMonth(load),
  };

  constructor(
    private readonly held: Held,
    private readonly shops: ShopChoice,
    private readonly dates: DateChoice,
    private readonly periods: PeriodLoader,
    /** Reads the user's shop first. */
    private readonly tryGetdata: () => Promise<void>,
  ) {}

  get figures() {
    return this.report.figures;
  }

  get hasReport() {
    return !this.loading && !this.hasFailed;
  }

  get remarks() {
    const { shop } = this.shops;
    return shop && this.hasReport ? remarksOf(this.report, shop) : [];
  }

  /**
   * Without a shop the date is dropped, and `tryGetdata` has to find the shop first.
   */
  getdata(date = this.dates.targetDate) {
    return this.shops.shop ? this.show(date) : this.tryGetdata();
  }

  /**
   * `read` is picked by the view at the time of the call. A caller can pass another way, such as
   * `loadDay` with `anew`, and keep all the handling below.
   */
  async show(wanted: Date, read = this.usualWay[this.dates.viewtype]) {
    const { held, shops, dates, periods } = this;
    shops.takePresentHours();
    const { shop } = shops;
    if (!shop) return;
    // Nothing here turns it on again, so going back to a shop without an offset does not restore
    // it.
    if (shop.offsetTime) periods.autoBulkLoading = false;
    dates.moveTo(wanted);
    const { viewtype, targetDate: date, today, startDay } = dates;

    let isWanted = true;
    periods.endFilling();
    // Releasing 'load' turns the flag false. `PeriodLoader` looks at it before each missing day,
    // so an abandoned load starts no further ones.
    held.open('load', () => () => (isWanted = false));
    const load: Load = { shop, viewtype, date, today, startDay, isWanted: () => isWanted };
    // The old report stays in place but `hasReport` is false. Calendar and comparison are cleared
    // at once, as they belong to the former month.
    Object.assign(this, { loading: true, hasFailed: false, calendar: undefined, previous: undefined });

    // A failure is logged and becomes undefined, which is how the next line knows that the load
    // failed.
    const report = await held.latest('report', read(load)).catch(error => console.warn('The report did not load.', error));
    Object.assign(this, { report: report || reportOf(), loading: false, hasFailed: !report });
    periods.endFilling();
    if (!report || viewtype !== 'monthly') return;
    // These start once the report is on show, so the month's figures do not wait for its
    // neighbours.
    const extras = Promise.all([periods.getPrevNextMonthData(load, report), this.comparingData ? periods.getCompareData(load) : undefined]);
    [this.calendar, this.previous] = await held.latest('report', extras);
    if (report.lacksDetails) this.report = await held.latest('report', periods.withDetails(load, report));
  }

  /** A past day comes from its report, unless that is missing or `anew` is asked for. Today is never stored. */
  async loadDay({ shop, date, today }: Load, { anew = false } = {}): Promise<Report> {
    const { db, store } = this;
    const isPast = date < today;
    // For today, or with `anew`, the figures are computed alongside the other reads, since no
    // stored report will be used. For a past day that waits until the reports show whether it is
    // needed.
    const [reports, cashEntries, computed] = await Promise.all([
      store.reportsOfDay(shop, date),
      getCashinout(db, shop.shopval, businessDayOn(date, shop.resettime)),
      anew || !isPast ? store.getdbdata(shop, date) : undefined,
    ]);
    // Fresh figures win over a stored report. For a past day without a finished report both are
    // undefined, so the next line computes the figures and the day is stored after that.
    const stored = computed ? undefined : reports.find(({ data }) => isFinished(data, shop))?.data;
    const figures = stored ? storedFigures(stored) : (computed ?? (await store.getdbdata(shop, date)));
    // Not awaited: the report is shown even if storing it fails. A past day read with `anew` gets
    // here too, because `stored` is then left undefined.
    if (!stored && isPast)
      store.storeDay(shop, date, figures, reports).catch(error => console.warn("The day's report was not stored.", error));

    return reportOf({
      figures,
      cashEntries,
      cashup: cashupIn(reports),
      dailyDuplicated: reports.map(({ id, data }) => ({ id, dateStr: toDate(data.startdate).toString() })),
      createdDateList: stored?.createdDate
        ? [{ createdDate: stored.createdDate, createUser: stored.createUser, date: date.getDate() }]
        : [],
    });
  }
}
