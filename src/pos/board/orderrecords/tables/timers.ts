/** A table's timer is kept on this device, or when it is synced in the table's document, which also holds its guests. */
import { increment, keepWatching, type StorageKey } from '#platform';
import { tableTimerOptionModal } from '#pos/entry';
import {
  countsGuestsByTable,
  docIn,
  findTable,
  flexGroupsPath,
  isSameTable,
  TIMER_LENGTHS,
  type TableTimer,
  type TableTimerOptions,
  tableNumber,
  tableTimersPath,
  twoDigits,
} from '#records';
import { askOnce, rich, tellFailure, tellIfQueued } from '#ui';
import type { Board } from '../../board';
import { minutesToHoursAndMinutes, timeDiffTableTimer } from '../floor/rules/time-texts';

/**
 * `tblno` is the document's id, a string, for a synced timer, and the number given to
 * `setTableTimer` for a local one. Compare it with `isSameTable` or as a string, not with `===`.
 */
export type ListedTimer = TableTimer & { tblno: number | string };

const TIMERS: StorageKey<ListedTimer[]> = { name: 'tableTimer' };
const OPTIONS: StorageKey<TableTimerOptions> = { name: 'tableTimerOptions' };

export const defaultTimerOptions = (): TableTimerOptions => ({
  lastValue: null,
  blinkTrigger: 10,
  linkBuffet: false,
  syncTimer: false,
  paxControl: false,
  timerIntervalArr: [15, 30, 45, 60, 90, 120, 180, 240],
});

export async function loadTimerOptions(board: Board) {
  const stored = await board.held.latest('timer options', board.storage.get(OPTIONS));
  // Stored options go over the defaults, so an option that was never stored still has a value. The
  // timers are loaded after this because `syncTimer` decides where they are read.
  board.tableTimerOptions = { ...defaultTimerOptions(), ...stored };
  await board.getTableTimer();
}

/**
 * Saves the whole merged set, not just the change. It does not switch the source of the timers; a
 * caller that may have changed `syncTimer` has to call `getTableTimer` afterwards.
 */
function keepOptions(board: Board, changed: TableTimerOptions) {
  board.tableTimerOptions = { ...board.tableTimerOptions, ...changed };
  board.storage.save(OPTIONS, board.tableTimerOptions);
}

/** Follows the timers where the options say they are. A live query that is open stays open. */
export async function getTableTimer(board: Board) {
  const { held, shopdata, tableTimerOptions: options } = board;
  if (!shopdata || board.POSTYPE !== 'table') return;
  // Counting guests by table needs the table's document, so syncing is forced on. This replaces
  // the options object, which is why the next check reads `board.tableTimerOptions` and not the
  // older `options`.
  if (!options.syncTimer && countsGuestsByTable(shopdata, options)) board.tableTimerOptions = { ...options, syncTimer: true };

  if (!board.tableTimerOptions.syncTimer) {
    held.release('synced timers');
    const stored = await held.latest('local timers', board.storage.get(TIMERS));
    return show(board, Array.isArray(stored) ? stored : []);
  }
  held.release('local timers');
  if (held.has('synced timers')) return;
  // `tblno` is set after the spread, so the document's id wins over a field of that name.
  const next = ({ docs }: { docs: { id: string; data: TableTimer }[] }) =>
    show(
      board,
      docs.map(({ id, data }) => ({ ...data, tblno: id })),
    );
  held.open('synced timers', () => keepWatching(board.db, { collection: tableTimersPath(board.shopkey) }, { next }));
}

function show(board: Board, timers: ListedTimer[]) {
  board.tableTimerList = timers;
  board.markCells(
    'timers',
    timers.map(({ tblno, timerstart, timerout, timervalue, pax }) => [tblno, { timerstart, timerout, timervalue, pax }]),
  );
}

/**
 * Drops the timers of the tables in `without` before it adds new ones. Starting a timer names its
 * table in both, so the old timer is replaced and not listed twice. `show` has to run before the
 * save, since that stores the list `show` has just set.
 */
function keepLocal(board: Board, without: (number | string)[], ...added: ListedTimer[]) {
  board.held.release('local timers');
  show(board, [...board.tableTimerList.filter(({ tblno }) => !without.some(table => isSameTable(table, tblno))), ...added]);
  board.storage.save(TIMERS, board.tableTimerList);
}

/**
 * Without a table nothing happens, and 0 or no minutes stops the timer. The end is stored as a
 * moment, not as time left: 90 minutes from `timerstart` is `timerstart` + 5,400,000 ms.
 */
export async function setTableTimer(board: Board, minutes: number | null | undefined, table: number | null) {
  if (table === null) return;
  if (!minutes) return board.stopTableTimer(table);
  // Kept before the timer is stored, so the length is remembered for the next quick start even if
  // that write fails.
  keepOptions(board, { lastValue: minutes });
  const timerstart = Date.now();
  const timer = { timerstart, timerout: timerstart + 60_000 * Math.trunc(minutes), timervalue: minutes };

  if (!board.tableTimerOptions.syncTimer) {
    keepLocal(board, [table], { tblno: table, ...timer });
    if (board.gv.printTimer) printSlip(board, table, timer);
    return;
  }
  try {
    // Leaves the guests as they are stored, and makes them 0 where there are none.
    tellIfQueued(board.messages, await board.db.merge(docIn(tableTimersPath(board.shopkey), table), { ...timer, pax: increment(0) }));
  } catch (error) {
    tellFailure(board.messages, 'The timer was not started.', error);
  }
}

function printSlip(
  board: Board,
  table: number,
  { timerstart, timerout, timervalue }: Record<'timerstart' | 'timerout' | 'timervalue', number>,
) {
  // A table without a name gets no table line on the slip, and an unknown guest count is printed
  // as such. Only the minutes are passed through `twoDigits`, so an hour such as 9 stays a single
  // digit.
  const name = findTable(board.gridTables, table)?.name;
  const times = [new Date(timerstart), new Date(timerout)].map(time => `${time.getHours()}:${twoDigits(time.getMinutes())}`);
  const guests = board.getDocketPax(table) ?? 'Unknown';
  const title = `${name ? `Table. ${name}\n\n` : ''}Guest: ${guests}\nAllow time: ${timervalue} Mins\n\n${times.join(' ~ ')}`;
  board.printfunc.printMessageOnReceipt(board.gv.printer_setting, title, '', board.gv.receiptPrintSelected);
}

/** A synced timer takes the table's guests with it. */
export async function clearTimers(board: Board, tables: (number | string)[], { closesBuffets = false } = {}) {
  const { db, shopkey, messages } = board;
  const { syncTimer } = board.tableTimerOptions;
  // Local timers go at once and stay gone even if closing the buffets fails below. Without syncing
  // or buffets there is nothing to write to the database.
  if (!syncTimer) keepLocal(board, tables);
  if (!syncTimer && !closesBuffets) return;
  try {
    // One batch for all tables, so that a timer and its buffet go together or not at all.
    await db.batch(writes => {
      for (const table of tables) {
        if (syncTimer) writes.delete(docIn(tableTimersPath(shopkey), table));
        if (closesBuffets) writes.delete(docIn(flexGroupsPath(shopkey), table));
      }
    });
  } catch (error) {
    tellFailure(messages, syncTimer ? 'The timer was not stopped.' : 'The buffet was not closed.', error);
  }
}

export const stopTimers = (board: Board, tables: (number | string)[]) =>
  clearTimers(board, tables, { closesBuffets: board.tableTimerOptions.linkBuffet });

export async function stopTableTimerAll(board: Board) {
  // A function, because it is worked out twice: for the count in the prompt and again after the
  // answer. A timer that runs out while the prompt stands is therefore stopped too. A cell for
  // which no value comes back counts as 0, so it is not finished.
  const finished = () => board.gridTables.filter(cell => (timeDiffTableTimer(cell, new Date()) ?? 0) > 100).map(cell => cell.tblno);
  const total = board.gridTables.filter(cell => cell.timervalue).length;
  const choice = await askOnce(board.heldInView, 'timer', () =>
    board.messages.alert({
      header: 'Stop All Timers',
      message: rich`Total: ${total}<br/>Time-up: ${finished().length}`,
      buttons: ['Cancel', 'Stop All', 'Stop Finished Timers'],
    }),
  );
  // Taken from the timers and the open buffets, not from the cells, so it also covers a table that
  // is not on the grid. Ids are compared as strings, so 5 and '5' are one table.
  const all = new Set([...board.tableTimerList.map(({ tblno }) => String(tblno)), ...board.flexGroups.map(({ id }) => id)]);
  if (choice) await stopTimers(board, choice === 'Stop All' ? [...all] : finished());
}

/**
 * A single tap toggles: a running timer is stopped, otherwise the last length is started again,
 * and only when none is remembered are staff asked.
 */
export function quickSelectTimer(board: Board) {
  if (board.selectedGridItem?.timervalue) return board.setTableTimer(0);
  const { lastValue } = board.tableTimerOptions;
  return lastValue ? board.setTableTimer(lastValue) : board.selectTableTimer();
}

export async function selectTableTimer(board: Board) {
  // Read before the sheet opens, so the timer goes to this table even if another is selected while
  // staff choose.
  const table = tableNumber(board.selectedtable);
  const { lastValue, timerIntervalArr } = board.tableTimerOptions;
  const length = (value: number, text = minutesToHoursAndMinutes(value)) => ({
    text,
    value,
    ...(value === lastValue && ({ cssClass: 'danger', role: 'selected' } as const)),
  });
  const presets = (timerIntervalArr?.length ? timerIntervalArr : TIMER_LENGTHS).map(minutes => length(minutes));
  const lengths = board.gv.user?.developer ? [length(1, '1 min (dev)'), ...presets, length(720, '12 hours (dev)')] : presets;
  const minutes = await askOnce(board.heldInView, 'timer', () =>
    board.messages.sheet({ header: 'Set Timer', buttons: [{ text: 'Clear Timer', role: 'destructive', value: 0 }, ...lengths, 'Cancel'] }),
  );
  // Closing the sheet without a length gives no number, and nothing changes. Clear Timer gives 0,
  // which is a number: it forgets the last length, so the next quick start asks again, and then
  // stops the timer.
  if (typeof minutes !== 'number') return;
  if (!minutes) keepOptions(board, { lastValue: null });
  await board.setTableTimer(minutes, table);
}

export async function openTimerOptions(board: Board) {
  const { tableTimerOptions, timerServerOptions, shopkey, shopdata } = board;
  const inputs = { tableTimerOptions, timerServerOptions, shopkey, useTablePax: countsGuestsByTable(shopdata ?? {}) };
  const { data } = await board.dialogs.open(board.heldInView, tableTimerOptionModal, inputs);
  if (!data?.tableTimerOptions) return;
  // The options have to be in place before the timers are loaded again, because a changed
  // `syncTimer` makes the board switch between the device and the live query.
  keepOptions(board, data.tableTimerOptions);
  await board.getTableTimer();
}
