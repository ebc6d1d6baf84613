import { inject } from '@angular/core';
import { DeviceStorage, type StorageKey } from '#platform';
import { addDays, dayNames } from '#records';
import { Dialogs } from '#ui';
import { dateText } from '#ui/date-text';
import { datepickerModal, isoDate } from '#ui/datepicker';
import { weekOf } from './rules/week';
import type { RosterSession } from './session';
import type { WeekRecords } from './week-records';

const START_DAY: StorageKey<number> = { name: 'startDay_roster' };

/** Which week is shown, or which of its days. */
export class WeekDates {
  private readonly storage = inject(DeviceStorage);
  private readonly dialogs = inject(Dialogs);

  /** 0 is Sunday. */
  startDay = 0;
  referenceDate = new Date();
  /** The column of the one-day view, or -1 for the week. */
  viewOneday = -1;

  constructor(
    private readonly session: RosterSession,
    private readonly records: WeekRecords,
  ) {}

  get weekText() {
    const { startDate, endDate } = this.records.week;
    return [startDate, endDate].map(date => dateText(date, 'EEE d MMM / y')).join('\u00a0~\u00a0');
  }

  async readStartDay() {
    this.startDay = Number(await this.storage.get(START_DAY)) % 7 || 0;
  }

  getThisWeek() {
    this.records.week = weekOf(this.referenceDate, this.startDay);
  }

  showWeekOf(date: Date) {
    const { records } = this;
    const before = records.grid;
    this.viewOneday = -1;
    this.referenceDate = date;
    this.getThisWeek();
    if (this.session.shopkey) records.getAttenderWeek();
    records.getTotalHours();
    // The rows stay, unseen, until the new week's records are there: most shifts are the same in both and need not be drawn again.
    if (records.grid && before) records.grid = { ...records.grid, rows: before.rows, awaited: true };
  }

  lastweek() {
    this.showWeekOf(addDays(this.records.week.startDate, -7));
  }

  nextweek() {
    this.showWeekOf(addDays(this.records.week.startDate, 7));
  }

  prevDay() {
    const column = this.viewOneday - 1;
    if (column < 0) this.lastweek();
    this.viewOneday = (column + 7) % 7;
  }

  nextDay() {
    const column = this.viewOneday + 1;
    if (column > 6) this.nextweek();
    this.viewOneday = column % 7;
  }

  selectDay() {
    this.viewOneday = this.viewOneday < 0 ? (this.referenceDate.getDay() - this.startDay + 7) % 7 : -1;
  }

  async pickDate() {
    const { today } = this.session;
    const { data } = await this.dialogs.open(this.session.held, datepickerModal, {
      shown: isoDate(this.referenceDate),
      today: isoDate(today),
      earliest: '2020-01-01',
      latest: `${today.getFullYear() + 1}-12-31`,
      wheels: true,
    });
    if (data) await this.dateSelected(new Date(`${data}T00:00`));
  }

  dateSelected(date: Date) {
    this.showWeekOf(date);
    return this.selectStartDay();
  }

  async selectStartDay() {
    const options = dayNames.map((label, value) => ({ label, value, checked: value === this.startDay }));
    const chosen = await this.session.ask(messages => messages.choose({ header: 'Select start day', options, ok: 'Confirm' }));
    if (chosen === undefined || chosen === this.startDay) return;
    this.startDay = chosen;
    this.storage.save(START_DAY, chosen);
    this.showWeekOf(this.referenceDate);
  }
}
