import { dateAfter, momentOf, twoDigits } from '#records';
import type { TimeToSend } from '#records/campaign';
import { datepickerModal } from '#ui/datepicker';
import { todayIn } from '../../shop-time';
import type { SmsPage } from '../sms.page';
import type { Draft } from './draft';

const HOURS = Array.from({ length: 10 }, (_, at) => `${twoDigits(9 + at)}:00`);
const MOST_DAYS_AHEAD = 730;

export const PAST_DATE = { header: 'Invalid Date Selected', text: 'The selected date is before the current date.' };

export const reservedDateOf = ({ sendAt }: Draft, timeZoneId: string) => (sendAt ? momentOf({ timeZoneId }, sendAt) : undefined);

export function isPast(draft: Draft, timeZone: string): boolean {
  const reservedDate = reservedDateOf(draft, timeZone);
  return !!reservedDate && reservedDate < new Date();
}

export async function noticeReservedTimezone(page: SmsPage, draft: Draft, choice: TimeToSend) {
  draft.timeToSendSelectedSegment = choice;
  if (choice === 'sendLater') await page.tell({ header: 'Notice', text: 'Reserved text messages are sent based on store time.' });
}

export async function checkSendLaterDate(page: SmsPage, draft: Draft) {
  const today = todayIn(page.timeZone);
  const days = { shown: draft.sendLaterDate || today, today, latest: dateAfter(today, MOST_DAYS_AHEAD) };
  const { data: date } = await page.dialogs.open(page.held, datepickerModal, days);
  if (!date) return;
  draft.sendLaterDate = date < today ? '' : date;
  if (date < today) await page.tell(PAST_DATE);
}

export async function checkSendLaterTime(page: SmsPage, draft: Draft) {
  const options = HOURS.map(hour => ({ label: hour, value: hour, checked: hour === draft.sendLaterTime }));
  const hour = await page.ask(messages => messages.choose({ header: 'Select Time', options }));
  if (!hour) return;
  draft.sendLaterTime = hour;
  if (!isPast(draft, page.timeZone)) return;
  draft.sendLaterTime = '';
  await page.tell({ header: 'Invalid Time Selected', text: 'The selected time is before the current time.' });
}
