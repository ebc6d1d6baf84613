import { errorCode, HttpError } from '#platform';
import { TOO_MANY_TRIES } from '#records';

export { TOO_MANY_TRIES };

/** A write that is one too many is refused like any other, but for its words. */
export const hadTooManyTries = (error: unknown) =>
  errorCode(error) === 'functions/resource-exhausted' ||
  (error instanceof HttpError && error.status === 429) ||
  (errorCode(error) === 'permission-denied' && !!(error as Partial<Error>).message?.includes(TOO_MANY_TRIES));
