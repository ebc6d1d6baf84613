export const NOT_OPENED = 'This screen could not be opened. Check the connection and try again.';

/** A screen waits for this, and must not be loaded anew once somebody works on it. */
const ANSWER_WITHIN_MS = 5000;

/**
 * Some browsers never ask again for a script that they once failed to fetch, so only a new start is sure to help.
 * Without a connection that would end on the browser's error page: then nothing happens, and the answer is false.
 */
export async function reloadApp(address?: string): Promise<boolean> {
  const answer = await fetch(document.baseURI, { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(ANSWER_WITHIN_MS) }).catch(
    () => undefined,
  );
  if (!answer?.ok) return false;
  if (address) location.assign(address);
  else location.reload();
  return true;
}

/** Each browser has its own words for a script that it could not fetch. */
export const isFetchFailure = (error: unknown) => error instanceof TypeError && /imported module|module script/.test(error.message);
