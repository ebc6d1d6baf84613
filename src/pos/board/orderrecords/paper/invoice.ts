/** The tax invoice of an order that was paid online, and so has no bill at the counter. */
import { mail } from 'ionicons/icons';
import type { Docket } from '#pos/orders';
import { receiptBill } from '#pos/orders/receipt';
import { askOnce } from '#ui';
import type { Board } from '../../board';

/**
 * Both ways lead back through the board. The mail is waited for, the print is not, and Cancel
 * matches neither.
 */
export async function offerInvoice(board: Board, order: Docket) {
  const way = await askOnce(board.heldInView, 'invoice', () =>
    board.messages.sheet({
      header: 'App-Paid Tax Invoice',
      buttons: [
        { text: 'Email', icon: mail },
        { text: 'Print', icon: 'print' },
        { text: 'Cancel', icon: 'close', role: 'cancel' },
      ],
    }),
  );
  if (way === 'Email') await board.getEmailAddr(order);
  if (way === 'Print') board.printdocket(order);
}

export async function mailInvoice(board: Board, order: Docket) {
  const typed = await askOnce(board.heldInView, 'mail', () =>
    board.messages.prompt({
      header: 'Email Tax Invoice',
      message: 'Would you like to send a tax invoice to the customer?',
      field: { type: 'email', placeholder: 'name@example.com' },
      ok: 'Send',
    }),
  );
  // An empty text is not a cancelled prompt and goes on to the mail service.
  if (typed === undefined) return;
  const receipt = receiptBill(order);
  // The payments are relabelled as Card on copies, so the entries of the receipt stay as they were
  // built.
  const bill = { ...receipt, paid: receipt.paid?.map(entry => ({ ...entry, type: 'Card' as const })) };
  // A falsy answer means that the mail did not go out, and staff are told; `timenow` is the time
  // of mailing, not of the order.
  if (!(await board.emailfunc.emailtaxinvoice(typed.trim(), board.shopkey, { ...order, timenow: new Date() }, bill)))
    board.emailfunc.tellInvoiceNotSent();
}
