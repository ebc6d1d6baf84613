import { OrderState } from '#records';
import type { CartScreen } from './cart-screen';

/** How long the opener's history button stays animated. */
const HISTORY_ANIMATION_MS = 1300;

/** At its own address the cart is a page and no dialog. */
export async function leave(cart: CartScreen, data?: CartScreen['closesWith'], role?: string) {
  await cart.dialogs.leave(cart, '/', data, role);
}

export async function gomain(cart: CartScreen) {
  const { gv, nav } = cart;
  if (cart.closing) return;
  cart.closing = true;
  const historyanimation = { trigger: true };
  setTimeout(() => (historyanimation.trigger = false), HISTORY_ANIMATION_MS);
  await leave(cart, { historyanimation });

  if (cart.market && cart.isStaff) await nav.navigateRoot('/orderrecords');
  else if (gv.user && !cart.fromTable) await nav.navigateRoot('/');
  else if (gv.backtoshophome) nav.back();
}

export async function closeTracker(cart: CartScreen) {
  const state = cart.placement?.orderdonedata?.detail.state;
  const mayLeave =
    cart.gv.user ||
    state === OrderState.done ||
    state === OrderState.cancelled ||
    (await cart.messages.confirm({
      header: 'Are you sure?',
      message: 'You can check order number and how long it takes to prepare your order on this screen',
      ok: 'Close',
    }));
  if (!mayLeave) return;
  await leave(cart);
  if (cart.gv.user) await cart.nav.navigateRoot('/');
}
