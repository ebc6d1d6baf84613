import { inject, Injectable } from '@angular/core';
import { OrderChecks, StaffOrders } from '#ordering/cart/checkout';
import { type OrderLine, printsDocketsAutomatically } from '#records';
import { cartEntryOf } from '#records/lines';
import { buildStaffOrder } from '#records/sale';
import type { GuestTable } from './guest-table';

/** Sends the guests' orders, and prints them. It is fetched behind the attract screen. */
@Injectable({ providedIn: 'root' })
export class GuestOrders {
  private readonly checks = inject(OrderChecks);
  readonly staffOrders = inject(StaffOrders);

  /** Nothing when one of the shop's rules stands against the order; the guests have been told which. */
  async place({ gv, shopkey, ordersAt, tableTimer, shop, pickup }: GuestTable, item: OrderLine[], name?: string, comment?: string | null) {
    const shopdata = shop();
    // An order that arrives late begins as new, so that staff notice it.
    const isLate = gv.networkState?.connected === false && pickup() !== 'delivery';
    const orderdata = buildStaffOrder(
      {
        from: 'tablet',
        entry: { ...cartEntryOf({ shopkey, shopdata }), item },
        shop: isLate ? { POS_options: { displayProcess: shopdata.POS_options?.displayProcess } } : shopdata,
        pickup: pickup(),
        by: { name, contact: '', uid: null },
        table: ordersAt,
        tableName: gv.directorderTableName ? String(gv.directorderTableName) : null,
        info: { comment, pax: tableTimer?.pax || null },
      },
      new Date(),
    );
    if (!(await this.checks.meetsRules(orderdata.detail, ordersAt || null, shopdata.cart_option))) return undefined;
    const { id, outcome } = await this.staffOrders.place({ orderdata });
    this.staffOrders.printIfTaken(orderdata, shopdata, id);
    // Where the kitchen has only its display, a till sees to the stickers, as it does for guests' phones.
    if (!shopdata.KDS || printsDocketsAutomatically(shopdata)) this.staffOrders.labelIfTaken(orderdata, shopdata, id);
    return outcome;
  }
}
