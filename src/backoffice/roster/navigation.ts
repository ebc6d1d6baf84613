/*
 * Moves the roster between days and weeks, by single steps, by a picked date or by a new start
 * day. Each function changes the page it is given.
 */
import type { StorageKey } from '#platform';
import { dayNames } from '#records';
import { datepickerModal, isoDate } from '#ui/datepicker';
import type { RosterPage } from './roster.page';

export const START_DAY: StorageKey<number> = { name: 'startDay_roster' };

/**
 * From column 6, a step forward gives 7: next week, column (7 + 7) % 7 = 0. From 0, a step back
 * gives -1: last week, column 6.
 */
export function stepDay(page: RosterPage, step: 1 | -1) {
  const column = page.viewOneday + step;
  if (column < 0) page.lastweek();
  if (column > 6) page.nextweek();
  page.viewOneday = (column + 7) % 7;
}

export async function pickDate(page: RosterPage) {
  const { today } = page;
  const { data } = await page.dialogs.open(page.held, datepickerModal, {
    shown: isoDate(page.referenceDate),
    today: isoDate(today),
    earliest: '2020-01-01',
    latest: `${today.getFullYear() + 1}-12-31`,
    wheels: true,
  });
  // With the time added, the text is read as local midnight; a bare date would be read as UTC.
  if (data) await page.dateSelected(new Date(`${data}T00:00`));
}

export async function selectStartDay(page: RosterPage) {
  const options = dayNames.map((label, value) => ({ label, value, checked: value === page.startDay }));
  const chosen = await page.ask(messages => messages.choose({ header: 'Select start day', options, ok: 'Confirm' }));
  // Compared with undefined because 0 is a valid start day.
  if (chosen === undefined || chosen === page.startDay) return;
  page.startDay = chosen;
  page.storage.save(START_DAY, chosen);
  page.showWeekOf(page.referenceDate);
}
