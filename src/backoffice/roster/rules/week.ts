import { addDays, dayNames, isSameDay, midnightOf, type OpenHoursDay, toDate } from '#records';
import type { RosterRecord } from '#records/roster';
import { dateText } from '#ui/date-text';
import { sevenDaysFrom } from '../../days';

export type ListedRecord = RosterRecord & { id: string };

export interface Column {
  name: string;
  weekDate: Date;
  /** "4 Mar" */
  weekText: string;
}

export interface Week {
  startDate: Date;
  /** Its last millisecond. */
  endDate: Date;
  columns: Column[];
}

/** With a start day that comes later in the week than the reference date, it is the week after that date. */
export function weekOf(reference: Date, startDay: number): Week {
  const startDate = addDays(midnightOf(reference), startDay - reference.getDay());
  return {
    startDate,
    endDate: new Date(+addDays(startDate, 7) - 1),
    columns: sevenDaysFrom(startDate).map(day => ({ name: dayNames[day.getDay()], weekDate: day, weekText: dateText(day, 'd MMM') })),
  };
}

/** The opening hours in the order of the columns. */
export const openHourRecalc = ({ columns }: Week, openhours?: OpenHoursDay[]) =>
  columns.map(({ weekDate }) => openhours?.[weekDate.getDay()]);

export const isOn = (day: Date, record: RosterRecord) => isSameDay(toDate(record.rosterStart), day);

export const recordOfDay = (records: ListedRecord[], uid: string, day: Date) =>
  records.findLast(record => record.uid === uid && isOn(day, record));
