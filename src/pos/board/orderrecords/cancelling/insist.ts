import { type Database, errorCode, within } from '#platform';
import type { Messages } from '#ui';

export const PATIENCE_MS = 20_000;

/** The function has said no, and why. Asking again at once would change nothing. */
const REFUSALS = ['functions/permission-denied', 'functions/not-found', 'functions/failed-precondition'];

export const isRefusal = (error: unknown) => REFUSALS.includes(errorCode(error) ?? '');

interface Failure {
  header: string;
  message: string;
}

/**
 * Sends a request that is safe to repeat, until it succeeds or staff give up; then it answers nothing.
 * The question outlasts the board, because somebody is waiting for what has failed.
 */
export async function insist<Answer>(db: Database, messages: Messages, request: () => Promise<Answer>, failure: Failure) {
  // The function goes by the stored order, so a cancellation that is still queued must get there first.
  const attempt = async () => {
    if (db.offline) throw new Error('There is no connection.');
    await within(PATIENCE_MS, db.delivered());
    return within(PATIENCE_MS, request());
  };
  do {
    try {
      return await messages.while(attempt, 'Processing', { spinner: 'circles' });
    } catch (error) {
      console.warn(failure.header, error);
      if (isRefusal(error)) {
        const { message } = error as Error;
        await messages.alert({ header: failure.header, message, cssClass: 'red', buttons: ['Close'] });
        return undefined;
      }
    }
  } while (await messages.confirm({ ...failure, cssClass: 'red', backdropDismiss: false, cancel: 'Close', ok: 'Try again' }));
  return undefined;
}
