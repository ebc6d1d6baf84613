import { businessDayOn, toDate } from '#records';
import { storedFigures } from '#records/figures';
import { getCashinout } from '../cash/day-cash';
import { cashupIn, isFinished } from '../store';
import type { Load } from './loading';
import { type Report, reportOf } from './report';

/** A past day comes from its report, unless that is missing or `anew` is asked for. Today is never stored. */
export async function loadDay({ page: { db, store }, shop, date, today }: Load, { anew = false } = {}): Promise<Report> {
  const isPast = date < today;
  const [reports, cashEntries, computed] = await Promise.all([
    store.reportsOfDay(shop, date),
    getCashinout(db, shop.shopval, businessDayOn(date, shop.resettime)),
    anew || !isPast ? store.getdbdata(shop, date) : undefined,
  ]);
  const stored = computed ? undefined : reports.find(({ data }) => isFinished(data, shop))?.data;
  const figures = stored ? storedFigures(stored) : (computed ?? (await store.getdbdata(shop, date)));
  if (!stored && isPast)
    store.storeDay(shop, date, figures, reports).catch(error => console.warn("The day's report was not stored.", error));

  return reportOf({
    figures,
    cashEntries,
    cashup: cashupIn(reports),
    dailyDuplicated: reports.map(({ id, data }) => ({ id, dateStr: toDate(data.startdate).toString() })),
    createdDateList: stored?.createdDate ? [{ createdDate: stored.createdDate, createUser: stored.createUser, date: date.getDate() }] : [],
  });
}
