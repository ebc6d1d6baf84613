import { mainTextOf } from '#records/campaign';
import type { Choice } from '#ui';
import type { SmsPage } from '../sms.page';
import type { Draft } from './draft';

const LABEL_LENGTH = 20;
const savedAndConfirmedMessageOptions = { header: 'Select a message', message: 'It will be overwritten your current message.' };

/** Puts the text of an earlier campaign in place of the typed one. */
export async function takeUsedMessage(page: SmsPage, draft: Draft) {
  const options: Choice<string | undefined>[] = page.savedAndConfirmedMessage.map(({ message = '' }) => ({
    label: message.slice(0, LABEL_LENGTH),
    value: message,
  }));
  if (!options.length) options.push({ label: 'no saved message', value: undefined, disabled: true });
  const selectedMessage = await page.ask(messages => messages.choose({ ...savedAndConfirmedMessageOptions, options }));
  if (selectedMessage !== undefined) draft.validMessageLength(mainTextOf(selectedMessage));
}
