import type { Shell } from '#platform';
import { dialNumber } from '#records';
import { type Messages, tellFailure } from '..';

/** Opens the phone's dialler, or with `sms` its messages. A browser cannot, and shows the number instead. */
export function dial(
  { shell, messages }: { shell: Shell; messages: Messages },
  contact: string | null | undefined,
  { sms = false, withoutNumber = `No contact number found. [${contact ?? ''}]` } = {},
) {
  const number = dialNumber(contact);
  if (!/\d/.test(number)) messages.toast(withoutNumber, { duration: 2500 });
  else if (!shell.native) messages.toast(`Contact No: ${number}`, { duration: 4000 });
  else shell.outside.openInSystem(`${sms ? 'sms' : 'tel'}:${number}`).catch(error => console.warn('No app took the number.', error));
}

/** Opens the mail app. The address was typed by somebody else, and cannot add recipients or a text. */
export function writeMail(shell: Shell, address: string) {
  const link = `mailto:${encodeURIComponent(address).replace('%40', '@')}`;
  shell.outside.openInSystem(link).catch(error => console.warn('No app took the address.', error));
}

export async function copyClipboard(
  { shell, messages }: { shell: Shell; messages: Messages },
  text: string,
  message = `Copied on clipboard. ${text}`,
) {
  try {
    await shell.outside.copy(text);
    messages.toast(message);
  } catch (error) {
    tellFailure(messages, 'Nothing was copied.', error);
  }
}
