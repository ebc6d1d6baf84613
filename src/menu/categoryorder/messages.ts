import { inject } from '@angular/core';
import { Messages, tellFailure } from '#ui';

/** What the category manager asks and tells. */
export const managerMessages = () => inject(Messages).withDefaults({ toast: { duration: 2500 } });

/** The edits cannot be stored as they stand; its message is for the person at the screen. */
export class InvalidInput extends Error {}

export function reportFailure(messages: Messages, what: string, error: unknown) {
  if (error instanceof InvalidInput) messages.toast(error.message);
  else tellFailure(messages, what, error);
}
