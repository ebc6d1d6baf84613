import { changeAlert } from '#ordering/cart/cart/parts';
import { asUnchecked } from '#ordering/cart/checkout';
import { Held, unlessSilent, within } from '#platform';
import { type CartEntry, orderPath, type Shop, shopClock, shopPath } from '#records';
import { cartEntryOf } from '#records/lines';
import { buildOrder, isClosedToCustomers, isOutsideStrictHours, type OrderDraft, orderNumber } from '#records/sale';
import { failureNotice, whileShown } from '#ui';
import { oldDoneModal } from '../old-dialogs';
import type { OldCartPage } from './old-cart.page';

const PATIENCE_MS = 20_000;
const UNAVAILABLE = { message: 'Order is unavailable now.' };

/** The ids of orders that may be stored although their write has failed. Like the ids, this outlives the cart's opening. */
const failedTries = new Set<string>();

const isMember = ({ gv, entry }: OldCartPage) => !!entry && gv.user?.shopkey === entry.shopkey;

/** The shop's own people go on without a network, unless they pay by card. */
const goesOffline = (cart: OldCartPage) => isMember(cart) && cart.gv.networkState?.connected === false && cart.payment === 'later';

/** The cart as an order. The same lines keep their id until they are placed, so no second try orders twice. */
export function draftOf(cart: OldCartPage, entry: CartEntry) {
  const orderdata = buildOrder(cart.saleOf(entry), {
    orderno: orderNumber(new Date()),
    name: cart.name.trim(),
    contact: cart.contact.trim(),
    uid: cart.gv.user?.uid ?? null,
    comment: cart.comment,
    isStaff: isMember(cart),
  });
  return { id: cart.orderIds.idFor(orderdata), orderdata, total: cart.caltotal(entry).total };
}

/**
 * Brings the cart up to date with its shop. If that changes anything for the customer he is told, and the answer is false:
 * nothing is ordered that he has not seen. The menu page may have been open for hours, and an order that fails its check on
 * the server is cancelled after he has left.
 */
export async function updateOrTell(cart: OldCartPage): Promise<boolean> {
  const { entry, messages } = cart;
  if (!entry || goesOffline(cart)) return !!entry;
  try {
    const shop = await within(PATIENCE_MS, cart.db.get(shopPath(entry.shopkey), { serverOnly: true }));
    const isOpen = shop && (isMember(cart) || takesOrdersNow(shop, cart));
    const notice = isOpen ? await updateCart(cart, entry, shop) : UNAVAILABLE;
    if (notice) void messages.alert(notice);
    return !notice;
  } catch (error) {
    tellNotPlaced(cart, error);
    return false;
  }
}

const takesOrdersNow = (shop: Shop, { type }: OldCartPage) =>
  !isClosedToCustomers(shop, false) && !isOutsideStrictHours(shop, new Date()) && !(shop.dineinOnlyInShop && type === 'dinein');

/** Takes the shop's present settings and prices into the cart, and returns what the customer must hear of it. */
async function updateCart(cart: OldCartPage, entry: CartEntry, shop: Shop) {
  const { cartLines, type, payment } = cart;
  const shown = cart.caltotal(entry).total;
  const problems = await within(PATIENCE_MS, cartLines.reprice({ shop, type, now: shopClock(shop, new Date()) }));
  Object.assign(entry, cartEntryOf({ shopkey: entry.shopkey, shopdata: shop }), { item: entry.item });
  for (const { line } of problems) cartLines.remove(line);
  cart.keepPaymentOffered();

  const left = { ...entry, item: cartLines.lines };
  const gone = problems.map(({ line }) => line.menuname);
  if (gone.length || cart.caltotal(left).total !== shown) return changeAlert(cart.saleOf(left), gone);
  if (type === 'delivery' || !cart.allows(type)) return UNAVAILABLE;
  return cart.payment === payment ? undefined : { message: 'The restaurant no longer offers this way to pay.' };
}

export async function checkout(cart: OldCartPage, paid: 'payrequested' | null) {
  const { entry, gv, writer } = cart;
  if (!entry) return;
  const { id, orderdata } = draftOf(cart, entry);
  const offline = goesOffline(cart);
  try {
    if (offline) await cart.db.batch(writes => writer.write(writes, { id, orderdata: asOffline(orderdata) }), undefined, 'an order');
    else await within(PATIENCE_MS, writer.createOnce({ id, orderdata: asUnchecked(orderdata, paid) }));
  } catch (error) {
    failedTries.add(id);
    return tellNotPlaced(cart, error);
  }
  if (failedTries.delete(id) && !offline) await tellOtherPayment(cart, id, paid);
  cart.orderIds.settle(id);
  cart.cartLines.clear();
  gv.refreshhomerequire = true;
  await cart.close();
  // It outlives the cart, and only its own buttons lead away from it.
  if (!offline) void cart.dialogs.open(new Held(), oldDoneModal, {});
}

function tellNotPlaced({ held, messages }: OldCartPage, error: unknown) {
  whileShown(held, 'failure', failureNotice(messages, 'The order was not placed.', error));
}

/** A try whose answer was lost may have placed the order, with the way to pay that was chosen then. */
async function tellOtherPayment({ db, messages }: OldCartPage, id: string, paid: 'payrequested' | null) {
  const stored = await unlessSilent(db.get(orderPath(id))).catch(() => undefined);
  if (!stored || !stored.orderinfo.paid === !paid) return;
  const way = paid ? 'Your card will not be charged: please pay at the restaurant.' : 'It is paid by your card.';
  await messages.alert({ message: `Your first try had placed this order already. ${way}` });
}

const asOffline = ({ orderinfo, detail }: OrderDraft): OrderDraft => ({
  orderinfo: { ...orderinfo, orderno: `${String(Date.now()).slice(3, 8)}T` },
  detail,
});
