import { errorCode, isUnreachable } from '#platform';

/** What did not happen, and why as far as it is known: "The item was not saved. Check the connection and try again." */
export function failureText(whatFailed: string, error: unknown): string {
  console.warn(whatFailed, error);
  if (isUnreachable(error)) return `${whatFailed} Check the connection and try again.`;
  if (errorCode(error) === 'not-found') return `${whatFailed} It has been deleted on another device.`;
  if (errorCode(error) === 'permission-denied') return `${whatFailed} The server refused the change.`;
  return `${whatFailed} Please try again.`;
}

export const failureToast = { color: 'danger', duration: 5000 };
