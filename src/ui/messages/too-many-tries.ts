import { errorCode, HttpError } from '#platform';

/** For guests. One of them can use up what is allowed to all phones on a café's Wi-Fi, and this is what gets the others through. */
export const TOO_MANY_TRIES =
  'There were too many tries from this network. Please switch off the Wi-Fi and try again with mobile data, or ask our staff.';

export const hadTooManyTries = (error: unknown) =>
  errorCode(error) === 'functions/resource-exhausted' || (error instanceof HttpError && error.status === 429);
