// A week or a month, made of its daily reports.
import type { Doc } from '#platform';
import { allTakings, type DailyReport, type DayPaymentsEntry, isSameDay, type Payments, type SalesFigures, toDate } from '#records';
import { netSales, storedFigures, sumOfFigures, unsoldOf } from '#records/figures';
import { dateOf, hasFigures, type ReportShop } from '../../store';
import { datesIn, type DateRange, resort_days, type ViewType } from './dates';

/** One report for each date that has figures: the one whose day began nearest to the shop's present hour. */
export function countedReports(reports: Doc<DailyReport>[], shop: ReportShop): Doc<DailyReport>[] {
  const distanceOf = ({ data }: Doc<DailyReport>) => Math.abs(dateOf(shop, data).getHours() - shop.resettime);
  const byDate = new Map<string, Doc<DailyReport>>();
  for (const report of reports.filter(({ data }) => hasFigures(data))) {
    const date = dateOf(shop, report.data).toDateString();
    const rival = byDate.get(date);
    if (!rival || distanceOf(report) < distanceOf(rival)) byDate.set(date, report);
  }
  return [...byDate.values()];
}

export function paymentsOf({ data }: Doc<DailyReport>): DayPaymentsEntry {
  const figures = storedFigures(data);
  const payments = Object.fromEntries(allTakings.map(name => [name, figures[name]])) as Payments;
  return { startdate: data.startdate, ...payments };
}

/** Each date's payments; null where it has no report. */
export const paymentsByDate = (period: DateRange, days: DayPaymentsEntry[], shop: ReportShop) =>
  datesIn(period).map(date => {
    const day = days.find(other => isSameDay(dateOf(shop, other), date));
    return day ? netSales(day) : null;
  });

export function figuresOfPeriod(period: DateRange, viewtype: ViewType, counted: Doc<DailyReport>[], shop: ReportShop): SalesFigures {
  const sum = sumOfFigures(
    counted.map(({ data }) => storedFigures(data)),
    shop.categories,
  );
  return {
    ...sum,
    unsoldMenulist: unsoldOf(sum.moneyData.data, shop, { byName: true }),
    barChartLabels: viewtype === 'weekly' ? resort_days(period.start.getDay()) : datesIn(period).map(date => String(date.getDate())),
    barChartData: [{ data: paymentsByDate(period, counted.map(paymentsOf), shop) }],
  };
}

/** A stored daily report, as the check for duplicates lists it. */
export interface ListedReport {
  id: string;
  dateStr: string;
  total?: number | null;
  /** The week or month counts this one. */
  addedDate?: boolean;
}

export const listedReports = (reports: Doc<DailyReport>[], counted: Doc<DailyReport>[]): ListedReport[] =>
  reports.map(report => {
    const { startdate, billTotal = -1, todayapppay = 0 } = report.data;
    const total = billTotal >= 0 ? billTotal + todayapppay : null;
    return { id: report.id, dateStr: toDate(startdate).toUTCString(), total, addedDate: counted.includes(report) };
  });
