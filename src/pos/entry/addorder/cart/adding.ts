// How lines get into the cart.
import { cartModal, detailModal } from '#ordering/cart';
import { type OrderLine, type PlateItem, typedAmount } from '#records';
import { canTake, MAX_QUANTITY } from '#records/lines';
import { askOnce } from '#ui';
import type { AddorderPage } from '../addorder.page';
import type { PricedItem } from '#menu/listing';
import { needsDetail, oneTouchLine, plateLine, QUICK_MENU, quickLine, withLine, withOnePlateLess } from './staff-lines';

/**
 * The limit itself is allowed: 0.49 is refused, 0.5 passes.
 */
const LOWEST_QUICK_PRICE = 0.5;
const MODE_NOTICE_MS = 5000;

/**
 * Adds the item at once or opens its detail. The short way needs all three: one-touch mode, a
 * plain tap and an item that needs no detail. A long press therefore leads to the detail in either
 * mode.
 */
export async function showDetail(page: AddorderPage, touched: PricedItem, isLongPress: boolean) {
  if (page.onCheckout) return;
  // The screen may have stood open past the end of a happy hour.
  page.menuOrganising();
  // Organising may have replaced the touched item, so it is looked up again by id. One that is no
  // longer listed is used as it was touched.
  const menu = page.menuOrg.find(({ id }) => id === touched.id) ?? touched;
  if (page.onetouch && !isLongPress && !needsDetail(menu, page.pickup)) return page.asyncAddtoCard(menu);

  const { shopkey, shopname, shopdata, POSTYPE, orderedCategories, pax, parent } = page;
  const ofShop = { shopkey, shopname, shopdata, POSTYPE, orderedCategories, categories: orderedCategories, menus: parent.shop.menus };
  const before = page.lines;
  if (isLongPress) page.longpress = menu.id;
  const { data, aborted } = await page.dialogs.open(
    page.held,
    detailModal,
    { ...ofShop, menu, menukey: menu.id, pax },
    { animated: false },
  );
  if (aborted) return;
  page.longpress = undefined;
  if (!data?.item) return;

  // The detail has put its line into the shared cart itself, or let an equal one take it.
  const added = data.item;
  const lines = page.gv.cart[0]?.item ?? [];
  // Finds the line that holds the addition: the added one itself if it is in the cart, otherwise
  // the first of the earlier lines that can take it. With two lines before, an appended third is
  // found directly, while after a merge only those two are searched. The result matters only while
  // modifying, when that line is marked as additional.
  const taker = lines.includes(added) ? added : lines.slice(0, before.length).find(line => canTake(line, added));
  showAdded(
    page,
    lines.map(line => ({ ...line, ...(page.modifying && line === taker && { additional: true }) })),
    added,
  );
}

/** Another shop's lines are those of the waiter's own order as a customer. */
async function add(page: AddorderPage, line: OrderLine) {
  if (page.onCheckout) return;
  const question = { message: 'Order is only available with one restaurant. Wanna reset and proceed?' };
  // True for an empty cart as well, so the question comes only when another shop's lines are
  // there. If it is declined, nothing changes.
  const isOwnCart = page.gv.cart.every(entry => entry.shopkey === page.shopkey);
  if (!isOwnCart && !(await page.cartLines.makeRoomFor(page.shopkey, question))) return;
  // The mark goes on the line in the cart only. What is remembered as last added stays unmarked.
  showAdded(page, withLine(page.lines, page.modifying ? { ...line, additional: true } : line), line);
}

function showAdded(page: AddorderPage, lines: OrderLine[], added: OrderLine) {
  const last = page.lastAddedItem;
  // The same item added again counts on, another one starts afresh. Two taps of one unit give 0 +
  // 1 = 1 and then 1 + 1 = 2, and a tap on a different item gives 1 again.
  const inARow = last && last.menukey === added.menukey && last.menuname === added.menuname ? last.quantity : 0;
  page.lastAddedItem = { ...added, quantity: inARow + added.quantity };
  page.changeLines(lines);
  // Sorting comes after the change, so that the new line is sorted along with the others.
  if (page.categoryordering) page.autoReorder();
}

/**
 * Single units, plates and quick lines all go through `add`, so its checks for checkout and for
 * another shop's cart hold for each of them.
 */
export const addOneUnit = (page: AddorderPage, item: PricedItem) =>
  add(page, oneTouchLine(item, page.pickup, page.pax, page.plateitemList));

export const addPlate = (page: AddorderPage, plate: PlateItem) => add(page, plateLine(plate, page.pickup));

export function removePlate(page: AddorderPage, plate: PlateItem) {
  const last = page.lastAddedItem;
  // Counts the run of additions down, from 3 to 2 for instance. At 1, or when something else was
  // added last, the run is forgotten.
  page.lastAddedItem = last?.menukey === plate.key && last.quantity > 1 ? { ...last, quantity: last.quantity - 1 } : undefined;
  page.changeLines(withOnePlateLess(page.lines, plate));
}

/** Asks until the line is good or the question is cancelled. It starts from the line that was typed last. */
export async function instantmenu(page: AddorderPage) {
  const last = page.lines.findLast(line => line.quickmenu);
  let typed = {
    itemname: last?.menuname ?? '',
    itemprice: last && last.menuprice > LOWEST_QUICK_PRICE ? String(last.menuprice) : '',
    quantity: '1',
  };
  for (;;) {
    const answer = await askForQuickLine(page, typed);
    if (!answer) return;
    // What was typed is kept for the next round, and only the refused field is reset.
    typed = answer.values;
    // An unreadable price counts as 0 and fails the first check. An empty quantity becomes 0 and
    // 2.5 is no whole number, so both fail the second. With both fields wrong, the price is
    // reported first.
    const [price, quantity] = [typedAmount(typed.itemprice) ?? 0, Number(typed.quantity)];
    if (price < LOWEST_QUICK_PRICE) {
      page.presentToast('The minimum item price is 50c');
      typed.itemprice = '';
    } else if (!Number.isInteger(quantity) || quantity < 1 || quantity > MAX_QUANTITY) {
      page.presentToast('Quantity is required.');
      typed.quantity = '1';
    } else return add(page, quickLine(typed.itemname, price, quantity));
  }
}

/**
 * The field names match the keys of `typed`, which lets the answer's values serve as the start of
 * the next round.
 */
function askForQuickLine({ held, messages }: AddorderPage, typed: Record<'itemname' | 'itemprice' | 'quantity', string>) {
  return askOnce(held, 'quick menu', () =>
    messages.form({
      header: QUICK_MENU,
      subHeader: 'Add a custom menu instantly',
      fields: {
        itemname: { label: 'Item Name', value: typed.itemname, attributes: { maxlength: 100 } },
        itemprice: {
          label: 'Item Price',
          type: 'number',
          placeholder: 'Item Price* (required)',
          value: typed.itemprice,
          attributes: { inputmode: 'decimal', step: 'any' },
        },
        quantity: {
          label: 'Quantity',
          type: 'number',
          placeholder: 'Quantity*',
          value: typed.quantity,
          attributes: { inputmode: 'numeric' },
        },
      },
      buttons: ['Cancel', 'Add'],
    }),
  );
}

/**
 * Describes the mode that holds now, so a switch has to come before this call.
 */
export function explainAdding({ messages, onetouch }: AddorderPage) {
  const words = onetouch
    ? {
        header: 'One-Touch',
        subHeader: 'Touch to add, and Long Press to open detail',
        message: 'Menu items with no options, will be added by just touch the item. (Prices are displayed on the list)',
      }
    : { header: 'Via Detail', message: 'All Menu items should be added via detail popup.' };
  void messages.alert({ ...words, buttons: ['Okay'], duration: MODE_NOTICE_MS });
}

/** The customer's cart may remove lines or place them. */
export async function showcart(page: AddorderPage) {
  await page.dialogs.open(page.held, cartModal, {}, { animated: false });
  // The dialog works on the shared cart, so the page's totals have to be worked out again once it
  // closes.
  page.caltotal();
  if (!page.lines.length) page.lastAddedItem = undefined;
}
