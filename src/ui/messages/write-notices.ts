import { errorCode, HttpError, isUnreachable, type WriteOutcome } from '#platform';
import type { Messages } from './messages';
import { isFetchFailure } from './reload';
import { hadTooManyTries } from './too-many-tries';

/** What did not happen, and why as far as it is known: "The item was not saved. Check the connection and try again." */
export function tellFailure(messages: Messages, whatFailed: string, error: unknown) {
  failureNotice(messages, whatFailed, error);
}

/** The same, for a screen that takes it away at the next try: beside a success, it would have guests order again. */
export function failureNotice(messages: Messages, whatFailed: string, error: unknown) {
  console.warn(whatFailed, error);
  return messages.toast(`${whatFailed} ${reasonOf(error)}`, { color: 'danger', duration: 5000 });
}

/** Without a word, a screen that still shows the old state would look like a lost save. `ifStored` is said otherwise. */
export function tellIfQueued(messages: Messages, outcome: WriteOutcome, ifStored?: string) {
  if (outcome === 'queued') messages.toast('Saved on this device. It will be sent when the connection is back.');
  else if (ifStored) messages.toast(ifStored);
}

function reasonOf(error: unknown): string {
  if (isUnreachable(error)) return 'Check the connection and try again.';
  if (isFetchFailure(error)) return 'Check the connection and open the app again.';
  // Functions say why, and so does whatever was one too many.
  if ((error instanceof HttpError && error.status === 403) || errorCode(error) === 'functions/permission-denied' || hadTooManyTries(error))
    return (error as Error).message;
  if (errorCode(error) === 'not-found') return 'It has been deleted on another device.';
  if (errorCode(error) === 'permission-denied') return 'The server refused the change.';
  return 'Please try again.';
}
