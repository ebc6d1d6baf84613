export { discardReports } from './discard';
export { cashupIn, hasFigures, isFinished, ReportStore } from './report-store';
export { dateOf, keyOf, readReportShop, type ReportShop } from './report-shop';
