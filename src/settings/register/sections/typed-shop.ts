import type { Doc } from '#platform';
import { isDocumentId, type Shop, shopPath } from '#records';
import { tellFailure } from '#ui';
import type { RegisterPage } from '../register.page';

/** The shop whose key somebody has typed. Unless nothing was typed, they are told why there is none. */
export async function readTypedShop(page: RegisterPage, typed: string | undefined): Promise<Doc<Shop> | undefined> {
  const id = typed?.trim();
  if (!id) return undefined;
  try {
    const data = isDocumentId(id) && (await page.db.get(shopPath(id)));
    if (data) return { id, data };
    page.presentToast('Wrong shopkey');
  } catch (error) {
    tellFailure(page.messages, 'The shop was not looked up.', error);
  }
  return undefined;
}
