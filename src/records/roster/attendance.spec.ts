import { expect, it } from 'vitest';
import { stamp } from '#testing/records';
import { scanStep, type WorkDay } from './attendance';

const at = (day: number, time: string) => new Date(`2026-03-0${day}T${time}`);
const some = stamp(at(1, '09:00'));
const states = { planned: {}, open: { attendedDate: some }, done: { attendedDate: some, finishedDate: some } };
const days = { yesterday: 3, today: 4, tomorrow: 5 };
const shifts = { day: 'AM 9:00 ~ PM 5:00', night: 'PM 11:30 ~ AM 6:00', midnight: 'AM 0:00 ~ AM 8:00' };

function workDay(text: string): WorkDay {
  const [day, state, shift = 'day'] = text.split(' ') as [keyof typeof days, keyof typeof states, (keyof typeof shifts)?];
  return { id: text, day: at(days[day], '09:00'), rosterArr: [shifts[shift]], ...states[state] };
}

it.each([
  ['09:00', [], 'add'],
  ['09:00', ['today planned'], 'start today planned'],
  ['17:00', ['today open'], 'finish today open'],
  ['17:00', ['today done'], 'overwrite today done'],
  ['06:59', ['yesterday open'], 'unfinished yesterday open'],
  ['07:00', ['yesterday open'], 'add'],
  ['05:30', ['yesterday done'], 'nothing'],
  ['05:30', ['today planned', 'yesterday done'], 'start today planned'],
  ['09:00', ['yesterday done', 'yesterday done'], 'nothing'],
  ['05:30', ['today planned', 'yesterday open'], 'unfinished yesterday open'],
  ['05:30', ['today done', 'yesterday open'], 'nothing'],
  ['07:00', ['today planned', 'yesterday open'], 'start today planned'],
  ['06:30', ['yesterday planned'], 'add'],
  ['06:30', ['today planned', 'yesterday planned'], 'start today planned'],
  ['00:10', ['today planned', 'yesterday planned night'], 'start yesterday planned night'],
  ['06:30', ['yesterday planned night'], 'add'],
  ['07:05', ['yesterday open night'], 'unfinished yesterday open night'],
  ['07:05', ['today planned night', 'yesterday open night'], 'unfinished yesterday open night'],
  ['07:05', ['today open', 'yesterday open night'], 'finish today open'],
  ['09:00', ['yesterday open night'], 'add'],
  ['23:55', ['tomorrow planned midnight', 'today done midnight'], 'start tomorrow planned midnight'],
  ['23:55', ['tomorrow planned midnight', 'today open'], 'finish today open'],
  ['23:55', ['tomorrow planned'], 'add'],
])('takes a scan at %s with %j, where the day turns at 4, as: %s', (time, records, expected) => {
  const next = scanStep(records.map(workDay), at(4, time), { resettime: 4 });
  expect('record' in next ? `${next.step} ${next.record.id}` : next.step).toBe(expected);
});
