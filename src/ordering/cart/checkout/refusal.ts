import { HttpError } from '#platform';
import type { OrderRefusal } from '#records/sale';
import { hadTooManyTries } from '#ui';

/** The refusal in a function's failure, if it is one. */
export function refusalIn(error: unknown): OrderRefusal | undefined {
  if (hadTooManyTries(error)) return { reason: 'tooManyTries' };
  return error instanceof HttpError ? (error.body as { error?: { refusal?: OrderRefusal } } | undefined)?.error?.refusal : undefined;
}
