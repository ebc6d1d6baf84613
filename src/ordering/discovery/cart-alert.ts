import type { CartLines } from '#ordering/cart';
import type { Held } from '#platform';
import { askOnce, type Messages } from '#ui';

/** Lines are priced for one order type, so they go before it changes. False when the customer would rather keep them. */
export async function giveUpCart({ held, messages, cartLines }: { held: Held; messages: Messages; cartLines: CartLines }) {
  if (!cartLines.lines.length) return true;
  const question = { subHeader: 'Cart alert', message: 'Would you mind your cart item will be removed?', ok: 'Yes, please', cancel: 'No' };
  if (!(await askOnce(held, 'cartAlert', () => messages.confirm(question)))) return false;
  cartLines.removeAll();
  return true;
}
