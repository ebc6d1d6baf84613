import { type Order, OrderState } from '#records';
import { textOf } from '../cloud/printers/read-job';
import type { World } from './world';

/** A customer's takeaway order at the example restaurant. Its id is the name of its one dish, which its docket therefore shows. */
export function placeOrder(world: World, number: number, orderdate = new Date(), category = 'Burgers'): string {
  const id = `dish${String(number).padStart(3, '0')}`;
  const line = { menukey: id, menuname: id, category, menuprice: 18, quantity: 1, total: 18, extra: null, comment: null };
  const orderinfo = { orderno: `${100_000 + number}`, pickup: 'pickup', customerorder: true, name: 'Casey', ordertotal: 18 } as const;
  const detail: Order['detail'] = { shopkey: 'wattle', shopname: 'Wattle & Rye', state: OrderState.new, processdone: null, item: [line] };
  world.documents.set(`order/${id}`, { orderinfo: { ...orderinfo, orderdate }, detail });
  return id;
}

/** The orders whose dockets have come out of the paper printer since the cloud started. */
export const docketsOf = (world: World) =>
  world.cloud.paperPrinter.jobs.flatMap(({ bytes }) => /dish\d+/.exec(textOf(bytes).join('\n').toLowerCase())?.[0] ?? []);
