import { collectionPath } from './paths';
import type { Stamp } from './stamp';

/** What staff have counted and noted. Unlike the rest of a daily report, it cannot be computed again. */
export const cashupFields = [
  'startmoney',
  'startingcash',
  'cashindrawer',
  'othercash_drawer',
  'totalamount_drawer',
  'cashupnote',
  'cashupDate',
  'cashupDateHistory',
] as const;

/** `report/{shopkey}/daily/{id}`: the figures of one business day, kept once they are computed, and its cash-up. */
export interface DailyReport extends Partial<Record<(typeof cashupFields)[number], unknown>> {
  /** When the business day starts. */
  startdate: Stamp;
}

export const dailyReportsPath = (shopkey: string) => collectionPath<DailyReport>('report', shopkey, 'daily');

/** `report/{shopkey}/monthly/{id}` */
export interface MonthlyReport {
  monthkey: string;
}

export const monthlyReportsPath = (shopkey: string) => collectionPath<MonthlyReport>('report', shopkey, 'monthly');

/** "3/2023" */
export const monthkeyOf = (date: Date) => `${date.getMonth() + 1}/${date.getFullYear()}`;
