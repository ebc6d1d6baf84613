import type { Doc } from '#platform';
import { type Shop, shopsPath, ShopStatus } from '#records';
import { askOnce, tellFailure } from '#ui';
import type { Board } from '../../board';

/** Lets a developer look at another open shop's orders, or at those of all. */
export async function getShoplist(board: Board) {
  if (!board.gv.user?.developer) return board.presentToast('Developer only');
  let shoplist: Doc<Shop>[];
  try {
    shoplist = await board.heldInView.latest(
      'shop list',
      board.db.list({ collection: shopsPath, where: [['status', '==', ShopStatus.open]] }),
    );
  } catch (error) {
    return tellFailure(board.messages, 'The shops were not loaded.', error);
  }
  const shops = shoplist.map(({ id, data }) => ({ shopkey: id, name: data.name ?? id })).sort((a, b) => a.name.localeCompare(b.name));
  const options = [{ shopkey: '', name: '' }, ...shops].map(shop => ({
    label: shop.name || 'No filter',
    value: shop,
    checked: shop.shopkey === (board.shoptofilter ?? board.shopkey),
  }));
  const chosen = await askOnce(board.heldInView, 'shop filter', () => board.messages.choose({ options }));
  if (chosen) board.shopfiltering(chosen);
}
