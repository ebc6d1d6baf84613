import type { OrderDraft, OrderRefusal, PlacedOrder } from '#records/sale';
import { Placement } from '../checkout/placement';
import type { CombinedOrder, Share } from '../checkout/shared-carts';
import type { CartScreen } from './cart-screen';
import { unlessCheckingOut, mayOrder, meetsRules } from './checks';
import { backToCart, openDonePageModal, takeEntry } from './placing';
import { tellRefusal } from './refusals';
import { initorderdata, requestOf } from './request';

export const ordersTogether = (cart: CartScreen) => cart.setTableorderPassword && !!cart.cart_option.sumorder && !cart.gv.directorder;

/** Puts the guest's lines into the table's cart. The shop's rules are for the table's order as a whole. */
export async function handOver(cart: CartScreen) {
  await unlessCheckingOut(cart, async () => {
    const { entry, tableno } = cart;
    if (!(await mayOrder(cart, { rules: false })) || tableno === null || !(await cart.card.isClear())) return;
    // After a reload nobody could tell whether the table's order has taken these lines.
    cart.lines.keep(undefined);
    const share = await cart.services.sharedCarts.handOver(entry, tableno).finally(() => cart.lines.recount());
    cart.lines.clear();
    if (!cart.left) cart.sumDirectororderTable(share);
  });
}

export function sumDirectororderTable(cart: CartScreen, share: Share) {
  cart.share = share;
  cart.sumorder = { entry: share.entry, handovers: [] };
  cart.held.open('shared cart', () =>
    cart.services.sharedCarts.watch(share, {
      changed: combined => {
        // The same hand-overs may be on the screen with newer prices.
        if (combined.handovers.join() !== cart.sumorder?.handovers.join()) cart.sumorder = combined;
      },
      placed: () => cart.donebyother(),
    }),
  );
}

export async function alldoneorder(cart: CartScreen) {
  await unlessCheckingOut(cart, async () => {
    const { share, sumorder } = cart;
    if (!share || !sumorder?.handovers.length || !(await meetsRules(cart, sumorder.entry)) || cart.placement) return;

    const { entry, handovers } = sumorder;
    const orderdata = initorderdata(cart, cart.sale(false, entry));
    openDonePageModal(
      cart,
      { ...requestOf(cart, orderdata, handovers[0]), handovers },
      {
        placed: order => void placedTogether(cart, share, order, orderdata),
        refused: refusal => refusedTogether(cart, share, sumorder, refusal),
      },
    );
  });
}

export function donebyother(cart: CartScreen) {
  cart.held.release('shared cart');
  if (cart.placement) return;
  cart.gv.refreshhomerequire = true;
  cart.placement = new Placement(cart.db);
  cart.placement.showOthers(cart.sumorder?.handovers[0]);
}

async function placedTogether(cart: CartScreen, share: Share, order: PlacedOrder, orderdata: OrderDraft) {
  if (!(await cart.services.sharedCarts.wasLeftOut(share))) return cart.saveLastTableorder(order, orderdata);
  backToCart(cart);
  cart.waitforothers = false;
  void cart.messages.alert({ message: 'The others ordered a moment before your items arrived. Please send yours as well.' });
}

/** New prices are shown in the table's order. Whatever else is wrong, the guest has their own lines back to put it right. */
function refusedTogether(cart: CartScreen, share: Share, sumorder: CombinedOrder, refusal: OrderRefusal) {
  if (refusal.reason === 'changed' && refusal.entry.item.length) {
    cart.sumorder = { ...sumorder, entry: refusal.entry };
    cart.waitforothers = false;
    return tellRefusal(cart, refusal);
  }
  cart.held.release('shared cart');
  cart.services.sharedCarts.withdraw(share);
  cart.share = cart.sumorder = undefined;
  takeEntry(cart, share.entry);
  cart.refused(refusal);
}
