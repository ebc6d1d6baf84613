export { cashupIn, hasFigures, hidesChoices, isFinished, isOutdated, ReportStore } from './report-store';
export { dateOf, hasShopHours, keyOf, readCodes, readReportShop, type ReportShop } from './report-shop';
