import { Injectable } from '@angular/core';
import { Database } from '#platform';
import { businessDayOn, ordersPath, type Shop, shopPath, type TableCell, tableCodePath, tableNumber } from '#records';

/** "0000" to "9999". A guest must not be able to work out the next from those before. */
export const drawTableCode = () => String(crypto.getRandomValues(new Uint32Array(1))[0] % 10_000).padStart(4, '0');

/** The codes that guests must enter to order at a table. */
@Injectable({ providedIn: 'root' })
export class TableCodes {
  constructor(private readonly db: Database) {}

  /** The setting and the codes are stored together: a table without a code takes no orders while the shop asks for one. */
  setRequired(shopkey: string, required: boolean, cells: readonly Pick<TableCell, 'tblno'>[]) {
    return this.db.batch(writes => {
      writes.update(shopPath(shopkey), { setTableorderPassword: required });
      for (const table of new Set(cells.map(cell => tableNumber(cell.tblno))))
        if (table) writes.merge(tableCodePath(shopkey, table), { pwd: required ? drawTableCode() : null });
    });
  }

  async renew(shopkey: string, table: number) {
    const pwd = drawTableCode();
    return { pwd, outcome: await this.db.merge(tableCodePath(shopkey, table), { pwd }) };
  }

  /**
   * Call it once an order at the table is finished or paid, also when that write was only queued.
   * The server is asked after it has this device's writes, so nobody should wait for it. Never fails.
   */
  async renewIfFree(shopkey: string, shop: Pick<Shop, 'setTableorderPassword' | 'resettime'>, tableno: number | string | null | undefined) {
    const table = tableNumber(tableno);
    if (!shop.setTableorderPassword || !table) return;
    try {
      await this.db.delivered();
      if (!(await this.hasOpenOrder(shopkey, table, shop.resettime))) await this.renew(shopkey, table);
    } catch (error) {
      console.warn('The table keeps its code.', error);
    }
  }

  /** Goes by the calendar date: before the shop's start hour, the orders of the night do not count. */
  private async hasOpenOrder(shopkey: string, table: number, resettime: number | undefined) {
    const { start, end } = businessDayOn(new Date(), resettime);
    const open = await this.db.list(
      {
        collection: ordersPath,
        where: [
          ['detail.shopkey', '==', shopkey],
          ['detail.tableno', '==', table],
          ['detail.processdone', '==', null],
          ['orderinfo.orderdate', '>', start],
          ['orderinfo.orderdate', '<', end],
        ],
        orderBy: ['orderinfo.orderdate'],
        limit: 1,
      },
      { serverOnly: true },
    );
    return open.length > 0;
  }
}
