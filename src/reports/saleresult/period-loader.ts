import { inject } from '@angular/core';
import type { Doc, Held } from '#platform';
import { businessDay, type DailyReport, type DayPaymentsEntry, isSameDay, monthkeyOf } from '#records';
import { detailsIn, netSales, storedFigures, sumOfFigures } from '#records/figures';
import { askOnce, Messages } from '#ui';
import { dateOf, hasShopHours, hidesChoices, isFinished, isOutdated, type ReportShop, ReportStore } from '../store';
import { type Load, type Report, reportOf } from './report';
import { setCalendarData, weeksAround } from './rules/calendar';
import { datesIn, monthOf, type DateRange, weekOf } from './rules/dates';
import { countedReports, figuresOfPeriod, listedReports, paymentsByDate, paymentsOf } from './rules/period';

/** Enough to keep the device busy while it waits for the server, few enough to leave the line to the tills. */
const DAYS_AT_ONCE = 3;

/** Makes the reports of weeks and months out of those of their days. */
export class PeriodLoader {
  private readonly store = inject(ReportStore);
  private readonly messages = inject(Messages);

  /** How far the missing days have been computed; empty unless they are. */
  emptyDateLoadText = '';
  /** They are computed without asking, until a shop of another time zone is shown. */
  autoBulkLoading = true;

  constructor(private readonly held: Held) {}

  async loadMonth(load: Load): Promise<Report> {
    const reports = await this.store.reportsOfMonth(load.shop, load.date);
    const stored = reports.find(({ data }) => data.listsChoices && !data.dailydata?.some(day => isOutdated(day, load.shop)));
    if (!stored) return this.getperioddata(load);
    const { createdDate, dailydata = [], lacksDetails } = stored.data;
    return reportOf({
      figures: storedFigures(stored.data),
      dailydata,
      lacksDetails,
      createdDateList: createdDate && [{ createdDate, date: monthkeyOf(load.date) }],
    });
  }

  /** Without them, the sums stand by themselves. */
  async withDetails({ shop, date }: Load, report: Report): Promise<Report> {
    const reports = await this.store.reportsIn(shop, monthOf(date)).catch(() => []);
    const sum = sumOfFigures(countedReports(reports, shop).map(({ data }) => storedFigures(data)));
    return { ...report, figures: { ...report.figures, ...detailsIn(sum) } };
  }

  /** Sums the daily reports, after making those that are missing. A past month that is complete is stored. */
  async getperioddata(load: Load): Promise<Report> {
    const { shop, date, today, viewtype } = load;
    const period = viewtype === 'weekly' ? weekOf(date, load.startDay) : monthOf(date);
    const past = datesIn(period).filter(day => day < today);
    const lacking = (reports: Doc<DailyReport>[], counts: (report: DailyReport) => boolean) => {
      const counted = countedReports(reports, shop).filter(({ data }) => counts(data));
      return past.filter(day => !counted.some(({ data }) => isSameDay(dateOf(shop, data), day)));
    };

    let reports = await this.store.reportsIn(shop, period);
    const isDone = (report: DailyReport) => isFinished(report, shop);
    // On the others, the device would store the sales of its own hours as the shop's.
    const missing = lacking(reports, isDone).filter(day => hasShopHours(shop, day));
    if (missing.length && (await this.loadEmptyDate(load, missing, past.length))) {
      reports = await this.store.reportsIn(shop, period);
    }

    const counted = countedReports(reports, shop);
    const [figures, dailydata] = [figuresOfPeriod(period, viewtype, counted, shop), counted.map(paymentsOf)];
    const isLasting = !figures.otherHours && !counted.some(({ data }) => hidesChoices(data)) && !lacking(reports, isDone).length;
    if (viewtype === 'monthly' && period.end <= today && isLasting && load.isWanted())
      this.store.storeMonth(shop, date, figures, dailydata).catch(error => console.warn("The month's report was not stored.", error));

    // Before the reset hour, yesterday is as whole as it can be.
    const running = businessDay(new Date(), shop.resettime).start;
    const isWhole = (report: DailyReport) => isDone(report) || isSameDay(dateOf(shop, report), running);
    return reportOf({
      figures,
      dailydata,
      missingDays: lacking(reports, isWhole).length,
      existDuplicated: listedReports(reports, counted),
      createdDateList: counted.flatMap(({ data }) =>
        data.createdDate ? [{ createdDate: data.createdDate, date: dateOf(shop, data).getDate() }] : [],
      ),
    });
  }

  /** With its load, the question about the missing days goes too. */
  endFilling() {
    this.held.release('fill');
    this.emptyDateLoadText = '';
  }

  /** Says whether it has filled them in: the user may be asked first. */
  private async loadEmptyDate(load: Load, missing: Date[], days: number) {
    const subHeader = `${days - missing.length} / ${days}`;
    const question = { header: ' Load Empty Day', subHeader, message: 'It may take few minutes', ok: 'Load', backdropDismiss: false };
    const mayFill = () => this.autoBulkLoading || askOnce(this.held, 'fill', () => this.messages.confirm(question));
    if (!load.isWanted() || !(await mayFill())) return false;
    await this.loadEmptyDateWork(load, missing, days);
    return true;
  }

  /** Tries each day once. One that fails stays missing, and the report says so. */
  private async loadEmptyDateWork({ shop, isWanted }: Load, missing: Date[], days: number) {
    const waiting = [...missing];
    let done = days - missing.length;
    const showProgress = () => isWanted() && (this.emptyDateLoadText = `${Math.floor((done / days) * 100)}%`);
    const work = async () => {
      for (let date = waiting.shift(); date && isWanted(); date = waiting.shift()) {
        try {
          await this.store.recount(shop, date);
        } catch (error) {
          console.warn(`The report of ${date.toDateString()} was not made.`, error);
        }
        done++;
        showProgress();
      }
    };
    showProgress();
    await Promise.all(Array.from({ length: DAYS_AT_ONCE }, work));
  }

  /** The neighbouring months' days only round off the first and last week, so the calendar can do without them. */
  async getPrevNextMonthData({ shop, date, startDay }: Load, { dailydata }: Report) {
    if (!dailydata.length) return [];
    const month = monthOf(date);
    const { start, end } = weeksAround(month, startDay);
    const edges = [
      { start, end: month.start },
      { start: month.end, end },
    ];
    const [before, after] = await Promise.all(edges.map(edge => this.paymentsIn(shop, edge).catch(() => [])));
    const getDailyData = (day: DayPaymentsEntry) => ({ date: dateOf(shop, day), totalamount: netSales(day) });
    return setCalendarData(month, [...before, ...dailydata, ...after].map(getDailyData), startDay);
  }

  /** The payments of the month before, day by day; nothing when it has no report. */
  async getCompareData({ shop, date }: Load) {
    const month = monthOf(date, -1);
    const days = await this.paymentsIn(shop, month).catch(() => []);
    return days.length ? paymentsByDate(month, days, shop) : undefined;
  }

  private async paymentsIn(shop: ReportShop, period: DateRange) {
    return period.start < period.end ? countedReports(await this.store.reportsIn(shop, period), shop).map(paymentsOf) : [];
  }
}
