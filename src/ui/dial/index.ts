import type { Shell } from '#platform';
import { dialNumber } from '#records';
import type { Messages } from '..';

/** Opens the phone's dialler, or with `sms` its messages. A browser cannot, and shows the number instead. */
export function dial({ shell, messages }: { shell: Shell; messages: Messages }, contact: string | null | undefined, sms = false) {
  const number = dialNumber(contact);
  if (!/\d/.test(number)) messages.toast(`No contact number found. [${contact ?? ''}]`);
  else if (shell.native) void shell.outside.openInSystem(`${sms ? 'sms' : 'tel'}:${number}`);
  else messages.toast(`Contact No: ${number}`, { duration: 4000 });
}
