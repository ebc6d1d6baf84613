/*
 * Edits a shop's booking options and the seats of its tables, and writes both back in one
 * transaction. Loading fills `options` and `gridTables`, and `shop` keeps the shop as it was read.
 * The handlers change only what the page holds; nothing is stored before `save`. Saving compares
 * the edits with `shop` and with what is stored by then, so `shop` must not be changed or
 * refreshed while the page is open. The time ranges on screen are reached through `ranges`, which
 * points into `options`, so editing one edits the options.
 */
import { Component, DestroyRef, inject, Input, type OnInit } from '@angular/core';
import { closeCircleOutline, removeCircle } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database, Held, serverTime } from '#platform';
import {
  type BookableRange,
  type BookingOptions,
  type BookingOptionsStamp,
  dayNames,
  deepCopy,
  isPlatformStaff,
  type Shop,
  shopPath,
  type TableCell,
  toDate,
  typedAmount,
} from '#records';
import { minutesIn, slotText, isBookable } from '#records/bookings';
import { findCell, floorOf, isBrick } from '#records/layout';
import { askOnce, Dialogs, type Inputs, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { TimeFieldComponent } from '#ui/time-field';
import { BookingFloorComponent } from '../floor/floor.component';
import { seatsText } from '../floor/tables';
import { bookingMessages } from '../messages';
import { askDateEnd, askDateStart, askMaxTables, askSeats, askTotalPeople } from './questions';
import {
  choicesFor,
  duplicateTimes,
  intervalFields,
  intervals,
  makeDynamicBookableTime,
  MOST_RANGES,
  newRange,
  pickedDate,
} from './ranges';
import { emptyWeek, finishedOptions, mergedOptions, openedList, withBookingFields, workingCopy } from './working-copy';

useIcons({ closeCircleOutline, removeCircle });

const MOST_GUESTS = 99;

/** A shop's booking options, and which of its tables can be booked by how many. */
@Component({
  selector: 'app-setting',
  imports: [UiModule, BookingFloorComponent, TimeFieldComponent],
  templateUrl: './setting.page.html',
  styleUrl: './setting.page.scss',
})
export class BookingSettingPage implements OnInit {
  /**
   * Both are types alone: `declare` creates no field at run time.
   */
  declare readonly opensWith: Inputs<BookingSettingPage, 'shopkey'>;
  declare readonly closesWith: { bookingOption: BookingOptions; gridTables: TableCell[] };

  @Input({ required: true }) shopkey = '';

  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  private readonly messages = bookingMessages();

  /** As it was when the settings opened. */
  shop?: Shop;
  loadFailed = false;
  isSaving = false;
  viewtype: 'time' | 'table' | 'addl' = 'time';
  options = workingCopy({}, false);
  /** The weekday on screen; 0 is Sunday. */
  selectedDay = 0;
  gridTables: TableCell[] = [];
  /** Stored tables lie on each other, and the floor has shown them apart. */
  private layoutMoved = false;

  protected readonly view = { choicesFor, dayNames, isBookable, MOST_RANGES, seatsText, slotText, toDate, durationHours: [0, 1, 2, 3] };

  ngOnInit() {
    return this.getdata();
  }

  /**
   * A failed read and a missing shop end alike, with `loadFailed` set. It is cleared at the start,
   * so this can be called again; doing so replaces any unsaved edits.
   */
  async getdata() {
    this.loadFailed = false;
    this.shop = await this.held.latest('shop', this.db.current(shopPath(this.shopkey))).catch(() => undefined);
    if (!this.shop) return void (this.loadFailed = true);
    this.options = workingCopy(this.shop, this.isAdministrator);
    this.gridTables = floorOf(this.shop);
    this.selectDay(0);
  }

  get isAdministrator() {
    return !!this.gv.user?.admin;
  }

  get setsDuration() {
    return isPlatformStaff(this.gv.user);
  }

  get lastUpdated(): BookingOptionsStamp | undefined {
    return (this.isAdministrator && !this.isSaving && this.shop?.bookingOption?.lastUpdated) || undefined;
  }

  /** The ranges on screen: the plain list, or the weekday's. */
  get ranges(): BookableRange[] {
    const { bookByDay, bookableListByDay, bookableList } = this.options;
    // Needs an entry for the selected weekday, which `toggleByDay` provides before a new week is
    // shown.
    return bookByDay ? bookableListByDay[this.selectedDay].data : bookableList;
  }

  /** The same with the times that they offer. */
  get preview(): BookableRange[] {
    // The number of tables only fills `bookableCount`, which doesn't matter for the times; `store`
    // passes the real one.
    return this.ranges.map(range => makeDynamicBookableTime(range, this.options, 0));
  }

  /** Ranges that are not in use, and so not on screen, hold nothing up. */
  get duplicates() {
    return this.options.useBooktime ? duplicateTimes(this.preview) : [];
  }

  hasTimes(weekday: number) {
    return !!this.options.bookableListByDay[weekday]?.data[0]?.start;
  }

  intervalLabel({ timerange }: BookableRange) {
    return intervals.find(({ value }) => value === timerange)?.label ?? 'SET';
  }

  switchViewtype(viewtype: unknown) {
    this.viewtype = viewtype as this['viewtype'];
    const stored = this.shop?.gridSet?.filter(cell => !!cell) ?? [];
    // A table that isn't stored counts as moved too, since undefined differs from its position.
    const hasMoved = ({ tblno, x, y }: TableCell) => findCell(stored, tblno)?.x !== x || findCell(stored, tblno)?.y !== y;
    // Set only once the tables are looked at, and then `save` asks for consent first. A shop
    // without stored cells has nothing to compare and is not asked.
    if (viewtype === 'table' && stored.length) this.layoutMoved = this.gridTables.some(hasMoved);
  }

  // Times

  toggleByDay() {
    // Acts on the value that `bookByDay` already has. Switched off, the plain list is read from
    // the opened shop again, so unsaved edits to it are gone. Switched on, a week is made only if
    // there aren't seven days yet, so existing lists stay.
    const { options } = this;
    if (!options.bookByDay) options.bookableList = openedList(this.shop?.bookingOption?.bookableList) ?? [newRange(null)];
    else if (options.bookableListByDay.length !== 7) options.bookableListByDay = emptyWeek();
    this.selectDay(0);
  }

  selectDay(weekday: number) {
    this.selectedDay = weekday;
  }

  addNewBookable() {
    this.ranges.push(newRange());
  }

  removeBookable(at: number) {
    this.ranges.splice(at, 1);
  }

  async selectTimeinterval(range: BookableRange) {
    const buttons = [...intervals.map(({ text, value }) => ({ text, value })), 'Cancel'];
    const interval = await askOnce(this.held, 'interval', () => this.messages.sheet({ header: 'Select interval time', buttons }));
    // Without a choice the range stays as it is. "01:30" also sets `rangeHour` to 1 and `rangeMin`
    // to 30.
    if (interval) Object.assign(range, intervalFields(interval));
  }

  starttimeChanged(range: BookableRange, start: string) {
    // Leaves the end alone. Where none was picked, it follows the start: with a one-hour interval,
    // 17:00 leads to 18:00.
    Object.assign(range, { start, startdate: pickedDate(start) });
  }

  endtimeChanged(range: BookableRange, end: string) {
    // Both fields are needed, since `makeDynamicBookableTime` works out an end of its own when
    // `enddate` is empty.
    Object.assign(range, { end, enddate: pickedDate(end) });
  }

  timerangeChanged(duration: string) {
    const isTooShort = minutesIn(duration) < 30;
    this.options.timerange = isTooShort ? '00:30' : duration;
    if (isTooShort) this.messages.toast('Minimum booking interval should be 30 minuets');
  }

  async setBookableDateStart() {
    const { options } = this;
    // Uses `??` because 0 is a valid answer; only undefined, from a cancelled or refused question,
    // keeps the current value.
    options.bookableDateStart = (await askDateStart(this.messages, options.bookableDateStart)) ?? options.bookableDateStart;
  }

  async setBookableDateEnd() {
    const { options } = this;
    options.bookableDateEnd =
      (await askDateEnd(this.messages, options.bookableDateEnd, options.bookableDateStart)) ?? options.bookableDateEnd;
  }

  // Tables

  async numberTotalPeople() {
    this.options.totalPeople = (await askTotalPeople(this.messages, this.isAdministrator)) ?? this.options.totalPeople;
  }

  async setMaxTables() {
    const { options } = this;
    options.tableMultiSelectable = (await askMaxTables(this.messages, options.tableMultiSelectable)) ?? options.tableMultiSelectable;
  }

  toggleBookable(cell: TableCell) {
    this.changeTables({ bookable: !isBookable(cell) }, cell);
  }

  toggleBookableAll(bookable: boolean) {
    this.changeTables({ bookable });
  }

  async numberPeople(cell?: TableCell) {
    const seats = await askSeats(this.messages, cell);
    if (seats) this.changeTables(seats, cell);
  }

  // Guests

  toggleSetNumOfGuest() {
    if (!this.options.hasGuestLimit) Object.assign(this.options, { minGuest: 0, maxGuest: 0, countAdultsAndChildren: false });
  }

  toggleCountAdultsAndChildren() {
    this.options.countAdultsAndChildren = !this.options.countAdultsAndChildren;
  }

  minusMinGuest() {
    if (this.options.minGuest) this.options.minGuest--;
  }

  plusMinGuest() {
    // A `maxGuest` of 0 means that none is set, so the min may then rise to 99.
    if (this.options.minGuest < (this.options.maxGuest || MOST_GUESTS)) this.options.minGuest++;
  }

  minusMaxGuest() {
    const { minGuest, maxGuest } = this.options;
    // Going below the min removes the max: with a min of 2, the max goes from 3 to 2 and then to
    // 0.
    this.options.maxGuest = maxGuest > minGuest ? maxGuest - 1 : 0;
  }

  plusMaxGuest() {
    const { minGuest, maxGuest } = this.options;
    // The first step from 0 jumps to the min, as a lower max would contradict it: with a min of 4
    // it becomes 4, not 1.
    this.options.maxGuest = Math.min(Math.max(maxGuest + 1, minGuest), MOST_GUESTS);
  }

  async save() {
    if (!this.shop || this.isSaving || (this.layoutMoved && !(await this.acceptsLayout()))) return;
    // Stops without a toast; `duplicates` holds the times that clash.
    if (this.duplicates.length) return;
    if (!this.isComplete) return void this.messages.toast('Please fill all fields');

    this.isSaving = true;
    try {
      // The dialog closes only after the transaction has succeeded. If that throws, the page stays
      // open with its edits.
      await this.dialogs.close(this, await this.store(this.shop));
    } catch (error) {
      tellFailure(this.messages, 'The settings were not saved.', error);
    } finally {
      // Reset after a failure as well, or the check at the top would block every further try.
      this.isSaving = false;
    }
  }

  closemodal() {
    return this.dialogs.close(this);
  }

  /** Of one table, or without one of all. */
  private changeTables(fields: Partial<TableCell>, only?: TableCell) {
    // Bricks are never changed. Cells are matched by `tblno`, not by identity, because each change
    // puts new objects in place of the old ones. The new array is also what lets the floor's
    // signals notice.
    this.gridTables = this.gridTables.map(cell => (isBrick(cell) || (only && only.tblno !== cell.tblno) ? cell : { ...cell, ...fields }));
  }

  private acceptsLayout() {
    const message = 'The current table layout may be incorrectly displayed.\nAre you sure you want to proceed with saving?';
    return askOnce(this.held, 'layout', () => this.messages.confirm({ header: 'Warning', message, ok: 'Save' }));
  }

  /** Each range in use has its interval, and the deposit is an amount. */
  private get isComplete() {
    const { useBooktime, onDeposit, amountDeposit } = this.options;
    // A range without a start offers no times, so it may lack an interval.
    const lacksInterval = useBooktime && this.ranges.some(({ start, timerange }) => start && !timerange);
    // An empty deposit passes; one that was typed but can't be read as an amount does not.
    return !lacksInterval && !(onDeposit && amountDeposit && typedAmount(amountDeposit) === undefined);
  }

  /** Layout and options keep what another device has changed since they were opened. */
  private store(read: Shop) {
    const { name, uid, shopowner } = this.gv.user ?? {};
    const lastUpdated = {
      name: name || 'no user name',
      uid: uid ?? null,
      role: shopowner ?? null,
      localtime: new Date(),
      servertime: serverTime(),
    };
    const path = shopPath(this.shopkey);
    // Taken before the transaction starts, so that edits made on screen meanwhile stay out of this
    // save.
    const edited = deepCopy(this.options);
    const tables = this.gridTables.filter(isBookable).length;
    return this.db.transaction(async transaction => {
      // Read again inside the transaction, as the shop may have changed since the page opened.
      const shop = (await transaction.get(path)) ?? {};
      // The floor as opened tells which cells were edited here. If only the seats were, a position
      // that another device has stored meanwhile stays.
      const layout = withBookingFields(shop, floorOf(read), this.gridTables);
      // Both go through `workingCopy`, as the edited options did, so that what it fills in or
      // converts doesn't look like a change. If `messageTop` was opened as "Hello", is stored as
      // "Good evening" and was edited to "Welcome", then "Welcome" is saved; an option left alone
      // here keeps its stored value.
      const [opened, stored] = [read, shop].map(each => workingCopy(each, this.isAdministrator));
      const bookingOption = finishedOptions(mergedOptions(edited, opened, stored), tables);
      transaction.update(path, { ...layout, bookingOption: { ...bookingOption, lastUpdated } });
      return { bookingOption: { ...bookingOption, lastUpdated: null }, gridTables: layout.gridSet };
    });
  }
}
