import { errorCode } from './database';

/** The cloud reads so much at once, and anybody can place large orders. `read` is asked for fewer documents until they are not too many. */
export async function readFewer<Result>(size: number, read: (size: number) => Promise<Result>): Promise<{ result: Result; size: number }> {
  try {
    return { result: await read(size), size };
  } catch (error) {
    if (size === 1 || errorCode(error) !== 'failed-precondition') throw error;
    return readFewer(Math.ceil(size / 8), read);
  }
}
