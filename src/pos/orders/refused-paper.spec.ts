/*
 * Follows what the kitchen has on paper when an order refuses changes that were made offline. The
 * waiter's device prints at once while its writes wait in the queue. `pay` then has the order paid
 * elsewhere and reconnects, so the queued changes are turned away and the paper has to be put
 * right. The expected lists are all dockets printed so far, in order, so a docket too many fails
 * too.
 */
import { expect, it } from 'vitest';
import { DeviceStorage } from '#platform';
import type { Order } from '#records';
import { adding, cancelling, reworking, withLineIds } from '#records/line-changes';
import { deviceOn, line, listeningPrinter, order, projectWith, shop, user } from '#testing';
import { OrderCancels } from '#pos/entry/cancel';
import { PrinterService } from '#printing';
import { docketOf, OrderLines } from '.';

/**
 * The ids are given before the order is stored, so that a change can name the same lines that the
 * database holds.
 */
const item = withLineIds([line({ menuname: 'Soup' }), line({ menuname: 'Steak' })]);
const tea = line({ menuname: 'Tea' });

/** A waiter whose till has lost the internet, but not its printer. The order is paid at another till meanwhile. */
async function waiterOffline() {
  const kitchen = await listeningPrinter({ docket: true });
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'], printer_autokitchen: true, canceledOrderDocketPrint: true, printer_setting: [kitchen.record] }),
    'user/sam': user({ shopkey: 'cafe1', shopowner: 'staff' }),
    'order/a': order({ state: 2, tableno: 5, item }),
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  // Resolves with the first answer, so the device knows the order before its connection is cut.
  await new Promise((next, error) => device.db.watchDoc('order/a', { next, error }));
  await device.db.setConnected(false);
  // One entry for each docket: its dishes with their "[CXL]" or "UPDATED" mark, joined by commas.
  // Other text on the paper is left out.
  const printed = () => kitchen.printed().map(text => text.match(/(\[CXL\] - |UPDATED - )?\d x \w+/g)?.join());
  const pay = async () => {
    // Has to precede the reconnection: otherwise the queued changes could reach an order that
    // still accepts them.
    await project.db.update('order/a', { 'orderinfo.paid': 'paid' });
    await device.db.setConnected(true);
  };
  return { project, kitchen, device, printed, pay, orderLines: device.get(OrderLines) };
}

it('a dish that the order refuses later is struck out on paper, and one that stays is ordered again', async () => {
  const { orderLines, printed, pay } = await waiterOffline();
  await orderLines.change('a', { lines: adding([tea]) });
  await expect.poll(printed).toEqual(['1 x Tea']);
  // Leaves the steak out of the new list, which cancels it.
  await orderLines.change('a', { lines: reworking(item, [item[0]]) });
  await expect.poll(printed, { timeout: 5000 }).toEqual(['1 x Tea', '[CXL] - 1 x Steak']);
  await pay();
  // One docket corrects both: the steak stays in the order and is cooked after all, and the tea
  // never got in.
  await expect.poll(printed, { timeout: 5000 }).toEqual(['1 x Tea', '[CXL] - 1 x Steak', '1 x Steak,[CXL] - 1 x Tea']);
});

it('a dish that was cancelled on paper is ordered again when another till has been paid for it', async () => {
  const { project, device, printed, pay } = await waiterOffline();
  const docket = docketOf('a', (await project.db.get<Order>('order/a'))!);
  await device.get(OrderCancels).cancel(docket, cancelling([item[1].lineId], { canceled: 'outstock' }), () => ({}));
  await expect.poll(printed, { timeout: 5000 }).toEqual(['[CXL] - 1 x Steak']);
  await pay();
  await expect.poll(printed, { timeout: 5000 }).toEqual(['[CXL] - 1 x Steak', '1 x Steak']);
});

it('a dish whose change never arrived is struck out after a reload', async () => {
  const { project, device, orderLines, printed } = await waiterOffline();
  await orderLines.change('a', { lines: adding([tea]) });
  await expect.poll(printed).toEqual(['1 x Tea']);
  // Copied before the database closes, as this is all that the next device gets from the first.
  // The order itself never received the tea.
  const stored = Object.fromEntries(await device.get(DeviceStorage).entries());
  await device.db.close();
  // Getting the printer service is enough to set the correction going; nothing is tapped.
  (await deviceOn(project, { uid: 'sam', session: true, stored })).get(PrinterService);
  await expect.poll(printed).toEqual(['1 x Tea', '[CXL] - 1 x Tea']);
});

it('a dish that was refused before its docket went out is on no paper', async () => {
  const { kitchen, device, orderLines, printed, pay } = await waiterOffline();
  await kitchen.switchOff();
  await orderLines.change('a', { lines: adding([tea]) });
  // The alert shows that printing has failed, so the docket is still owed when the order refuses
  // the tea.
  await expect.poll(() => device.person.sees('alert'), { timeout: 8000 }).toBe(true);
  await kitchen.switchOn();
  await pay();
  await device.person.tap('Yes, retry.');
  // Waits until no docket is owed. Without this the empty list below could pass merely because the
  // printer had not got to it yet.
  await expect.poll(() => device.get(DeviceStorage).get({ name: 'owedDockets' })).toBeNull();
  expect(printed()).toEqual([]);
});
