import type { Database, WriteOutcome } from '#platform';
import { type Changes, type Shop, shopPath } from '#records';
import { type Messages, tellFailure } from '#ui';

interface AtShop {
  db: Database;
  messages: Messages;
  shopkey: string;
}

/** The board's fields follow by themselves, also back again. A refusal is told, beginning with `what`, and gives nothing. */
export async function changeShop(
  { db, messages, shopkey }: AtShop,
  changes: Changes<Shop>,
  what: string,
): Promise<WriteOutcome | undefined> {
  try {
    return await db.update(shopPath(shopkey), changes);
  } catch (error) {
    tellFailure(messages, `${what} was not saved.`, error);
    return undefined;
  }
}
