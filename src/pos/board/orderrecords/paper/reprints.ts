/*
 * Sends a docket to the kitchen printers again, on the usual printers or on one that staff pick,
 * and prints the customer's receipt. Both kitchen routes end in reprintDocket, so picking a
 * printer from the sheet does not get round the pause between two reprints. The receipt route has
 * no pause and builds its bill from the order unless the caller hands one over.
 */
import type { Docket } from '#pos/orders';
import { receiptBill } from '#pos/orders/receipt';
import { receiptHeading } from '#printing';
import { type PrinterSetting, type SubBill, toDate } from '#records';
import { askOnce } from '#ui';
import type { Board } from '../../board';

/** A second tap within this time is taken for a slip of the finger. */
const REPRINT_PAUSE_MS = 900;

export function reprintDocket(board: Board, order: Docket, printer?: PrinterSetting) {
  // The order key is part of the name, so a pause on one docket leaves the others free to print.
  const pause = `reprint of ${order.orderkey}`;
  if (board.held.has(pause)) return board.presentToast('Please wait');
  board.printfunc.printforkitchen(board.printer_setting, order, printer);
  // The mark goes on after the print call and comes off with the hold. Had the call thrown,
  // neither would be set and staff could try again at once.
  board.mark(order, { disabledPrint: true });
  board.held.after(pause, REPRINT_PAUSE_MS, () => board.mark(order, { disabledPrint: false }));
}

export async function reprintOnChosenPrinter(board: Board, order: Docket) {
  const printers = board.printer_setting;
  if (!printers.length) return board.presentToast('Please set a printer first');
  const choices = printers.map(value => ({ text: value.name ?? '', icon: 'print', value, disabled: !board.printfunc.drives(value) }));
  const ask = () => board.messages.sheet({ header: 'Select a printer', buttons: ['Cancel', ...choices] });
  const printer = await askOnce(board.heldInView, 'printer', ask);
  // The answer can also be the text of a button such as Cancel, or nothing, so the type tells a
  // chosen printer from the rest.
  if (typeof printer === 'object') reprintDocket(board, order, printer);
}

export interface OrderReceipt {
  bill: SubBill;
  customerName?: string | null;
}

function receiptOf(order: Docket): OrderReceipt {
  const { pickup, customerorder, name } = order.orderinfo;
  // The name is passed on only for a pickup order whose customerorder is null or undefined.
  return { bill: receiptBill(order), customerName: pickup === 'pickup' && customerorder == null ? name : null };
}

export function printReceipt(board: Board, order: Docket, { bill, customerName } = receiptOf(order)) {
  const { gv } = board;
  const { orderno, orderdate, shortno } = order.orderinfo;
  // Fields of shopdata come last and win over shopname if they include a name. An order date that
  // gives no date is replaced by the present time.
  const heading = receiptHeading(
    { name: board.shopname, ...board.shopdata },
    { ...order, ordernoArr: [orderno], timenow: toDate(orderdate) ?? new Date() },
  );
  board.printfunc.printreceipt(
    board.printer_setting,
    bill,
    ...heading,
    shortno,
    gv.user?.name,
    gv.receiptPrintSelected,
    customerName,
    null,
    gv.tyrosetting?.integratedReceipt,
  );
}
