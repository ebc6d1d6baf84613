/*
 * Loads the shops whose status is open, sorts them by name and asks the user to pick one, with
 * `current` ticked. A failed load is reported and gives undefined, without a question.
 */
import type { Database, Doc } from '#platform';
import { type Shop, shopsPath, ShopStatus } from '#records';
import { type Messages, tellFailure } from '#ui';
import type { BoardScreen } from '../board-screen';

/** One of the open shops, or one without a key for all of them. */
export async function chooseShop(db: Database, messages: Messages, screen: BoardScreen, current: string) {
  let shoplist: Doc<Shop>[];
  try {
    const open = db.list({ collection: shopsPath, where: [['status', '==', ShopStatus.open]] });
    shoplist = await screen.heldInView.latest('shop list', open);
  } catch (error) {
    tellFailure(messages, 'The shops were not loaded.', error);
    return undefined;
  }
  // A shop without a name goes by its id, both in the sorting and on its label.
  const shops = shoplist.map(({ id, data }) => ({ shopkey: id, name: data.name ?? id })).sort((a, b) => a.name.localeCompare(b.name));
  const options = [{ shopkey: '', name: '' }, ...shops].map(shop => ({
    label: shop.name || 'No filter',
    value: shop,
    checked: shop.shopkey === current,
  }));
  return screen.ask('shop filter', () => messages.choose({ options }));
}
