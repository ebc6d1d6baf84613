// What staff do on the order board.
import type { Page } from 'playwright-core';
import { type Order, type OrderDetail, type OrderInfo, OrderState } from '#records';
import { tap } from './steps';
import type { Visit, World } from './world';

/** Opens the board, as the table shop's owner on a tablet unless told, and waits until it has loaded. */
export async function openBoard(world: World, visit: Visit = {}): Promise<Page> {
  const page = await world.open('/orderrecords', { as: 'till', screen: 'tablet', ...visit });
  await page.locator('app-board-header .date').waitFor();
  if (visit.time) await tap(page.locator('ion-alert', { hasText: "This device's clock is wrong" }), 'OK');
  return page;
}

export const cards = (page: Page) => page.locator('app-docket-card');
export const card = (page: Page, orderkey: string) => page.locator(`[data-order="${orderkey}"]`);

/** By its name, or by name and count: "Ready 2". */
export const tab = (page: Page, name: string) => page.getByRole('tab', { name });

interface OrderSketch {
  orderinfo?: Partial<Omit<OrderInfo, 'orderdate'>> & { orderdate?: Date };
  detail?: Partial<OrderDetail>;
}

/** Stores a guest's new, unpaid takeaway order of one latte at the table shop, but for what is given. */
export function storeOrder({ documents }: World, id: string, { orderinfo, detail }: OrderSketch = {}) {
  const item = [{ menukey: 'latte', menuname: 'Latte', category: 'Hot Drinks', menuprice: 5.5, quantity: 1, total: 5.5 }];
  const pickup = detail?.tableno ? 'dinein' : 'pickup';
  documents.set(`order/${id}`, {
    orderinfo: {
      orderno: '123456',
      orderdate: new Date(),
      pickup,
      customerorder: null,
      uid: null,
      paid: null,
      ordertotal: 5.5,
      ...orderinfo,
    },
    detail: { shopkey: 'till-table', shopname: 'Harbour Table', state: OrderState.new, tableno: null, processdone: null, item, ...detail },
    itemstate: {},
  });
}

export const storedOrder = ({ documents }: World, id: string) => documents.get<Order>(`order/${id}`)!;

/** Makes the test cafe, which has no orders, the current shop of "staff", and gives it the paper printers. */
export function staffAtCafe({ documents }: World, settings: object = {}) {
  const { printer_setting } = documents.get<{ printer_setting: object[] }>('list/wattle')!;
  documents.update('list/cafe1', { printer_setting, ...settings });
  documents.update('user/staff', { shopkey: 'cafe1', shopname: 'Test Cafe' });
  return { shopkey: 'cafe1', shopname: 'Test Cafe' };
}
