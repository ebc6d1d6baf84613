import { inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { deviceKeys, GlobalVarService } from '#app';
import { DeviceStorage, type Doc } from '#platform';
import type { Order, TableOrderSession } from '#records';
import { type VisitLimits, withOrder } from './visit';

/** What this device has ordered at each shop's table. The one writer of the stored list and of `gv.tableorder`; nothing here fails. */
@Injectable({ providedIn: 'root' })
export class TableSessions {
  private readonly gv = inject(GlobalVarService);
  private readonly storage = inject(DeviceStorage);
  /** An order has joined a session. */
  readonly ordered$ = new Subject<void>();
  /** The table of the visit that ended last, and the scanned code that leads to it. A shop may refuse every other way back to its tables. */
  endedAt?: { shopkey: string; table: string; qrkey?: string | null };

  /** The list is stored whole, so reads and changes take turns. */
  private turn: Promise<unknown> = Promise.resolve();
  /** The device refused the last write: `gv` knows more than the storage. */
  private unstored = false;

  async of(shopkey: string): Promise<TableOrderSession | undefined> {
    return sessionOf(await this.inTurn(() => this.read()), shopkey);
  }

  /** Adds an order that was placed at the table of the current visit. `limits` are the shop's `POS_options`. */
  async add(order: Doc<Order>, limits?: VisitLimits) {
    // Just after a reload the page does not know its table yet.
    const table = this.gv.directorderTable || order.data.detail.tableno;
    await this.replace(order.data.detail.shopkey, earlier => [withOrder(earlier, order, table, limits, new Date())]);
    this.ordered$.next();
  }

  forget(shopkey: string) {
    return this.replace(shopkey, () => []);
  }

  private replace(shopkey: string, by: (earlier: TableOrderSession | undefined) => TableOrderSession[]) {
    return this.inTurn(async () => {
      const sessions = await this.read();
      this.gv.tableorder = [...sessions.filter(session => session.shopkey !== shopkey), ...by(sessionOf(sessions, shopkey))];
      try {
        await this.storage.set(deviceKeys.tableorder, this.gv.tableorder);
        this.unstored = false;
      } catch (error) {
        this.unstored = true;
        console.warn('The table session lasts only until the app is closed.', error);
      }
    });
  }

  /** Each scan of a code opens another tab, which may have ordered meanwhile. */
  private async read() {
    const stored = this.unstored ? null : await this.storage.get(deviceKeys.tableorder);
    return (this.gv.tableorder = stored ?? this.gv.tableorder ?? []);
  }

  private inTurn<T>(work: () => Promise<T>): Promise<T> {
    const done = this.turn.then(work);
    this.turn = done.catch(() => undefined);
    return done;
  }
}

const sessionOf = (sessions: TableOrderSession[], shopkey: string) => sessions.filter(session => session.shopkey === shopkey).at(-1);
