import { inject, Injectable } from '@angular/core';
import { Database, serverTime, Turns, within } from '#platform';
import { isEqual, isSameTable, newTableCode, shopPath, type TableCell, tableCodePath } from '#records';
import { findCell, type GridLimits, gridLimits, hasLayout, isTable, layoutFields, layoutOf } from '#records/layout';

/** May run several times. */
export type CellsChange = (cells: TableCell[]) => TableCell[];

const PATIENCE_MS = 10_000;

/** Changes the shop's table layout as it is stored now, so that no device writes back what it read hours ago. It needs the server. */
@Injectable({ providedIn: 'root' })
export class StoredLayout {
  private readonly db = inject(Database);

  /** A lock and its release must arrive in that order. */
  private readonly turns = new Turns();

  /** Answers with the cells as they are then stored. With `limits`, the floor is stored even if no cell has changed. */
  async change(shopkey: string, change: CellsChange, limits?: GridLimits): Promise<TableCell[]> {
    if (this.db.offline) throw Object.assign(new Error('The layout cannot be changed without a connection.'), { code: 'unavailable' });
    const store = () =>
      this.db.transaction(async transaction => {
        const shop = (await transaction.get(shopPath(shopkey))) ?? {};
        const before = layoutOf(shop);
        const fields = layoutFields(change(before), limits ?? gridLimits(shop.gridOptions));
        // A floor that was never saved has no cell by which a table's tablet could learn that it is open.
        if (limits || !hasLayout(shop) || !isEqual(before, fields.gridSet))
          transaction.update(shopPath(shopkey), { ...fields, gridOptions: limits });
        // Where the shop asks for order codes, a table without one takes no orders.
        const added = fields.gridSet.filter(cell => isTable(cell) && !findCell(before.filter(isTable), cell.tblno));
        if (shop.setTableorderPassword)
          for (const { tblno } of added) transaction.merge(tableCodePath(shopkey, Number(tblno)), newTableCode(serverTime()));
        return fields.gridSet;
      });
    return this.turns.take(shopkey, () => within(PATIENCE_MS, store()));
  }

  /** Locks or opens the customer tablet of one table, or with "every" those of all. */
  lockTablets(shopkey: string, table: number | string, clientTabletLock: boolean) {
    return this.change(shopkey, cells =>
      cells.map(cell => (table === 'every' || isSameTable(cell.tblno, table) ? { ...cell, clientTabletLock } : cell)),
    );
  }

  /** Locks a table's tablet for the time of its payment, or ends that lock. One that staff have set stays. */
  lockForCheckout(shopkey: string, table: number | string, isPaying: boolean) {
    const [from, to] = isPaying ? [false, 'checkout' as const] : ['checkout', false];
    return this.change(shopkey, cells =>
      cells.map(cell => (isSameTable(cell.tblno, table) && cell.clientTabletLock === from ? { ...cell, clientTabletLock: to } : cell)),
    );
  }
}
