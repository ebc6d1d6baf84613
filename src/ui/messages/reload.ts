export const NOT_OPENED = 'This screen could not be opened. Check the connection and try again.';

/**
 * Some browsers never ask again for a script that they once failed to fetch, so only a new start is sure to help.
 * Without a connection that would end on the browser's error page: then nothing happens, and the answer is false.
 */
export async function reloadApp(address?: string): Promise<boolean> {
  const answer = await fetch(document.baseURI, { method: 'HEAD', cache: 'no-store' }).catch(() => undefined);
  if (!answer?.ok) return false;
  if (address) location.assign(address);
  else location.reload();
  return true;
}

/** Each browser has its own words for a script that it could not fetch. */
export const isFetchFailure = (error: unknown) => error instanceof TypeError && /imported module|module script/.test(error.message);
