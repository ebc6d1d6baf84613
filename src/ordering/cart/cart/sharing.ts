import type { Order, OrderLine } from '#records';
import type { OrderDraft, OrderRefusal, PlacedOrder, TakenOut } from '#records/sale';
import { objectionsTo, refusedLines } from '../checkout/ordering-rules';
import { reachedText } from '../checkout/placed-orders';
import { Placement } from '../checkout/placement';
import { combinedNote, type CombinedOrder, orderIdOf, type Share } from '../checkout/shared-carts';
import { unordered } from '../checkout/unordered';
import type { CartScreen } from './cart-screen';
import { unlessCheckingOut, mayOrder } from './checks';
import { backToCart, openDonePageModal, takeEntry } from './placing';
import { goneText } from './change-alert';
import { tellRefusal } from './refusals';
import { initorderdata, noteOf, requestOf } from './request';

export const ordersTogether = (cart: CartScreen) => cart.setTableorderPassword && !!cart.cart_option.sumorder;

/** Puts the guest's lines into the table's cart. The shop's rules are for the table's order as a whole. */
export async function handOver(cart: CartScreen) {
  await unlessCheckingOut(cart, async () => {
    const { entry, tableno, comment, customMemo } = cart;
    if (!(await mayOrder(cart, { rules: false })) || tableno === null || !(await cart.card.isClear())) return;
    // After a reload nobody could tell whether the table's order has taken these lines.
    cart.lines.keep(undefined);
    const share = await cart.services.sharedCarts
      .handOver({ entry, tableno, codeSince: cart.codeSince, typed: { comment, customMemo } }, noteOf(cart))
      .finally(() => cart.lines.recount());
    cart.lines.clear();
    if (!cart.left) cart.sumDirectororderTable(share);
  });
}

export function sumDirectororderTable(cart: CartScreen, share: Share) {
  Object.assign(cart, share.typed);
  cart.share = share;
  cart.sumorder = { entry: share.entry, handovers: [] };
  cart.held.open('shared cart', () =>
    cart.services.sharedCarts.watch(share, {
      changed: combined => {
        // The same lines may be on the screen with newer prices.
        if (outline(combined) !== (cart.sumorder && outline(cart.sumorder))) cart.sumorder = combined;
      },
      takenOut: taken => tellTakenOut(cart, share, taken),
      placed: () => cart.donebyother(),
    }),
  );
}

export async function alldoneorder(cart: CartScreen) {
  await unlessCheckingOut(cart, async () => {
    const { share } = cart;
    if (!share || !cart.sumorder?.handovers.length) return;
    const sumorder = await withinRules(cart, share, cart.sumorder);
    const id = sumorder && orderIdOf(sumorder);
    if (!id || cart.placement || !cart.share) return;

    const handovers = sumorder.handovers.map(handover => handover.id);
    const orderdata = initorderdata(cart, cart.sale(false, sumorder.entry));
    orderdata.orderinfo.comment = combinedNote(sumorder);
    openDonePageModal(
      cart,
      { ...requestOf(cart, orderdata, id), handovers },
      {
        placed: order => void placedTogether(cart, share, order, orderdata),
        refused: refusal => void refusedTogether(cart, share, sumorder, refusal),
      },
    );
  });
}

export function donebyother(cart: CartScreen) {
  cart.held.release('shared cart');
  if (cart.placement) return;
  cart.gv.refreshhomerequire = true;
  cart.placement = new Placement(cart.db);
  // It is this guest's order too: the phone moves on with it, and the guest is thanked when it is paid.
  const found = (placed: PlacedOrder, order: Order) => void cart.saveLastTableorder(placed, order);
  cart.placement.showOthers(cart.sumorder && orderIdOf(cart.sumorder), found);
}

const outline = ({ handovers }: CombinedOrder) => handovers.map(({ id, lines }) => `${id}:${lines.length}`).join();
const allLines = ({ handovers }: CombinedOrder) => handovers.flatMap(({ lines }) => lines);
const ownLines = ({ handovers }: CombinedOrder, share: Share) => handovers.find(({ id }) => id === share.id)?.lines ?? [];
const namesOf = (lines: OrderLine[]) => [...new Set(lines.map(line => line.menuname))].join(', ');

/**
 * The table's order as the shop's rules let it pass. Other guests' lines that they refuse go back to those guests.
 * When the guest's own are refused there is no order: the guest has the form again to put it right.
 */
async function withinRules(cart: CartScreen, share: Share, sumorder: CombinedOrder): Promise<CombinedOrder | undefined> {
  if (!cart.checksRules) return sumorder;
  const { checks, sharedCarts } = cart.services;
  const options = cart.shopdata.cart_option ?? undefined;
  const earlier = await checks.earlierLines(sumorder.entry, share.tableno, options);
  const refused = refusedLines(allLines(sumorder), earlier, options);
  if (!refused.length) return sumorder;

  const own = ownLines(sumorder, share).filter(line => refused.includes(line));
  if (!own.length) {
    const rest = await sharedCarts.takeOut(share, sumorder, refused, 'rule');
    void cart.messages.alert({ message: `${namesOf(refused)} cannot be ordered like this and went back to the guest who chose it.` });
    return rest;
  }

  await takeShareBack(cart, share);
  const passing = allLines(sumorder).filter(line => !refused.includes(line));
  for (const objection of objectionsTo(own, [...earlier, ...passing], options)) void cart.messages.alert(objection);
  return undefined;
}

async function takeShareBack(cart: CartScreen, share: Share) {
  // The watch would take the lines' going for an order.
  cart.held.release('shared cart');
  let item: OrderLine[] | undefined;
  try {
    item = await cart.services.sharedCarts.takeBack(share);
  } finally {
    if (item) backToForm(cart, share, item);
    else if (!cart.left) cart.sumDirectororderTable(share);
  }
}

/** Leaves the table's order, with these lines in the guest's own cart. */
function backToForm(cart: CartScreen, share: Share, item: OrderLine[]) {
  cart.held.release('shared cart');
  cart.share = cart.sumorder = undefined;
  cart.waitforothers = false;
  takeEntry(cart, { ...share.entry, item: [...item, ...cart.lines.lines] });
}

function tellTakenOut(cart: CartScreen, share: Share, { lines, reason, nothingLeft }: TakenOut) {
  const returned = reason === 'rule' ? lines : [];
  if (nothingLeft) backToForm(cart, share, returned);
  else if (returned.length) cart.lines.putBack({ ...share.entry, item: returned });

  if (reason === 'gone') return void cart.messages.alert({ header: 'The menu has changed', message: goneText(namesOf(lines)) });
  const [objection] = objectionsTo(lines, [], cart.shopdata.cart_option ?? undefined);
  const message = `${namesOf(lines)} was not ordered and is in your cart again.\n${objection?.message ?? ''}`.trim();
  void cart.messages.alert({ header: objection?.header, message });
}

async function placedTogether(cart: CartScreen, share: Share, order: PlacedOrder, orderdata: OrderDraft) {
  if (cart.left) cart.presentToast(reachedText(order, orderdata), 5000);
  if (!(await cart.services.sharedCarts.wasLeftOut(share))) return cart.saveLastTableorder(order, orderdata);
  backToCart(cart);
  cart.waitforothers = false;
  void cart.messages.alert({ message: 'The others ordered a moment before your items arrived. Please send yours as well.' });
}

/** New prices are shown in the table's order. Whatever else is wrong, the guest has their own lines back to put it right. */
async function refusedTogether(cart: CartScreen, share: Share, sumorder: CombinedOrder, refusal: OrderRefusal) {
  if (refusal.reason === 'changed') {
    const rest = await unlessCheckingOut(cart, () => withoutGone(cart, share, sumorder, refusal));
    if (!rest) return;
    if (rest.entry.item.length) {
      cart.sumorder = rest;
      cart.waitforothers = false;
      return tellRefusal(cart, refusal);
    }
  }
  backToForm(cart, share, ownLines(sumorder, share));
  cart.services.sharedCarts.withdraw(share);
  cart.refused(refusal);
}

/** The table's order as the shop sells it now. The guests whose lines are sold no longer are told. */
async function withoutGone(cart: CartScreen, share: Share, sumorder: CombinedOrder, { entry, gone }: OrderRefusal & { reason: 'changed' }) {
  // By more than the name: of two lattes, only the one with oat milk may be sold out.
  const dropped = allLines(sumorder).filter(line => gone.includes(line.menuname) && unordered([line], entry.item).includes(line));
  const { handovers } = dropped.length ? await cart.services.sharedCarts.takeOut(share, sumorder, dropped, 'gone') : sumorder;
  return { entry, handovers };
}
