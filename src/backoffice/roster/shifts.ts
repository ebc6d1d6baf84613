import { dayNames, minutesOfDay, toDate } from '#records';
import { type ShiftEntry, spanOf, timeOn } from '#records/roster';
import { rich, whileShown } from '#ui';
import type { RosterMember } from './rules/members';
import { inOrderOfStart, memoOf, replacingShift, shiftsWith, withShift } from './rules/shift-changes';
import { NOT_A_TIME, SAME_TIMES, shiftText, shiftTimeText, typedTime, wrongCharacters } from './rules/typed-time';
import { type ListedRecord, recordOfDay } from './rules/week';
import type { RosterSession } from './session';
import type { WeekRecords } from './week-records';
import type { WorkedHours } from './worked-hours';

const NOT_ADDED = 'The shift was not added.';

function gettimepickerarray() {
  const options = Array.from({ length: 48 }, (_, half) => ({ text: shiftTimeText(half * 30), value: half * 30 }));
  return [
    { label: 'start', options, selected: options[23].value, suffix: '~' },
    { label: 'end', options, selected: options[29].value },
  ] as const;
}

/** Plans the members' shifts, and copies them. */
export class Shifts {
  copiedRoster?: ShiftEntry;

  constructor(
    private readonly session: RosterSession,
    private readonly records: WeekRecords,
    private readonly workedHours: WorkedHours,
  ) {}

  async timeManage(member: RosterMember, date: Date) {
    if (!this.session.viewer.plans) return;
    if (this.copiedRoster) return this.addCopiedRoster(member, date);
    const { attendedDate, finishedDate } = recordOfDay(this.records.attenderList, member.uid, date) ?? {};
    const setHours = { text: 'Set Worked Hours', cssClass: attendedDate ? 'tertiary' : 'danger' } as const;
    const chosen = await this.session.ask(messages =>
      messages.sheet({
        header: `${dayNames[date.getDay()]} / ${member.name}`,
        buttons: ['Add New Shift', 'Type New Shift', ...(attendedDate && finishedDate ? [] : [setHours]), 'Cancel'],
      }),
    );
    if (chosen === 'Add New Shift') await this.addhours(member, date);
    if (chosen === 'Type New Shift') await this.typeshift(member, date);
    if (chosen === 'Set Worked Hours') await this.workedHours.typeWorkedHours(member, date);
  }

  async addhours(member: RosterMember, date: Date) {
    const picked = await this.session.ask(messages => messages.pick({ columns: gettimepickerarray(), ok: 'Ok' }));
    if (!picked) return;
    const shift = { time: shiftText(picked[0].value, picked[1].value) };
    await this.records.writeDay(member, date, NOT_ADDED, stored => withShift(stored, shift, spanOf(this.session.shopdata, shift, date)!));
  }

  async typeshift(member: RosterMember, date: Date) {
    const answer = await this.session.ask(messages =>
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
    await this.records.writeDay(member, date, NOT_ADDED, stored => ({
      ...withShift(stored, shift, spanOf(this.session.shopdata, shift, date)!),
      ...(stored && { rosterArr: inOrderOfStart(this.session.shopdata, shiftsWith(stored, shift), date) }),
    }));
  }

  async editRoster(record: ListedRecord, shift: ShiftEntry) {
    if (!this.session.viewer.plans) return;
    const chosen = await this.session.ask(messages =>
      messages.sheet({
        header: 'Edit shift',
        subHeader: [record.name, shift.time, shift.memo].filter(Boolean).join(' / '),
        buttons: ['Copy', 'Memo', { text: 'Delete', role: 'destructive' }, 'Cancel'],
      }),
    );
    if (chosen === 'Copy') void this.floatCopiedRoster(shift);
    if (chosen === 'Memo') await this.addShiftNote(record, shift);
    if (chosen === 'Delete') await this.deleteShift(record, shift);
  }

  private deleteShift({ id }: ListedRecord, shift: ShiftEntry) {
    return this.records.writeRecord(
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

  async addShiftNote({ id }: ListedRecord, shift: ShiftEntry) {
    const answer = await this.session.ask(messages =>
      messages.form({
        header: shift.memo ? 'Edit memo' : 'Enter memo',
        message: '(e.g. role, part, notice, ...)',
        fields: { memo: { placeholder: 'max 20 letters', value: shift.memo } },
        buttons: ['Cancel', 'Clear', 'Confirm'],
      }),
    );
    const memo = answer?.button === 'Confirm' ? memoOf(answer.values.memo) : undefined;
    if (!answer || memo === shift.memo) return;
    await this.records.writeRecord(id, 'The memo was not saved.', stored => {
      const rosterArr = replacingShift(stored, shift, found => [{ ...found, memo }]);
      return rosterArr && { rosterArr };
    });
  }

  /** The copy lasts as long as its notice, so no tap pastes unannounced. */
  async floatCopiedRoster(shift: ShiftEntry) {
    const copied = (this.copiedRoster = { ...shift });
    const notice = this.session.messages.toast('Touch a cell to paste', { position: 'top', duration: 0, button: 'Close' });
    await whileShown(this.session.held, 'paste', notice).closed;
    if (this.copiedRoster === copied) this.copiedRoster = undefined;
  }

  async addCopiedRoster(member: RosterMember, date: Date) {
    const shift = this.copiedRoster;
    // Dropped at once: a double tap must not paste twice.
    this.copiedRoster = undefined;
    this.session.held.release('paste');
    if (!shift || !spanOf(this.session.shopdata, shift, date)) return;
    const [start, end] = shift.time.split('~').map(text => timeOn(this.session.shopdata, date, minutesOfDay(text)));
    await this.records.writeDay(member, date, NOT_ADDED, stored =>
      stored ? withShift(stored, shift, { start, end }) : { rosterArr: [shift], rosterStart: start },
    );
  }
}
