import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, DeviceStorage, type Held, type StorageKey } from '#platform';
import { clearTableCall } from '#pos/orders';
import { fieldChange, type HallPrepareRow, type Order, type TableCallRow } from '#records';
import { askOnce, Messages, tellFailure } from '#ui';
import { elapsed } from '../serving/elapsed';
import { forget, remember } from '../serving/rules';
import { Serving } from '../serving/serving';
import { SteadyList } from '../work-area/steady-list';

const TILES_KEPT = 5;
const LARGE_TILES: StorageKey<boolean> = { name: 'hallScreen_callAreaSize' };

/** The footer: what is to be prepared in the hall, and the tables that call. */
export class Tiles {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);
  private readonly serving = inject(Serving);

  readonly preparations = new SteadyList<HallPrepareRow>();
  readonly calls = new SteadyList<TableCallRow>();
  tableCallSizeBig = false;

  constructor(private readonly held: Held) {
    void this.storage.get(LARGE_TILES).then(isLarge => (this.tableCallSizeBig = !!isLarge));
  }

  toggleCallAreaSize() {
    this.tableCallSizeBig = !this.tableCallSizeBig;
    this.storage.save(LARGE_TILES, this.tableCallSizeBig);
  }

  preparedAction(row: HallPrepareRow) {
    return this.preparations.tapAway(row, this.markPrepared(row));
  }

  private async markPrepared(row: HallPrepareRow) {
    const { prepareDoneHistory } = this.gv;
    remember(prepareDoneHistory, row, TILES_KEPT);
    const done = fieldChange<Order>(`detail.itemprepare.${row.itemindex}`, true);
    if (!(await this.serving.change(row, done, 'The item was not marked as prepared.'))) forget(prepareDoneHistory, row);
  }

  tableCallAction(row: TableCallRow) {
    return this.calls.tapAway(row, this.clearCall(row));
  }

  private async clearCall(row: TableCallRow) {
    const { callDoneHistory, user } = this.gv;
    remember(callDoneHistory, row, TILES_KEPT);
    try {
      await clearTableCall(this.db, user?.shopkey ?? '', row.tableno);
    } catch (error) {
      forget(callDoneHistory, row);
      tellFailure(this.messages, "The table's call was not cleared.", error);
    }
  }

  undoPrepareDone() {
    const entries = this.gv.prepareDoneHistory.map(({ title, item, orderdate }) => {
      const count = item.quantity === 1 ? '' : `${item.quantity}X`;
      return {
        text: `${title}] - ${count}${item.hallpreparetext || item.menuname} (${elapsed(orderdate) || '-'})`,
        icon: 'information-circle',
      };
    });
    return this.showHistory('Partly Prepared Menu History', entries);
  }

  undoCallDone() {
    const entries = this.gv.callDoneHistory.map(({ tableno, tablecall, createdDate }) => ({
      text: `${tableno} (${elapsed(createdDate) || '-'})`,
      icon: tablecall.checkout ? 'receipt' : 'notifications',
    }));
    return this.showHistory('Call History', entries);
  }

  /** Only to look at: choosing an entry closes it. */
  private async showHistory(header: string, buttons: { text: string; icon: string }[]) {
    await askOnce(this.held, 'history', () => this.messages.sheet({ header, buttons }));
  }
}
