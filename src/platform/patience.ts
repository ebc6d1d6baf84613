/** The outcome of `work`, or a failure once `ms` have passed without one. */
export function within<T>(ms: number, work: Promise<T>, complaint = 'There is no answer.'): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const silence = new Promise<never>((_, reject) => (timer = setTimeout(() => reject(new Error(complaint)), ms)));
  return Promise.race([work, silence]).finally(() => clearTimeout(timer));
}
