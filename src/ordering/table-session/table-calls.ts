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

  /** Takes the place of the table's call of the other kind. */
  raise(table: Table, kind: CallKind = 'attendant') {
    return this.db.set(pathOf(table), { call: kind === 'attendant', checkout: kind === 'checkout', createdDate: serverTime() });
  }

  /** False when the push did not go out. */
  ring({ shopkey, table }: Table, kind: CallKind = 'attendant') {
    return this.push.send({
      target: shopkey,
      title: kind === 'checkout' ? 'Checkout Request' : 'Call attendant',
      type: 'customercall',
      body: `from Table. ${table}${kind === 'checkout' ? ' - Check out!' : ''}`,
      sound: 'client_call.mp3',
    });
  }

  async withdraw(table: Table) {
    await this.db.update(pathOf(table), { call: false, checkout: false });
    await this.db.delete(pathOf(table));
  }
}
