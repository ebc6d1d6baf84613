/** The outcome of `work`, or a failure once `ms` have passed without one. */
export function within<T>(ms: number, work: Promise<T>, complaint = 'There is no answer.'): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const silence = new Promise<never>((_, reject) => (timer = setTimeout(() => reject(new Error(complaint)), ms)));
  return Promise.race([work, silence]).finally(() => clearTimeout(timer));
}

/** How long a screen waits for the server before it goes on without it. */
export const PATIENCE_MS = 5000;

/** The outcome of `work`, or nothing when a screen has waited long enough. The work may still be done later. */
export function unlessSilent<T>(work: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout>;
  const silence = new Promise<undefined>(resolve => (timer = setTimeout(() => resolve(undefined), PATIENCE_MS)));
  return Promise.race([work, silence]).finally(() => clearTimeout(timer));
}

/** Whether there is a server, whatever it says. */
export const answers = (origin: string) =>
  fetch(origin, { method: 'HEAD', mode: 'no-cors', cache: 'no-store', signal: AbortSignal.timeout(PATIENCE_MS) }).then(
    () => true,
    () => false,
  );
