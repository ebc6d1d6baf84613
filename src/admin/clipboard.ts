/*
 * Copies a text through the shell and reports success or failure as a message, so callers need no
 * catch.
 */
import type { Shell } from '#platform';
import { type Messages, tellFailure } from '#ui';

export async function copyClipboard(shell: Shell, messages: Messages, text: string, message = `Copied on clipboard. ${text}`) {
  try {
    await shell.outside.copy(text);
    messages.toast(message);
  } catch (error) {
    tellFailure(messages, 'Nothing was copied.', error);
  }
}
