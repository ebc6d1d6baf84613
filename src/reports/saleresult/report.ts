import type { Doc } from '#platform';
import { type CashInOut, type Cashup, type Computation, type DayPaymentsEntry, type SalesFigures } from '#records';
import { noFigures } from '#records/figures';
import type { ReportShop } from '../store';
import type { ViewType } from './rules/dates';
import type { ListedReport } from './rules/period';

/** What was asked for, as it stood at that moment. */
export interface Load {
  shop: ReportShop;
  viewtype: ViewType;
  /** Both are midnights. */
  date: Date;
  today: Date;
  startDay: number;
  /** False once something else was asked for, or the page was left. */
  isWanted(): boolean;
}

/** What one load has brought. The page takes it in one step, so its parts always belong together. */
export interface Report {
  figures: SalesFigures;
  /** The stored reports behind it; `date` is a day of the month, or a month's key. */
  createdDateList: (Computation & { date: number | string })[];
  /** The daily reports of the day, and those of the period, whether they count or not. */
  dailyDuplicated: ListedReport[];
  existDuplicated: ListedReport[];

  /** Of a day. */
  cashEntries: Doc<CashInOut>[];
  cashup: Cashup;

  /** Of a week or month: the days that it counts, and how many of the past ones it lacks. */
  dailydata: DayPaymentsEntry[];
  missingDays: number;
  /** Of a stored month: the lists behind its sums are yet to be read. */
  lacksDetails?: boolean;
}

export const reportOf = (parts: Partial<Report> = {}): Report => ({
  figures: noFigures(),
  createdDateList: [],
  dailyDuplicated: [],
  existDuplicated: [],
  cashEntries: [],
  cashup: {},
  dailydata: [],
  missingDays: 0,
  ...parts,
});
