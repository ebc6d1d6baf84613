// Days and weeks go by the device's calendar, never by milliseconds: two days a year do not have 24 hours.
import { addDays } from '#records';

export const sevenDaysFrom = (first: Date) => Array.from({ length: 7 }, (_, at) => addDays(first, at));
