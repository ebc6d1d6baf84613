/** The taps on the serving list. */
import { fieldChange, type HallRow, lineKey, type Order, OrderState } from '#records';
import { askOnce } from '#ui';
import { unitsLeft, unitsServed } from '../serving/rules';
import type { HallscreenPage } from './hallscreen.page';

export async function singleMenuDone(page: HallscreenPage, row: HallRow) {
  const { gv, serving, rows } = page;
  if (page.HS_options.printWhenItemDone) printMenu_hall(page, row, unitsLeft(row));
  await rows.tapAway(row, serving.serve(row, gv.menuDoneHistory, gv.autoRemovePaidDocketWhenDone));
}

/** A priority option has no count of its own: the units would be taken off its dish. */
export async function doneOnebyOne(page: HallscreenPage, row: HallRow) {
  if (row.priorityopt || unitsLeft(row) <= 1) return void page.messages.toast('Quantity cannot split anymore.');
  if (page.HS_options.printWhenItemDone) printMenu_hall(page, row, 1);
  await countServed(page, row, unitsServed(row) + 1);
}

export async function backOnebyOne(page: HallscreenPage, row: HallRow) {
  if (unitsServed(row)) await countServed(page, row, unitsServed(row) - 1);
}

const countServed = ({ serving }: HallscreenPage, row: HallRow, units: number) =>
  serving.change(row, fieldChange<Order>(`itemsplit.${lineKey(row.itemindex)}`, units), 'The quantity was not changed.');

export async function undoMenuDone({ gv, held, messages, serving }: HallscreenPage) {
  const buttons = gv.menuDoneHistory.map(serve => ({
    text: `${serve.title}] ${serve.item.menuname} x ${serve.item.quantity} - ${serve.time}`,
    icon: serve.updatedata['detail.state'] === OrderState.done ? 'document' : undefined,
    value: serve,
  }));
  const chosen = await askOnce(held, 'history', () => messages.sheet({ header: 'Undo Complete Serve', buttons }));
  if (chosen) await serving.undo(chosen, gv.menuDoneHistory);
}

/** `quantity` stands on the paper in place of the line's own. */
export function printMenu_hall({ parent, gv, printService }: HallscreenPage, { orderkey, itemindex }: HallRow, quantity?: number) {
  const order = parent?.orders.find(docket => docket.orderkey === orderkey);
  if (!order) return;
  const item = order.detail.item.map((line, index) => (index === itemindex && quantity ? { ...line, quantity } : line));
  printService.printforkitchen(gv.printer_setting, { ...order, detail: { ...order.detail, item } }, null, itemindex + 1);
}
