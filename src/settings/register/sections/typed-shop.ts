import type { Database, Doc } from '#platform';
import { isDocumentId, type Shop, shopPath } from '#records';
import { type Messages, tellFailure } from '#ui';

/** The shop whose key somebody has typed. Unless nothing was typed, they are told why there is none. */
export async function readTypedShop(db: Database, messages: Messages, typed: string | undefined): Promise<Doc<Shop> | undefined> {
  const id = typed?.trim();
  if (!id) return undefined;
  try {
    const data = isDocumentId(id) && (await db.get(shopPath(id)));
    if (data) return { id, data };
    messages.toast('Wrong shopkey');
  } catch (error) {
    tellFailure(messages, 'The shop was not looked up.', error);
  }
  return undefined;
}
