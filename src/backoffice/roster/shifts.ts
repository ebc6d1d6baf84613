import { dayNames, minutesOfDay, toDate } from '#records';
import { type ShiftEntry, spanOf, timeOn } from '#records/roster';
import { rich, whileShown } from '#ui';
import { writeDay, writeRecord } from './record-writes';
import type { RosterPage } from './roster.page';
import type { RosterMember } from './rules/members';
import { inOrderOfStart, memoOf, replacingShift, shiftsWith, withShift } from './rules/shift-changes';
import { NOT_A_TIME, SAME_TIMES, shiftText, shiftTimeText, typedTime, wrongCharacters } from './rules/typed-time';
import { type ListedRecord, recordOfDay } from './rules/week';

const NOT_ADDED = 'The shift was not added.';

export async function timeManage(page: RosterPage, member: RosterMember, date: Date) {
  if (!page.viewer.plans) return;
  if (page.copiedRoster) return page.addCopiedRoster(member, date);
  const { attendedDate, finishedDate } = recordOfDay(page.attenderList, member.uid, date) ?? {};
  const setHours = { text: 'Set Worked Hours', cssClass: attendedDate ? 'tertiary' : 'danger' } as const;
  const chosen = await page.ask(messages =>
    messages.sheet({
      header: `${dayNames[date.getDay()]} / ${member.name}`,
      buttons: ['Add New Shift', 'Type New Shift', ...(attendedDate && finishedDate ? [] : [setHours]), 'Cancel'],
    }),
  );
  if (chosen === 'Add New Shift') await page.addhours(member, date);
  if (chosen === 'Type New Shift') await page.typeshift(member, date);
  if (chosen === 'Set Worked Hours') await page.typeWorkedHours(member, date);
}

function gettimepickerarray() {
  const options = Array.from({ length: 48 }, (_, half) => ({ text: shiftTimeText(half * 30), value: half * 30 }));
  return [
    { label: 'start', options, selected: options[23].value, suffix: '~' },
    { label: 'end', options, selected: options[29].value },
  ] as const;
}

export async function addhours(page: RosterPage, member: RosterMember, date: Date) {
  const picked = await page.ask(messages => messages.pick({ columns: gettimepickerarray(), ok: 'Ok' }));
  if (!picked) return;
  const shift = { time: shiftText(picked[0].value, picked[1].value) };
  await writeDay(page, member, date, NOT_ADDED, stored => withShift(stored, shift, spanOf(page.shopdata, shift, date)!));
}

export async function typeshift(page: RosterPage, member: RosterMember, date: Date) {
  const answer = await page.ask(messages =>
    messages.form({
      header: 'Type New Shift',
      message: rich`Please enter 24-hour format such as <br>00:00, 22:30, 0000, 2230`,
      fields: {
        start: { placeholder: 'Shift start', attributes: { inputmode: 'numeric' } },
        end: { placeholder: 'Shift end', attributes: { inputmode: 'numeric' } },
        memo: { placeholder: 'Memo (max 20 letters)' },
      },
      buttons: ['Cancel', 'Done'],
      check: ({ start, end }) => {
        const [from, to] = [typedTime(start), typedTime(end)];
        return from === undefined || to === undefined ? (wrongCharacters(start, end) ?? NOT_A_TIME) : from !== to || SAME_TIMES;
      },
    }),
  );
  if (!answer) return;
  const { start, end, memo } = answer.values;
  const shift = { memo: memoOf(memo), time: shiftText(typedTime(start)!, typedTime(end)!) };
  await writeDay(page, member, date, NOT_ADDED, stored => ({
    ...withShift(stored, shift, spanOf(page.shopdata, shift, date)!),
    ...(stored && { rosterArr: inOrderOfStart(page.shopdata, shiftsWith(stored, shift), date) }),
  }));
}

export async function editRoster(page: RosterPage, record: ListedRecord, shift: ShiftEntry) {
  if (!page.viewer.plans) return;
  const chosen = await page.ask(messages =>
    messages.sheet({
      header: 'Edit shift',
      subHeader: [record.name, shift.time, shift.memo].filter(Boolean).join(' / '),
      buttons: ['Copy', 'Memo', { text: 'Delete', role: 'destructive' }, 'Cancel'],
    }),
  );
  if (chosen === 'Copy') void page.floatCopiedRoster(shift);
  if (chosen === 'Memo') await page.addShiftNote(record, shift);
  if (chosen === 'Delete') await deleteShift(page, record, shift);
}

function deleteShift(page: RosterPage, { id }: ListedRecord, shift: ShiftEntry) {
  return writeRecord(
    page,
    id,
    'The shift was not deleted.',
    stored => {
      const rosterArr = replacingShift(stored, shift, () => []);
      if (!rosterArr || rosterArr.length) return rosterArr && { rosterArr };
      const rosterStart = toDate(stored.attendedDate);
      return rosterStart ? { rosterArr, rosterStart } : 'delete';
    },
    { mayBeGone: true },
  );
}

export async function addShiftNote(page: RosterPage, { id }: ListedRecord, shift: ShiftEntry) {
  const answer = await page.ask(messages =>
    messages.form({
      header: shift.memo ? 'Edit memo' : 'Enter memo',
      message: '(e.g. role, part, notice, ...)',
      fields: { memo: { placeholder: 'max 20 letters', value: shift.memo } },
      buttons: ['Cancel', 'Clear', 'Confirm'],
    }),
  );
  const memo = answer?.button === 'Confirm' ? memoOf(answer.values.memo) : undefined;
  if (!answer || memo === shift.memo) return;
  await writeRecord(page, id, 'The memo was not saved.', stored => {
    const rosterArr = replacingShift(stored, shift, found => [{ ...found, memo }]);
    return rosterArr && { rosterArr };
  });
}

/** The copy lasts as long as its notice, so no tap pastes unannounced. */
export async function floatCopiedRoster(page: RosterPage, shift: ShiftEntry) {
  const copied = (page.copiedRoster = { ...shift });
  const notice = page.messages.toast('Touch a cell to paste', { position: 'top', duration: 0, button: 'Close' });
  await whileShown(page.held, 'paste', notice).closed;
  if (page.copiedRoster === copied) page.copiedRoster = undefined;
}

export async function addCopiedRoster(page: RosterPage, member: RosterMember, date: Date) {
  const shift = page.copiedRoster;
  // Dropped at once: a double tap must not paste twice.
  page.copiedRoster = undefined;
  page.held.release('paste');
  if (!shift || !spanOf(page.shopdata, shift, date)) return;
  const [start, end] = shift.time.split('~').map(text => timeOn(page.shopdata, date, minutesOfDay(text)));
  await writeDay(page, member, date, NOT_ADDED, stored =>
    stored ? withShift(stored, shift, { start, end }) : { rosterArr: [shift], rosterStart: start },
  );
}
