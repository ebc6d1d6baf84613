import { inject } from '@angular/core';
import { Database, deleteField } from '#platform';
import { isSameDay, shopClock, toDate } from '#records';
import { type RosterRecord, rosterRecordPath, shiftsOf, timeOn } from '#records/roster';
import { rich } from '#ui';
import { workTimeText } from './grid/grid';
import { attendedMinutes, breakMinutes, durationText } from './rules/hours';
import type { RosterMember } from './rules/members';
import { earlierStart } from './rules/shift-changes';
import { NOT_A_TIME, SAME_TIMES, timeAfter, typedTime, wrongCharacters } from './rules/typed-time';
import { type ListedRecord, recordOfDay } from './rules/week';
import type { RosterSession } from './session';
import type { WeekRecords } from './week-records';

const numeric = { inputmode: 'numeric' };

const breakHeader = ({ breaktime }: ListedRecord) => (breaktime ? 'Edit Break Time' : 'Add Break Time');

function complaintAbout({ start, end }: Record<'start' | 'end', string>): string | undefined {
  const [from, to] = [typedTime(start), typedTime(end)];
  const wrong = wrongCharacters(start, end);
  if (wrong) return wrong;
  if (from === undefined) return to === undefined ? NOT_A_TIME : 'End time should be set with start time';
  return from === to ? SAME_TIMES : undefined;
}

/** Corrects what was scanned: hours, breaks and holidays. */
export class WorkedHours {
  private readonly db = inject(Database);

  constructor(
    private readonly session: RosterSession,
    private readonly records: WeekRecords,
  ) {}

  async typeWorkedHours(member: RosterMember, date: Date, tapped?: ListedRecord) {
    const record = tapped ?? recordOfDay(this.records.attenderList, member.uid, date);
    const asTyped = (time?: Date) => (time ? shopClock(this.session.shopdata, time).text.slice(11, 16).replace(/^0/, '') : '');
    const shown = { start: asTyped(record?.attendedDate), end: asTyped(record?.finishedDate) };
    const answer = await this.session.ask(messages =>
      messages.form({
        header: 'Type Worked Hours',
        subHeader: this.session.viewer.developer ? record?.id : undefined,
        message: rich`Please enter 24-hour format such as <br>00:00, 22:30, 0000, 2230.`,
        fields: {
          start: { placeholder: 'Start time', value: shown.start, attributes: numeric },
          end: { placeholder: 'End time', value: shown.end, attributes: numeric },
        },
        buttons: ['Cancel', 'Done'],
        check: complaintAbout,
      }),
    );
    if (!answer) return;
    const { start, end } = answer.values;
    const [from, to] = [typedTime(start)!, typedTime(end)];
    const change = (stored?: RosterRecord) => {
      // A time that was left as it was shown stays as it is stored: to the second, and perhaps scanned or corrected meanwhile.
      const keptStart = start === shown.start ? toDate(stored?.attendedDate) : undefined;
      const attendedDate = keptStart ?? timeOn(this.session.shopdata, date, from);
      const keepsFinish = to === undefined || (end === shown.end && !!keptStart && !!stored?.finishedDate);
      return {
        ...(!keptStart && { attendedDate, ...earlierStart(stored, attendedDate) }),
        ...(!keepsFinish && { finishedDate: timeAfter(this.session.shopdata, attendedDate, to) }),
        modified: true,
      };
    };
    const whatFailed = 'The hours were not saved.';
    await (record ? this.records.writeRecord(record.id, whatFailed, change) : this.records.writeDay(member, date, whatFailed, change));
  }

  async editAttender(record: ListedRecord, member: RosterMember, date: Date) {
    const { plans, managable, uid } = this.session.viewer;
    const isOwn = record.uid === uid;
    const times =
      (record.attendedDate ? `${workTimeText(this.session.shopdata, record.attendedDate)} ~ ` : '') +
      workTimeText(this.session.shopdata, record.finishedDate);
    const hours = { text: 'Edit Worked Hours', value: 'hours', cssClass: record.finishedDate ? 'tertiary' : 'danger' } as const;
    const pause = { text: breakHeader(record), value: 'break' } as const;
    const remove = { text: 'Delete', role: 'destructive' } as const;
    const chosen = await this.session.ask(messages =>
      messages.sheet({
        header: 'Edit worked hours',
        subHeader: `${record.name ?? ''} / ${times}`,
        buttons: [...(plans ? [hours] : []), ...(managable || isOwn ? [pause] : []), ...(plans || isOwn ? [remove] : []), 'Cancel'],
      }),
    );
    if (chosen === 'hours') await this.typeWorkedHours(member, date, record);
    if (chosen === 'break') await this.addBreakTime(record);
    if (chosen === 'Delete') await this.deleteWorkHour(record);
  }

  async deleteWorkHour(record: ListedRecord) {
    if (!(await this.session.ask(messages => messages.confirm({ header: 'Are you sure?', ok: 'Delete' })))) return;
    const gone = deleteField();
    await this.records.writeRecord(
      record.id,
      'The hours were not deleted.',
      stored =>
        shiftsOf(stored).length
          ? { attendedDate: gone, finishedDate: gone, breaktime: gone, break_hours: gone, break_mins: gone }
          : 'delete',
      { mayBeGone: true },
    );
  }

  async addBreakTime(record: ListedRecord) {
    const worked = attendedMinutes(record, this.session.shopdata, new Date());
    const before = breakMinutes(record);
    const minutesIn = ({ hours, mins }: Record<'hours' | 'mins', string>) => Number(hours) * 60 + Number(mins) || 0;
    const answer = await this.session.ask(messages =>
      messages.form({
        header: breakHeader(record),
        subHeader: worked ? `${durationText(worked)} worked` : undefined,
        message: rich`Enter the total breaks <br/>on this worked hour.`,
        fields: {
          hours: { label: 'Hour', placeholder: 'Hours', value: before ? Math.floor(before / 60) : '', attributes: numeric },
          mins: { label: 'Min', placeholder: 'Minutes', value: before ? before % 60 : '', attributes: numeric },
        },
        buttons: ['Cancel', 'Confirm'],
        check: values => {
          const minutes = minutesIn(values);
          // It would add paid time.
          if (minutes < 0) return 'Break time cannot be negative';
          return !minutes || minutes < worked || 'Break time cannot exceed worked hours';
        },
      }),
    );
    if (answer) await this.attenderUpdate(record, minutesIn(answer.values));
  }

  private attenderUpdate({ id }: ListedRecord, minutes: number) {
    const entered = minutes
      ? { breaktime: minutes / 60, break_hours: Math.floor(minutes / 60), break_mins: minutes % 60 }
      : { breaktime: null, break_hours: null, break_mins: null };
    return this.session.write('The break was not saved.', this.db.update(rosterRecordPath(this.session.shopkey, id), entered));
  }

  async dayControl({ weekDate, holiday }: { weekDate: Date; holiday: boolean }) {
    if (!this.session.viewer.plans) return;
    const chosen = await this.session.ask(messages =>
      messages.sheet({
        header: 'Holiday',
        subHeader: 'All shifts & worked hours will be counted as holiday',
        buttons: [holiday ? 'Not a holiday' : 'Make this day a holiday', 'Cancel'],
      }),
    );
    if (chosen) await this.changeAttenderHoliday(weekDate, !holiday);
  }

  /** A holiday lives only in the day's records. */
  private async changeAttenderHoliday(day: Date, holiday: boolean) {
    const records = this.records.attenderList.filter(record => isSameDay(record.day, day));
    if (!records.length) {
      const message = rich`Please set a shift schedule or working hour first on this day.<br/>Holiday for this day is not saved`;
      await this.session.ask(messages => messages.alert({ header: 'No datas on this day', message }));
      return;
    }
    const changing = records.filter(record => record.holiday !== holiday).length;
    const write = this.session.write(
      'The holiday was not saved.',
      this.db.batch(writes => records.forEach(({ id }) => writes.update(rosterRecordPath(this.session.shopkey, id), { holiday }))),
    );
    await (changing > 3 ? this.session.messages.while(write, `${changing} datas updating...`, { backdropDismiss: true }) : write);
  }
}
