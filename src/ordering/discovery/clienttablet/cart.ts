import { type OrderLine, shopClock } from '#records';
import { comboOf, priceLines } from '#records/lines';
import { linesTotal, platesTotal } from '#records/sale';
import { askOnce } from '#ui';
import type { ClienttabletPage } from './clienttablet.page';
import { isOrderable } from './menu/listing';

export function removeitem(page: ClienttabletPage, line: OrderLine) {
  if (page.placeorderLoading) return;
  page.cartLines.remove(line);
  leaveEmptyCart(page);
}

export async function clearCartAlert(page: ClienttabletPage) {
  const question = { header: 'Clear Cart', message: 'Are you sure you want to clear all items?', ok: 'Confirm' };
  if (await askOnce(page.heldForGuests, 'question', () => page.messages.confirm(question))) clearCart(page);
}

export function clearCart(page: ClienttabletPage) {
  page.cartLines.clear();
  Object.assign(page, { comment: null, name: undefined, noteToggle: false });
  leaveEmptyCart(page);
}

export function leaveEmptyCart(page: ClienttabletPage) {
  if (!page.lines.length && page.pickup() === 'dinein') page.switchPanel('history');
}

export async function alertName(page: ClienttabletPage) {
  const question = { header: 'Please enter your name', field: { value: page.name }, ok: 'Submit', cancel: false } as const;
  const typed = await askOnce(page.heldForGuests, 'question', () => page.messages.prompt(question));
  if (typed?.trim()) page.name = typed.trim();
}

/**
 * A cart may wait for days. This gives its lines the prices of now and takes out what can no longer be ordered.
 * True if that has changed anything, which the guests are then told.
 */
export function updateCart(page: ClienttabletPage): boolean {
  if (!page.lines.length || page.placeorderLoading) return false;
  const shop = page.shop();
  const before = page.ordertotal + page.platetotal;
  const stored = new Map(page.storedMenu()?.map(({ id, data }) => [id, data]));
  const pricing = { shop, type: page.pickup(), now: shopClock(shop, new Date()), buffet: page.flexGroupCatShow() };
  const { lines, problems } = priceLines(page.lines, stored, pricing);

  const isOnMenu = ({ menukey }: OrderLine) => page.menus().some(item => item.id === menukey && isOrderable(item, shop));
  const isOffSale = (line: OrderLine) => problems.some(problem => problem.line === line && problem.reason === 'unavailable');
  const gone = lines.filter(line => !line.printSeparateItem && (!isOnMenu(line) || isOffSale(line)));
  const tied = gone.flatMap(line => comboOf(lines, line));
  const kept = lines.filter(line => !tied.includes(line));
  if (!gone.length && linesTotal(kept) + platesTotal(kept) === before) return false;

  page.cartLines.replace(kept);
  leaveEmptyCart(page);
  const names = gone.map(({ menuname }) => menuname).join(', ');
  page.presentToast(gone.length ? `No longer available: ${names}` : 'Prices have changed. Please check your cart.', { duration: 4000 });
  return true;
}
