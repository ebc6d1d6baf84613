import { changeAlert } from '#ordering/cart/cart/parts';
import { asUnchecked, unordered } from '#ordering/cart/checkout';
import { Held, within } from '#platform';
import { type CartEntry, type Order, orderPath, OrderState, type Shop, shopClock, shopPath } from '#records';
import { cartEntryOf } from '#records/lines';
import { buildOrder, isClosedToCustomers, isOutsideStrictHours, numbered, type OrderDraft, orderNumber } from '#records/sale';
import { failureNotice, whileShown } from '#ui';
import { oldDoneModal } from '../dialogs';
import type { OldCartPage } from './cart.page';

const PATIENCE_MS = 20_000;
const UNAVAILABLE = { message: 'Order is unavailable now.' };

const isMember = ({ gv, entry }: OldCartPage) => !!entry && gv.user?.shopkey === entry.shopkey;

/** The shop's own people go on without a network, unless they pay by card. */
const goesOffline = (cart: OldCartPage) => isMember(cart) && cart.gv.networkState?.connected === false && cart.payment === 'later';

const orderOf = (cart: OldCartPage, entry: CartEntry) =>
  buildOrder(cart.saleOf(entry), {
    orderno: orderNumber(new Date()),
    name: cart.name.trim(),
    contact: cart.contact.trim(),
    uid: cart.gv.user?.uid ?? null,
    comment: cart.comment,
    isStaff: isMember(cart),
  });

/** The cart as an order. The same lines keep their id until they are placed, so no second try orders twice. */
export function draftOf(cart: OldCartPage, entry: CartEntry) {
  const orderdata = orderOf(cart, entry);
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
    if (!(await isClear(cart, entry))) return false;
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
  const { entry, writer, orderIds } = cart;
  if (!entry) return;
  const { id, orderdata } = draftOf(cart, entry);
  const offline = goesOffline(cart);
  try {
    if (offline) await cart.db.batch(writes => writer.write(writes, { id, orderdata: asOffline(orderdata) }), undefined, 'an order');
    else {
      const { earlier } = await within(PATIENCE_MS, writer.createOnce({ id, orderdata: asUnchecked(orderdata, { paid }) }));
      if (earlier && (await hasPlaced(cart, id, earlier))) return;
      if (earlier) throw new Error('An earlier try has taken this id.');
    }
  } catch (error) {
    return tellNotPlaced(cart, error);
  }
  orderIds.settle(id);
  await leave(cart, !offline);
}

async function leave(cart: OldCartPage, isPlaced: boolean) {
  cart.cartLines.clear();
  cart.gv.refreshhomerequire = true;
  await cart.close();
  // It outlives the cart, and only its own buttons lead away from it.
  if (isPlaced) void cart.dialogs.open(new Held(), oldDoneModal, {});
}

function tellNotPlaced({ held, messages }: OldCartPage, error: unknown) {
  whileShown(held, 'failure', failureNotice(messages, 'The order was not placed.', error));
}

/**
 * A try whose answer was lost, or whose tab was closed, may have placed an order. Then the customer is told, and the answer is false.
 * Otherwise the next try goes under its id, so that the shop gets only one of the two.
 */
async function isClear(cart: OldCartPage, entry: CartEntry): Promise<boolean> {
  const id = await cart.orderIds.takeUp(orderOf(cart, entry));
  const stored = id && (await within(PATIENCE_MS, cart.db.get(orderPath(id), { serverOnly: true })));
  return !stored || !(await hasPlaced(cart, id, stored));
}

/** Ends an earlier try. If the shop has any of these lines by it, the customer is told, and keeps only the others in the cart. */
async function hasPlaced(cart: OldCartPage, id: string, { orderinfo: { paid }, detail }: Order): Promise<boolean> {
  const { cartLines, messages, orderIds, payment } = cart;
  orderIds.settle(id);
  const rest = unordered(cartLines.lines, detail.item);
  if (detail.state === OrderState.cancelled || cartLines.lines.every(line => rest.includes(line))) return false;

  const atCounter = `${payment === 'later' ? 'Please' : 'Your card will not be charged: please'} pay at the restaurant.`;
  const way = paid && paid !== 'pay-failed' ? 'It is paid by your card.' : atCounter;
  const left = rest.length ? '\nWhat is in your cart now has not been ordered yet.' : '';
  await messages.alert({ message: `Your first try had placed this order already. ${way}${left}` });
  if (rest.length) cartLines.replace(numbered(rest));
  else await leave(cart, true);
  return true;
}

const asOffline = ({ orderinfo, detail }: OrderDraft): OrderDraft => ({
  orderinfo: { ...orderinfo, orderno: `${String(Date.now()).slice(3, 8)}T` },
  detail,
});
