import { calcLastOrderTime, shopPath } from '#records';
import { askOnce, tellFailure, tellIfQueued } from '#ui';
import { pickOpeningHours } from '#ui/time-wheels';
import type { AddshopPage } from './addshop.page';
import { typedLastOrder, withRange } from './hours';

export async function addhours(page: AddshopPage, day: number) {
  const entry = page.openhours[day];
  const range = await askOnce(page.held, 'question', () => pickOpeningHours(page.messages, entry.day));
  if (range) entry.text = withRange(entry.text, range);
}

export async function openhourNote(page: AddshopPage, day: number) {
  const entry = page.openhours[day];
  const field = { label: 'Open Note', placeholder: 'Note for open hour', value: entry.memo };
  const memo = await askOnce(page.held, 'question', () =>
    page.messages.prompt({ header: 'Edit note', message: '(dev)', field, ok: 'Confirm' }),
  );
  entry.memo = memo ?? entry.memo;
}

/** Stored at once; a new shop takes it along when it is saved. */
export async function setLastOrderTime(page: AddshopPage) {
  const { messages } = page;
  const field = (label: string, value: number) => ({ label, placeholder: label, value: value || '' });
  const answer = await askOnce(page.held, 'question', () =>
    messages.form({
      header: 'Last Order Time',
      message: 'Set time till when able to order before closing',
      fields: { hours: field('Hour', page.lastorderHour), minutes: field('Min', page.lastorderMin) },
      buttons: ['Cancel', 'Confirm'],
    }),
  );
  if (!answer) return;
  const lastorderTime = typedLastOrder(answer.values.hours, answer.values.minutes);
  try {
    if (page.stored) tellIfQueued(messages, await page.db.update(shopPath(page.shopkey), { lastorderTime }));
    showLastOrderTime(page, lastorderTime);
  } catch (error) {
    tellFailure(messages, 'The last order time was not saved.', error);
  }
}

export function showLastOrderTime(page: AddshopPage, time: number) {
  page.lastorderTime = time;
  ({ hours: page.lastorderHour, minutes: page.lastorderMin } = calcLastOrderTime(time));
}
