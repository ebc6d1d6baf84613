import type { GlobalVarService } from '#app';
import type { DeviceStorage, Held, StorageKey } from '#platform';
import type { OrderType } from '#records';
import { askOnce, type Messages } from '#ui';
import type { CartLines } from './cart-lines';

export const ORDER_TYPE: StorageKey<OrderType> = { name: 'ordertype' };

interface Device {
  gv: GlobalVarService;
  storage: DeviceStorage;
}

export function setOrderType({ gv, storage }: Device, type: OrderType) {
  gv.pickup = type;
  storage.save(ORDER_TYPE, type);
}

/** Lines are priced for one order type, so the customer must give them up first. True if the type has changed. */
export async function switchOrderType(screen: Device & { held: Held; messages: Messages; cartLines: CartLines }, type: OrderType) {
  const { gv, held, messages, cartLines } = screen;
  if (type === (gv.pickup ?? 'pickup')) return false;
  if (cartLines.lines.length) {
    const question = { header: 'Your cart items will be cleared', message: 'Do you want to change order type?', ok: 'Change' };
    if (!(await askOnce(held, 'typeQuestion', () => messages.confirm(question)))) return false;
    cartLines.clear();
  }
  setOrderType(screen, type);
  return true;
}
