import { deleteField } from '#platform';
import { isSameDay, shopClock, toDate } from '#records';
import { type RosterRecord, rosterRecordPath, shiftsOf, timeOn } from '#records/roster';
import { rich } from '#ui';
import { workTimeText } from './grid/grid';
import { writeDay, writeRecord } from './record-writes';
import type { RosterPage } from './roster.page';
import { attendedMinutes, breakMinutes, durationText } from './rules/hours';
import type { RosterMember } from './rules/members';
import { earlierStart } from './rules/shift-changes';
import { NOT_A_TIME, SAME_TIMES, timeAfter, typedTime, wrongCharacters } from './rules/typed-time';
import { type ListedRecord, recordOfDay } from './rules/week';

const numeric = { inputmode: 'numeric' };

function complaintAbout({ start, end }: Record<'start' | 'end', string>): string | undefined {
  const [from, to] = [typedTime(start), typedTime(end)];
  const wrong = wrongCharacters(start, end);
  if (wrong) return wrong;
  if (from === undefined) return to === undefined ? NOT_A_TIME : 'End time should be set with start time';
  return from === to ? SAME_TIMES : undefined;
}

export async function typeWorkedHours(page: RosterPage, member: RosterMember, date: Date, tapped?: ListedRecord) {
  const record = tapped ?? recordOfDay(page.attenderList, member.uid, date);
  const asTyped = (time?: Date) => (time ? shopClock(page.shopdata, time).text.slice(11, 16).replace(/^0/, '') : '');
  const shown = { start: asTyped(record?.attendedDate), end: asTyped(record?.finishedDate) };
  const answer = await page.ask(messages =>
    messages.form({
      header: 'Type Worked Hours',
      subHeader: page.viewer.developer ? record?.id : undefined,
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
    const attendedDate = keptStart ?? timeOn(page.shopdata, date, from);
    const keepsFinish = to === undefined || (end === shown.end && !!keptStart && !!stored?.finishedDate);
    return {
      ...(!keptStart && { attendedDate, ...earlierStart(stored, attendedDate) }),
      ...(!keepsFinish && { finishedDate: timeAfter(page.shopdata, attendedDate, to) }),
      modified: true,
    };
  };
  const whatFailed = 'The hours were not saved.';
  await (record ? writeRecord(page, record.id, whatFailed, change) : writeDay(page, member, date, whatFailed, change));
}

export async function editAttender(page: RosterPage, record: ListedRecord, member: RosterMember, date: Date) {
  const { plans, managable, uid } = page.viewer;
  const isOwn = record.uid === uid;
  const times =
    (record.attendedDate ? `${workTimeText(page.shopdata, record.attendedDate)} ~ ` : '') +
    workTimeText(page.shopdata, record.finishedDate);
  const hours = { text: 'Edit Worked Hours', value: 'hours', cssClass: record.finishedDate ? 'tertiary' : 'danger' } as const;
  const pause = { text: breakHeader(record), value: 'break' } as const;
  const remove = { text: 'Delete', role: 'destructive' } as const;
  const chosen = await page.ask(messages =>
    messages.sheet({
      header: 'Edit worked hours',
      subHeader: `${record.name ?? ''} / ${times}`,
      buttons: [...(plans ? [hours] : []), ...(managable || isOwn ? [pause] : []), ...(plans || isOwn ? [remove] : []), 'Cancel'],
    }),
  );
  if (chosen === 'hours') await page.typeWorkedHours(member, date, record);
  if (chosen === 'break') await page.addBreakTime(record);
  if (chosen === 'Delete') await page.deleteWorkHour(record);
}

export async function deleteWorkHour(page: RosterPage, { id }: ListedRecord) {
  if (!(await page.ask(messages => messages.confirm({ header: 'Are you sure?', ok: 'Delete' })))) return;
  const gone = deleteField();
  await writeRecord(
    page,
    id,
    'The hours were not deleted.',
    stored =>
      shiftsOf(stored).length ? { attendedDate: gone, finishedDate: gone, breaktime: gone, break_hours: gone, break_mins: gone } : 'delete',
    { mayBeGone: true },
  );
}

const breakHeader = ({ breaktime }: ListedRecord) => (breaktime ? 'Edit Break Time' : 'Add Break Time');

export async function addBreakTime(page: RosterPage, record: ListedRecord) {
  const worked = attendedMinutes(record, page.shopdata, new Date());
  const before = breakMinutes(record);
  const minutesIn = ({ hours, mins }: Record<'hours' | 'mins', string>) => Number(hours) * 60 + Number(mins) || 0;
  const answer = await page.ask(messages =>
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
  if (answer) await attenderUpdate(page, record, minutesIn(answer.values));
}

function attenderUpdate(page: RosterPage, { id }: ListedRecord, minutes: number) {
  const fields = minutes
    ? { breaktime: minutes / 60, break_hours: Math.floor(minutes / 60), break_mins: minutes % 60 }
    : { breaktime: null, break_hours: null, break_mins: null };
  return page.write('The break was not saved.', page.db.update(rosterRecordPath(page.shopkey, id), fields));
}

export async function dayControl(page: RosterPage, { weekDate, holiday }: { weekDate: Date; holiday: boolean }) {
  if (!page.viewer.plans) return;
  const chosen = await page.ask(messages =>
    messages.sheet({
      header: 'Holiday',
      subHeader: 'All shifts & worked hours will be counted as holiday',
      buttons: [holiday ? 'Not a holiday' : 'Make this day a holiday', 'Cancel'],
    }),
  );
  if (chosen) await changeAttenderHoliday(page, weekDate, !holiday);
}

/** A holiday lives only in the day's records. */
async function changeAttenderHoliday(page: RosterPage, day: Date, holiday: boolean) {
  const records = page.attenderList.filter(record => isSameDay(record.day, day));
  if (!records.length) {
    const message = rich`Please set a shift schedule or working hour first on this day.<br/>Holiday for this day is not saved`;
    await page.ask(messages => messages.alert({ header: 'No datas on this day', message }));
    return;
  }
  const changing = records.filter(record => record.holiday !== holiday).length;
  const write = page.write(
    'The holiday was not saved.',
    page.db.batch(writes => records.forEach(({ id }) => writes.update(rosterRecordPath(page.shopkey, id), { holiday }))),
  );
  await (changing > 3 ? page.messages.while(write, `${changing} datas updating...`, { backdropDismiss: true }) : write);
}
