import { inject, Injectable } from '@angular/core';
import { Database, serverTime } from '#platform';
import { newTableCode, shopPath, type TableCell, tableCodePath, tableNumber } from '#records';

/** The codes that guests must enter to order at a table. The cloud renews one when the table's party has left. */
@Injectable({ providedIn: 'root' })
export class TableCodes {
  private readonly db = inject(Database);

  /** The setting and the codes are stored together: a table without a code takes no orders while the shop asks for one. */
  setRequired(shopkey: string, required: boolean, cells: readonly Pick<TableCell, 'tblno'>[]) {
    return this.db.batch(writes => {
      writes.update(shopPath(shopkey), { setTableorderPassword: required });
      for (const table of new Set(cells.map(cell => tableNumber(cell.tblno))))
        if (table) writes.merge(tableCodePath(shopkey, table), required ? newTableCode(serverTime()) : { pwd: null, cartKey: null });
    });
  }

  async renew(shopkey: string, table: number) {
    const code = newTableCode(serverTime());
    return { pwd: code.pwd, outcome: await this.db.merge(tableCodePath(shopkey, table), code) };
  }
}
