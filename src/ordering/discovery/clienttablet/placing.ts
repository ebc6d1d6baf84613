import { deepCopy, type OrderLine } from '#records';
import { withQuantity } from '#records/lines';
import { failureNotice, whileShown } from '#ui';
import { leaveEmptyCart, updateCart } from './cart';
import type { ClienttabletPage } from './clienttablet.page';

const NOTICE_MS = 3300;
/** The notice has covered the cart by then. */
const COVERED_MS = 500;

export const lacksName = (page: ClienttabletPage) => page.pickup() !== 'dinein' && (page.name?.length ?? 0) < 2;

/** The order takes a copy of the cart as it is at the tap. Whatever is added while it is on its way stays for the next one. */
export async function checkout(page: ClienttabletPage) {
  if (page.placeorderLoading || !page.lines.length || page.hours().isKitchenClosed) return;
  if (lacksName(page)) return askForName(page);
  if (updateCart(page)) return;

  page.placeorderLoading = true;
  page.held.release('failure');
  const sent = new Map(page.lines.map(line => [line, line.quantity]));
  try {
    const lines = deepCopy(page.lines);
    const { place } = await import('./sending');
    const outcome = await place(page, lines);
    if (!outcome) return;
    page.gv.refreshhomerequire = true;
    Object.assign(page, { comment: '', name: '', noteToggle: false });
    if (outcome === 'stored') {
      page.flag('orderPlaced', NOTICE_MS);
      await page.held.wait('covered', COVERED_MS);
    }
    page.cartLines.replace(page.lines.flatMap(line => unsentPart(line, sent.get(line) ?? 0)));
    // A queued order has no notice: the guests see it among the table's orders instead.
    if (outcome === 'queued') page.switchPanel('history');
    else leaveEmptyCart(page);
  } catch (error) {
    whileShown(page.held, 'failure', failureNotice(page.messages, 'Your order was not placed.', error));
  } finally {
    page.placeorderLoading = false;
  }
}

function askForName(page: ClienttabletPage) {
  page.flag('warningCustomerDetail', 2000);
  page.presentToast(page.name === undefined ? 'Please enter your name.' : 'The name should be over 2 letters', { color: 'danger' });
}

function unsentPart(line: OrderLine, sent: number): OrderLine[] {
  if (!sent) return [line];
  return line.quantity > sent ? [{ ...line, ...withQuantity(line, line.quantity - sent) }] : [];
}
