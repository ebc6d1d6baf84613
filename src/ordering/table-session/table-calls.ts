import { inject, Injectable } from '@angular/core';
import { PushSender } from '#app/push';
import { Database, keepWatchingDoc, type Release, serverTime } from '#platform';
import { docIn, type TableCall, tableCallsPath } from '#records';

export interface Table {
  shopkey: string;
  table: string | number;
}

export type CallKind = 'attendant' | 'checkout';

const pathOf = ({ shopkey, table }: Table) => docIn(tableCallsPath(shopkey), table);

/** A table's call for staff: a document that their screens show, and a push that rings their devices. */
@Injectable({ providedIn: 'root' })
export class TableCalls {
  private readonly db = inject(Database);
  private readonly push = inject(PushSender);

  /** No document, no call: of the two writes that end a call, a device may hear only the second. */
  watch(table: Table, next: (call: TableCall) => void): Release {
    return keepWatchingDoc(this.db, pathOf(table), { next: call => next(call ?? { call: false, checkout: false }) });
  }

  /**
   * Takes the place of the table's call of the other kind. `refused` hears when it is not on the staff's screens. False then, and when their
   * devices could not be rung.
   */
  async raise(table: Table, kind: CallKind, refused: () => void): Promise<boolean> {
    const call = { call: kind === 'attendant', checkout: kind === 'checkout', createdDate: serverTime() };
    const isShown = this.db.set(pathOf(table), call).then(
      () => true,
      error => {
        refused();
        console.warn("The call is not on the staff's screens.", error);
        return false;
      },
    );
    const isSent = await this.push.send({
      target: table.shopkey,
      title: kind === 'checkout' ? 'Checkout Request' : 'Call attendant',
      type: 'customercall',
      body: `from Table. ${table.table}${kind === 'checkout' ? ' - Check out!' : ''}`,
      sound: 'client_call.mp3',
    });
    return isSent && isShown;
  }

  /** Should the write be refused, the watch brings the call back. */
  async withdraw(table: Table) {
    try {
      await this.db.update(pathOf(table), { call: false, checkout: false });
      await this.db.delete(pathOf(table));
    } catch (error) {
      console.warn('The call was not withdrawn.', error);
    }
  }
}
