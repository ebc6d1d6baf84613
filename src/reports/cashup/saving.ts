// Both saves go on without a connection. The day then takes what the device has queued.
import { arrayUnion, type Database, Timestamp } from '#platform';
import { type Cashier, type CashInOut, cashinoutPath, dailyReportsPath, docIn, type Stamp } from '#records';
import { dateText } from '#ui/date-text';
import type { CashDay } from '../cash/cash-day';
import { type CashCount, totalOf } from '../cash/count';
import { keyOf, type ReportStore } from '../store';

type SaveTime = ReturnType<Database['now']>;

/** The entry that the cash-up edits: of several, the earliest. */
export const startingEntryOf = ({ state }: CashDay) => state.cashEntries.find(({ data }) => data.startingcash && data.eachmoney?.length);

/** Devices that save a day's first one at the same moment write the same entry, so that the drawer never has two. */
export const startingIdOf = (day: CashDay) => `starting${Number(day.hours.start)}`;

/** A count that waits for a connection is turned away when the drawer was counted again meanwhile. This tells staff which it was. */
const subjectOf = (count: string, { date }: CashDay) => `${count} of ${dateText(date, 'EEE d MMM')}`;

/** A count is later than the one that it replaces, also on a device whose clock is slow. */
const laterThan = (replaced: Stamp | null | undefined, time: SaveTime) =>
  replaced && time instanceof Timestamp && time <= replaced ? Timestamp.fromMillis(replaced.toMillis() + 1) : time;

/** An entry that is overwritten keeps its earlier saves in `history`. */
export async function storeStartingCash(db: Database, day: CashDay, id: string, time: SaveTime, count: CashCount, cashier?: Cashier) {
  const earlier = day.state.cashEntries.find(entry => entry.id === id)?.data;
  const entry: Omit<CashInOut, 'createdDate'> = {
    startingcash: true,
    reason: 'Starting Cash',
    cashin: totalOf(count),
    eachmoney: count.pieces,
    othercash: count.other,
    history: earlier ? [...(earlier.history ?? []), { date: earlier.createdDate, cashier: earlier.cashier }] : [],
    cashier,
  };
  const path = docIn(cashinoutPath(day.shop.shopval), id);
  const outcome = await db.batch(
    writes => writes.set(path, { ...entry, createdDate: laterThan(earlier?.createdDate, time) }),
    undefined,
    subjectOf('starting cash', day),
  );
  const stored = await db.current(path).catch(() => undefined);
  day.takeEntry(id, stored ?? { ...entry, createdDate: Timestamp.now() });
  return outcome;
}

export interface CountedCash {
  starting: CashCount;
  startingcash: number;
  drawer: CashCount;
  cashupnote: string;
}

/** Into the day's report, whose figures stay. Without one it begins a report that has none. */
export async function storeCashup(
  db: Database,
  store: ReportStore,
  day: CashDay,
  time: SaveTime,
  { starting, startingcash, drawer, cashupnote }: CountedCash,
) {
  const { shop, date, reportId } = day;
  const { cashupDate, cashupDateHistory = [] } = day.state.cashup;
  const earlier = cashupDate ? [...cashupDateHistory, cashupDate] : undefined;
  const counted = {
    startmoney: starting.pieces,
    startingcash,
    cashindrawer: drawer.pieces,
    othercash_drawer: drawer.other || ('' as const),
    totalamount_drawer: totalOf(drawer),
    cashupnote,
  };
  const path = reportId ? docIn(dailyReportsPath(shop.shopval), reportId) : store.newDayPath(shop, date);
  const stamps = {
    startdate: keyOf(shop, date),
    cashupDate: laterThan(cashupDate, time),
    cashupDateHistory: earlier && arrayUnion(...earlier),
  };
  const outcome = await db.batch(writes => writes.merge(path, { ...counted, ...stamps }), undefined, subjectOf('cash-up', day));
  const stored = await db.current(path).catch(() => undefined);
  day.take({ cashup: { ...counted, cashupDate: stored?.cashupDate ?? Timestamp.now(), cashupDateHistory: earlier } });
  return outcome;
}
