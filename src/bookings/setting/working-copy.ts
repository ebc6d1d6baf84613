/** The options as the settings work on them, and the tables' booking fields as they are stored. */
import { type BookableRange, type BookingOptions, mergedRecord, type Shop, type TableCell, typedAmount } from '#records';
import { bookablePeriod } from '#records/bookings';
import { findCell, gridLimits, hasLayout, isBrick, isPseudoCell, layoutFields, layoutOf } from '#records/layout';
import { makeDynamicBookableTime, newRange, openedRange } from './ranges';

export const openedList = (ranges: (BookableRange | null)[] | undefined) => ranges?.filter(range => !!range).map(openedRange);

export const emptyWeek = () => Array.from({ length: 7 }, () => ({ data: [newRange()] }));

export function workingCopy({ bookingOption: stored, gridLasttable }: Shop, isAdministrator: boolean) {
  const given: BookingOptions = stored ?? {};
  const period = bookablePeriod(given);
  const week = given.bookableListByDay ?? [];
  const days = given.bookByDay ? 7 : week.length;
  return {
    bookingDisable: !!given.bookingDisable,
    bookableList: openedList(given.bookableList) ?? [newRange(null)],
    timerange: given.timerange ?? '01:00',
    tablebookingOff: !!given.tablebookingOff,
    totalPeople: Number(given.totalPeople) || (stored && gridLasttable) || 0,
    noKids: !!given.noKids,
    messageTop: given.messageTop ?? '',
    messageBtm: given.messageBtm ?? '',
    bookableDateStart: period.first,
    bookableDateEnd: period.end,
    tableMultiSelectable: Number(given.tableMultiSelectable) || 0,
    onDeposit: given.onDeposit ?? null,
    messageDeposit: given.messageDeposit ?? '',
    amountDeposit: given.amountDeposit ?? null,
    depositStartPax: given.depositStartPax ?? null,
    bookByDay: given.bookByDay ?? null,
    bookableListByDay: stored ? Array.from({ length: days }, (_, day) => ({ data: openedList(week[day]?.data) ?? [] })) : emptyWeek(),
    useBooktime: given.useBooktime ?? (!!stored && !isAdministrator),
    hasGuestLimit: !!given.hasGuestLimit,
    countAdultsAndChildren: !!given.countAdultsAndChildren,
    minGuest: Number(given.minGuest) || 0,
    maxGuest: Number(given.maxGuest) || 0,
    hidePeopleCount: !!given.hidePeopleCount,
  };
}

export type WorkingOptions = ReturnType<typeof workingCopy>;

/** The options as they are stored now, with what was edited here. Each weekday's times are edited by themselves. */
export function mergedOptions(edited: WorkingOptions, opened: WorkingOptions, stored: WorkingOptions): WorkingOptions {
  const merged = mergedRecord(edited, opened, stored);
  const [unset] = emptyWeek();
  const bookableListByDay = merged.bookableListByDay.map((day, at) =>
    mergedRecord(day, opened.bookableListByDay[at] ?? unset, stored.bookableListByDay[at] ?? day),
  );
  return { ...merged, bookableListByDay };
}

/** In their stored form. The times that hold for every day stay while each weekday has its own. */
export function finishedOptions(options: WorkingOptions, tables: number) {
  const finished = (ranges: BookableRange[]) => ranges.map(range => makeDynamicBookableTime(range, options, tables));
  return {
    ...options,
    bookableList: finished(options.bookableList),
    bookableListByDay: options.bookableListByDay.map(({ data }) => ({ data: finished(data) })),
    amountDeposit: typedAmount(options.amountDeposit) ?? null,
    depositStartPax: Number(options.depositStartPax) || null,
  };
}

/** The layout as it is stored now, with the booking fields that were changed here: tables and moves of other devices stay. */
export function withBookingFields(shop: Shop, opened: readonly TableCell[], edited: readonly TableCell[]) {
  const layout = hasLayout(shop) ? { gridSet: shop.gridSet ?? [] } : layoutFields(layoutOf(shop), gridLimits(shop.gridOptions));
  const gridSet = layout.gridSet.map((cell): TableCell => {
    if (!cell || isBrick(cell)) return cell;
    if (isPseudoCell(cell)) return { ...cell, nottbl: true };
    const [before, now] = [findCell(opened, cell.tblno), findCell(edited, cell.tblno)];
    const stored = { ...cell, bookable: cell.bookable ?? true };
    return before && now ? mergedRecord(now, before, stored) : stored;
  });
  return { ...layout, gridSet };
}
