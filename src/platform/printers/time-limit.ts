/** The outcome of `work`, or a failure once `ms` have passed without one. */
export function withinTime<T>(ms: number, work: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const silence = new Promise<never>((_, reject) => (timer = setTimeout(() => reject(new Error('The printer does not answer.')), ms)));
  return Promise.race([work, silence]).finally(() => clearTimeout(timer));
}
