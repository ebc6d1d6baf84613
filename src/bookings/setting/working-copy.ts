/** The options as the settings work on them, and the tables' booking fields as they are stored. */
import { type BookableRange, type BookingOptions, isEqual, type Shop, type TableCell } from '#records';
import { bookablePeriod } from '#records/bookings';
import { findCell, gridLimits, hasLayout, isBrick, isPseudoCell, layoutFields, layoutOf } from '#records/layout';
import { newRange, openedRange } from './ranges';

export const openedList = (ranges: (BookableRange | null)[] | undefined) => ranges?.filter(range => !!range).map(openedRange);

export const emptyWeek = () => Array.from({ length: 7 }, () => ({ data: [newRange()] }));

export function workingCopy({ bookingOption: stored, gridLasttable }: Shop, isAdministrator: boolean) {
  const given: BookingOptions = stored ?? {};
  const period = bookablePeriod(given);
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
    bookableListByDay: stored ? (stored.bookableListByDay ?? []).map(day => ({ data: openedList(day?.data) ?? [] })) : emptyWeek(),
    useBooktime: given.useBooktime ?? (!!stored && !isAdministrator),
    hasGuestLimit: !!given.hasGuestLimit,
    countAdultsAndChildren: !!given.countAdultsAndChildren,
    minGuest: Number(given.minGuest) || 0,
    maxGuest: Number(given.maxGuest) || 0,
    hidePeopleCount: !!given.hidePeopleCount,
  };
}

export type WorkingOptions = ReturnType<typeof workingCopy>;

const BOOKING_FIELDS = ['bookable', 'bookablePeople', 'minimumPeople'] as const;

/** The layout as it is stored now, with the booking fields that were changed here: tables and moves of other devices stay. */
export function withBookingFields(shop: Shop, opened: readonly TableCell[], edited: readonly TableCell[]) {
  const layout = hasLayout(shop) ? { gridSet: shop.gridSet ?? [] } : layoutFields(layoutOf(shop), gridLimits(shop.gridOptions));
  const gridSet = layout.gridSet.map((cell): TableCell => {
    if (!cell || isBrick(cell)) return cell;
    if (isPseudoCell(cell)) return { ...cell, nottbl: true };
    const [before, now] = [findCell(opened, cell.tblno), findCell(edited, cell.tblno)];
    const changed = BOOKING_FIELDS.filter(field => !isEqual(before?.[field], now?.[field]));
    return { ...cell, bookable: cell.bookable ?? true, ...Object.fromEntries(changed.map(field => [field, now?.[field]])) };
  });
  return { ...layout, gridSet };
}
