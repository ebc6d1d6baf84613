import { filter, firstValueFrom, of, timeout } from 'rxjs';
import { signinModal } from '#app';
import { type CartEntry, moneyText, type Order } from '#records';
import { type OrderRequest, type PlacedOrder, staffOrderStart } from '#records/sale';
import { isSameCart } from '../checkout/order-ids';
import { Placement, type PlacementEvents } from '../checkout/placement';
import type { CartScreen } from './cart-screen';
import { unlessCheckingOut, mayOrder } from './checks';
import { leave } from './closing';
import { initorderdata, requestOf } from './request';

/** How long a confirmed sign-in may take to reach the session. */
const SIGN_IN_MS = 6000;

/** An online order that is paid later needs somebody who answers for it: a guest signs in first. */
export async function hasCustomer(cart: CartScreen): Promise<boolean> {
  if (cart.gv.user || !cart.isOnline) return true;
  const [name, contact] = [cart.name?.trim(), cart.contact?.trim()];
  if (!name || !contact) {
    cart.highlightCustomerDetail();
    return false;
  }
  const { data } = await cart.dialogs.open(cart.held, signinModal, { name, contact });
  if (data?.status !== 'confirmed') return false;

  cart.warningCustomerDetail = false;
  cart.orderprocessing = true;
  const user = await firstValueFrom(cart.authdata.user$.pipe(filter(Boolean), timeout({ first: SIGN_IN_MS, with: () => of(null) })));
  cart.orderprocessing = false;
  return !!user;
}

export async function checkout(cart: CartScreen) {
  await unlessCheckingOut(cart, async () => {
    if (!(await mayOrder(cart))) return;
    const request = ownRequest(cart, false);
    if (!(await cart.card.isClear(request.id)) || cart.services.placedOrders.has(request.id)) return;
    if (cart.gv.directorder) await placeForStaff(cart, request);
    else placeOwnLines(cart, request);
  });
}

export function cardRequest(cart: CartScreen) {
  const shown = cart.caltotal().total;
  cart.changePaymentMethod('newcard');
  return unlessCheckingOut(cart, async () => {
    if (cart.calcTotal() !== shown) cart.presentToast(`By card the total is ${moneyText(cart.calcTotal())}. Please confirm again.`, 4000);
    else if (cart.emailError) cart.highlightEmailField();
    else if (await mayOrder(cart)) return ownRequest(cart, true);
    return undefined;
  });
}

export function placedByCard(cart: CartScreen, request: OrderRequest, placed: PlacedOrder, charged: number) {
  dropIfOrdered(cart, request);
  void cart.saveLastTableorder(placed, request.orderdata);
  if (cart.left) return;
  cart.placement ??= new Placement(cart.db);
  cart.placement.show(request.orderdata, placed, charged);
}

/** Turns the screen to the placed-order view and sends the order. */
export function openDonePageModal(cart: CartScreen, request: OrderRequest, events: Omit<PlacementEvents, 'failed'>) {
  const placement = (cart.placement = new Placement(cart.db));
  const notPlaced = () =>
    cart.left && cart.presentToast('Your order could not be placed. Please open the cart and try again.', 5000, 'danger');

  void placement.doneFunc(request, cart.services.sender.send(request, { shop: cart.shopdata, writeable: cart.writeable }), {
    ...events,
    refused: refusal => {
      if (cart.left) return void notPlaced();
      backToCart(cart);
      events.refused(refusal);
    },
    failed: () => cart.services.placedOrders.has(request.id) || notPlaced(),
  });
}

export function backToCart(cart: CartScreen) {
  cart.placement?.release();
  cart.placement = undefined;
}

/** Makes an entry the cart's; one without lines leaves the cart empty. */
export function takeEntry(cart: CartScreen, entry: CartEntry) {
  cart.entry = entry;
  cart.numberLines();
  cart.gv.cart = [entry];
  cart.lines.replace(entry.item);
}

/** The screen goes before the order is known to have arrived. Its lines are in the cart for the next try, and leave it should it arrive. */
export function leaveUnplaced(cart: CartScreen) {
  if (!cart.unplaced) return;
  cart.services.interrupted.follow(cart.unplaced);
  giveLinesBack(cart);
}

function giveLinesBack(cart: CartScreen) {
  if (!cart.gv.cart.length) takeEntry(cart, cart.entry);
  cart.unplaced = undefined;
}

function ownRequest(cart: CartScreen, byCard: boolean): OrderRequest {
  const { ids, interrupted } = cart.services;
  const orderdata = initorderdata(cart, cart.sale(byCard));
  if (cart.gv.directorder) return requestOf(cart, orderdata, byCard ? ids.idFor(orderdata) : ids.idForAttempt(orderdata));
  return requestOf(cart, orderdata, ids.idFor(orderdata, interrupted.openAt(cart.entry.shopkey)?.id));
}

function placeOwnLines(cart: CartScreen, request: OrderRequest) {
  const { interrupted } = cart.services;
  const earlier = interrupted.openAt(cart.entry.shopkey);
  interrupted.release(cart.entry.shopkey);
  cart.unplaced = request;
  cart.lines.clear();
  cart.lines.keep(cart.entry);

  const overtaken = (stored: Order) => {
    backToCart(cart);
    giveLinesBack(cart);
    interrupted.arrived(request.id, stored);
  };
  openDonePageModal(cart, request, {
    placed: order => {
      // Once the screen has gone, the order is followed and told without it.
      if (cart.left) return;
      cart.unplaced = undefined;
      cart.lines.recount();
      void cart.saveLastTableorder(order, request.orderdata);
    },
    refused: refusal => {
      if (!cart.unplaced) return;
      giveLinesBack(cart);
      if (earlier) interrupted.follow(earlier);
      cart.refused(refusal);
    },
    overtaken: earlier && overtaken,
  });
}

/** A success may come after the customer has left and gone on shopping: only a cart that is still that order is emptied. */
function dropIfOrdered({ gv, lines }: CartScreen, { orderdata }: OrderRequest) {
  if (isSameCart(orderdata.detail, gv.cart[0])) lines.clear();
}

/** Staff go straight on to the next order. */
async function placeForStaff(cart: CartScreen, { id, orderdata: built, useshortno }: OrderRequest) {
  const { staffOrders, ids } = cart.services;
  const { state, served } = staffOrderStart(cart.shopdata, built.detail.item);
  const orderdata = { ...built, detail: { ...built.detail, state }, itemstate: served };
  const { outcome } = await staffOrders.place({ id, orderdata, useshortno });
  ids.settle(id);
  staffOrders.printIfTaken(orderdata, cart.shopdata);
  cart.lines.clear();
  cart.gv.refreshhomerequire = true;
  cart.presentToast(outcome === 'stored' ? 'Order has done!' : 'No connection. The order is kept and will be sent by itself.');
  await leave(cart, { pax: cart.pax }, 'placed');
}
