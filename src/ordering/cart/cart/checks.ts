import type { CartEntry } from '#records';
import type { CartScreen } from './cart-screen';
import { NO_ADDRESS, tellChange, wrongCodeText } from './refusals';
import { destinationOf } from './request';
import { obstacle } from './sections';

/** Runs one step of a checkout, unless another is running. A step that cannot reach the shop says so. */
export async function unlessCheckingOut<Result>(cart: CartScreen, step: () => Promise<Result>): Promise<Result | undefined> {
  if (cart.onCheckout || cart.placement) return undefined;
  cart.onCheckout = true;
  try {
    return await step();
  } catch (error) {
    console.warn('The checkout stopped.', error);
    cart.presentToast('The order could not be placed. Please check your connection and try again.', 4000, 'danger');
    return undefined;
  } finally {
    cart.onCheckout = false;
  }
}

/** Whether the cart's own lines may leave it, for what the customer saw when they tapped. The customer is told why not. */
export async function mayOrder(cart: CartScreen, { rules = true } = {}): Promise<boolean> {
  const { entry, tableno } = cart;
  const shown = cart.caltotal().total;
  const message = obstacle(cart) ?? (cart.isOnline && cart.pickup === 'delivery' && !destinationOf(cart) ? NO_ADDRESS : undefined);
  if (message) void cart.messages.alert({ message });
  if (message || cart.shopclosed) return false;

  if (!cart.gv.directorder && !(await cart.services.interrupted.isClear(entry.shopkey))) return false;
  await cart.pricesChecked;
  if (cart.setTableorderPassword && tableno !== null) {
    const accepted = await cart.services.checks.acceptCode(entry.shopkey, tableno, cart.tblpwd, wrongCodeText(cart));
    if (!accepted) return false;
    cart.codeSince = accepted.since;
  }
  if (rules && !(await meetsRules(cart, entry))) return false;
  // The table's link may have expired meanwhile.
  if (cart.left || !cart.hasLines || cart.tableno !== tableno) return false;

  const unchanged = cart.caltotal().total === shown;
  if (!unchanged) tellChange(cart, entry);
  return unchanged;
}

async function meetsRules(cart: CartScreen, entry: CartEntry): Promise<boolean> {
  return !cart.checksRules || cart.services.checks.meetsRules(entry, cart.tableno, cart.shopdata.cart_option ?? undefined);
}
