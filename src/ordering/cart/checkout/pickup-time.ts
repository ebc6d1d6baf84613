import { addDays, dayNames, type OpenHoursDay, twoDigits } from '#records';
import type { PickerColumn } from '#ui';

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
const FIRST_HOUR = 11;
const END_HOUR = 23;

type Option<Value> = { text: string; value: Value };

export interface PickupTime {
  /** "Today, 1:30 pm" */
  text: string;
  /** Milliseconds. */
  value: number;
}

const dayText = (day: Date) => `${dayNames[day.getDay()]} ${day.getDate()} ${MONTHS[day.getMonth()]}`;
const clockText = (hour: number, minute: number) => `${hour % 12 || 12}:${twoDigits(minute)} ${hour < 12 ? 'am' : 'pm'}`;

/** Every half hour from `first` up to `end`, and the position of the one with the text `chosen`. */
export function settime(first: number, end: number, chosen?: string): [options: Option<string>[], selected: number] {
  const options = Array.from({ length: (end - first) * 2 }, (_, half) => {
    const [hour, minute] = [first + Math.floor(half / 2), (half % 2) * 30];
    return { text: clockText(hour, minute), value: `${hour}:${twoDigits(minute)}` };
  });
  const selected = options.findIndex(({ text }) => text === chosen);
  return [options, Math.max(selected, 0)];
}

/** The picker's columns, open on the time chosen before. Without the days on which the shop is closed, unless it always is. */
export function getdatepickarray(
  now: Date,
  chosen?: PickupTime,
  openhours: readonly OpenHoursDay[] = [],
): [PickerColumn<number>, PickerColumn<string>] {
  const [chosenDay, chosenTime] = chosen?.text.split(', ') ?? [];
  const week = Array.from({ length: 7 }, (_, ahead) => addDays(now, ahead));
  const open = week.filter(day => openhours[day.getDay()]?.text !== 'Closed');
  const days = (open.length ? open : week).map(day => ({ text: day === week[0] ? 'Today' : dayText(day), value: day.getTime() }));
  const [times, selected] = settime(FIRST_HOUR, END_HOUR, chosenTime);
  return [
    { label: 'date', options: days, selected: days.find(({ text }) => text === chosenDay)?.value },
    { label: 'time', options: times, selected: times[selected].value },
  ];
}

export function pickupTimeOf(day: Option<number>, time: Option<string>): PickupTime {
  const [hour, minute] = time.value.split(':').map(Number);
  return { text: `${day.text}, ${time.text}`, value: new Date(day.value).setHours(hour, minute, 0, 0) };
}

/** With its date, since a docket may be read on another day. */
export function pickupNote({ value }: PickupTime) {
  const time = new Date(value);
  return `Pick up: ${dayText(time)}, ${clockText(time.getHours(), time.getMinutes())}`;
}
