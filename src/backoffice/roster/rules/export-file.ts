import { isSameDay, type Shop } from '#records';
import { csvText, inertText } from '#records/csv';
import { shiftsOf } from '#records/roster';
import { dateText } from '#ui/date-text';
import type { RosterMember } from './members';
import type { ListedRecord, Week } from './week';

export const fileNameOf = ({ namelower }: Shop, ending: string) => `${namelower || 'shopname'}_roster_${ending}`;

export const rangeText = ({ startDate, endDate }: Week) => `${dateText(startDate, 'ddMMyyyy')}-${dateText(endDate, 'ddMMyyyy')}`;

export function rosterCsv({ columns }: Week, members: RosterMember[], records: ListedRecord[]): string {
  const cell = (uid: string, day: Date) => {
    const own = records.filter(record => record.uid === uid && isSameDay(record.day, day));
    const shifts = own.flatMap(shiftsOf).map(({ time, memo }) => (memo ? `${time} "${memo}"` : time));
    return own.length ? shifts.join(' / ') : '-';
  };
  return csvText([
    ['', ...columns.map(({ name }) => name)],
    ['', ...columns.map(({ weekText }) => weekText)],
    ...members.map(({ uid, name }) => [inertText(name), ...columns.map(({ weekDate }) => cell(uid, weekDate))]),
  ]);
}
