import { HttpError } from '#platform';
import type { OrderRefusal } from '#records/sale';

/** The refusal in a function's failure, if it is one. */
export function refusalIn(error: unknown): OrderRefusal | undefined {
  return error instanceof HttpError ? (error.body as { error?: { refusal?: OrderRefusal } } | undefined)?.error?.refusal : undefined;
}
