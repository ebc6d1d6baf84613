import {
  dateAfter,
  dayNames,
  localDate,
  openHalfHours,
  type OpenHoursDay,
  shopClock,
  twoDigits,
  type WallClock,
  wallClock,
} from '#records';
import { objectionToTime } from '#records/sale';
import type { PickerColumn } from '#ui';

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

type Option = { text: string; value: string };

export interface PickupTime {
  /** "Today, 1:30 pm" */
  text: string;
  /** Milliseconds. This device's clock then shows the time that was chosen on the shop's. */
  value: number;
}

const dayText = (day: Date) => `${dayNames[day.getDay()]} ${day.getDate()} ${MONTHS[day.getMonth()]}`;
const clockText = (hour: number, minute: number) => `${hour % 12 || 12}:${twoDigits(minute)} ${hour < 12 ? 'am' : 'pm'}`;

/** Every half hour at which the shop is open on some day. */
export const settime = (openhours: readonly OpenHoursDay[]): Option[] =>
  openHalfHours(openhours).map(value => {
    const [hour, minute] = value.split(':').map(Number);
    return { text: clockText(hour, minute), value };
  });

/** The picker's columns, open on the time chosen before, or else on the next that there is. Without the days on which none is left. */
export function getdatepickarray(
  now: WallClock,
  chosen?: PickupTime,
  openhours: readonly OpenHoursDay[] = [],
): [PickerColumn<string>, PickerColumn<string>] {
  const [today] = now.text.split('T');
  const times = settime(openhours);
  const timesOn = (day: string) => times.filter(({ value }) => !objectionToTime({ openhours }, wallClock(`${day}T${value}`), now));
  const days = Array.from({ length: 7 }, (_, ahead) => dateAfter(today, ahead))
    .filter(day => timesOn(day).length)
    .map(day => ({ text: day === today ? 'Today' : dayText(localDate(wallClock(`${day}T00:00`))), value: day }));

  const [chosenDay, chosenTime] = chosen ? wantedAt(chosen).split('T') : [];
  const selected = (days.find(({ value }) => value === chosenDay) ?? days.at(0))?.value;
  const offered = selected ? timesOn(selected) : [];
  return [
    { label: 'date', options: days, selected },
    { label: 'time', options: times, selected: (offered.find(({ value }) => value === chosenTime) ?? offered.at(0))?.value },
  ];
}

export const pickupTimeOf = (day: Option, time: Option): PickupTime => ({
  text: `${day.text}, ${time.text}`,
  value: Number(localDate(wallClock(`${day.value}T${time.value}`))),
});

/** "2026-03-04T18:30" */
export const wantedAt = ({ value }: PickupTime) => shopClock({}, new Date(value)).text.slice(0, 16);

/** With its date, since a docket may be read on another day. */
export function pickupNote({ value }: PickupTime) {
  const time = new Date(value);
  return `Pick up: ${dayText(time)}, ${clockText(time.getHours(), time.getMinutes())}`;
}
