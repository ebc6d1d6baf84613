/** The cloud reads only so much at once. Where documents are too large for that, `read` is asked for fewer. */
export async function readFewer<Result>(size: number, read: (size: number) => Promise<Result>): Promise<{ result: Result; size: number }> {
  try {
    return { result: await read(size), size };
  } catch (error) {
    if (size === 1 || (error as { code?: string }).code !== 'failed-precondition') throw error;
    return readFewer(Math.ceil(size / 8), read);
  }
}
