import { filter, firstValueFrom, of, timeout } from 'rxjs';
import { signinModal } from '#app';
import { type CartEntry, moneyText } from '#records';
import { type OrderRequest, type PlacedOrder, staffOrderState } from '#records/sale';
import { isSameOrder } from '../checkout/order-ids';
import { reachedText } from '../checkout/placed-orders';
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
    if (!(await cart.card.isClear(request.id))) return;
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

export function placedByCard(cart: CartScreen, request: OrderRequest, placed: PlacedOrder) {
  dropIfOrdered(cart, request);
  void cart.saveLastTableorder(placed, request.orderdata);
  if (cart.left) return;
  cart.placement ??= new Placement(cart.db);
  cart.placement.show(request.orderdata, placed);
}

/** Turns the screen to the placed-order view and sends the order. */
export function openDonePageModal(cart: CartScreen, request: OrderRequest, events: Pick<PlacementEvents, 'placed' | 'refused'>) {
  const placement = (cart.placement = new Placement(cart.db));
  const tellIfLeft = (message: string, color?: string) => cart.left && cart.presentToast(message, 5000, color);
  const notPlaced = () => tellIfLeft('Your order could not be placed. Please open the cart and try again.', 'danger');

  void placement.doneFunc(request, cart.services.sender.send(request, { shop: cart.shopdata, writeable: cart.writeable }), {
    placed: order => {
      tellIfLeft(reachedText(order, request.orderdata));
      events.placed(order);
    },
    refused: refusal => {
      if (cart.left) return void notPlaced();
      backToCart(cart);
      events.refused(refusal);
    },
    failed: notPlaced,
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

/** Lines that did not reach the shop are in the cart again for the next try. */
export function giveLinesBack(cart: CartScreen) {
  if (cart.unplaced && !cart.gv.cart.length) takeEntry(cart, cart.unplaced);
  cart.unplaced = undefined;
}

function ownRequest(cart: CartScreen, byCard: boolean): OrderRequest {
  const orderdata = initorderdata(cart, cart.sale(byCard));
  const { ids } = cart.services;
  return requestOf(cart, orderdata, cart.gv.directorder && !byCard ? ids.idForAttempt(orderdata) : ids.idFor(orderdata));
}

function placeOwnLines(cart: CartScreen, request: OrderRequest) {
  cart.unplaced = cart.entry;
  cart.lines.clear();
  cart.lines.keep(cart.entry);
  openDonePageModal(cart, request, {
    placed: order => {
      cart.unplaced = undefined;
      if (cart.gv.cart[0] === cart.entry) dropIfOrdered(cart, request);
      cart.lines.recount();
      void cart.saveLastTableorder(order, request.orderdata);
    },
    refused: refusal => {
      giveLinesBack(cart);
      cart.refused(refusal);
    },
  });
}

/** A success may come after the customer has left and gone on shopping: only a cart that is still that order is emptied. */
function dropIfOrdered({ gv, lines }: CartScreen, { orderdata }: OrderRequest) {
  if (isSameOrder(orderdata.detail, gv.cart[0])) lines.clear();
}

/** Staff go straight on to the next order. */
async function placeForStaff(cart: CartScreen, { id, orderdata: built, useshortno }: OrderRequest) {
  const { staffOrders, ids } = cart.services;
  const orderdata = { ...built, detail: { ...built.detail, state: staffOrderState(cart.shopdata) }, itemstate: {} };
  const { outcome } = await staffOrders.place({ id, orderdata, useshortno });
  ids.settle(id);
  staffOrders.printIfTaken(orderdata, cart.shopdata);
  cart.lines.clear();
  cart.gv.refreshhomerequire = true;
  cart.presentToast(outcome === 'stored' ? 'Order has done!' : 'No connection. The order is kept and will be sent by itself.');
  await leave(cart, { pax: cart.pax }, 'placed');
}
