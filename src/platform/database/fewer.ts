/** The cloud reads so much at once, and anybody can store large documents. `read` is asked for fewer until they are not too much. */
export async function readFewer<Result>(size: number, read: (size: number) => Promise<Result>): Promise<{ result: Result; size: number }> {
  try {
    return { result: await read(size), size };
  } catch (error) {
    if (size === 1 || (error as { code?: string }).code !== 'failed-precondition') throw error;
    return readFewer(Math.ceil(size / 8), read);
  }
}
