import { Injectable } from '@angular/core';
import { PushSender } from '#app/push';
import { Database, type Release, serverTime } from '#platform';
import { docIn, type TableCall, tableCallsPath } from '#records';

export interface Table {
  shopkey: string;
  table: string | number;
}

const pathOf = ({ shopkey, table }: Table) => docIn(tableCallsPath(shopkey), table);

/** A table's call for staff: a document that their screens show, and a push that rings their devices. */
@Injectable({ providedIn: 'root' })
export class TableCalls {
  constructor(
    private readonly db: Database,
    private readonly push: PushSender,
  ) {}

  /** No document, no call: of the two writes that end a call, a device may hear only the second. */
  watch(table: Table, next: (call: TableCall) => void): Release {
    return this.db.watchDoc(pathOf(table), {
      next: call => next(call ?? { call: false, checkout: false }),
      error: error => console.warn('The call for staff stays as it is shown.', error),
    });
  }

  raise(table: Table) {
    return this.db.set(pathOf(table), { call: true, checkout: false, createdDate: serverTime() });
  }

  /** False when the push did not go out. */
  ring({ shopkey, table }: Table) {
    return this.push.send({
      target: shopkey,
      title: 'Call attendant',
      type: 'customercall',
      body: `from Table. ${table}`,
      sound: 'client_call.mp3',
    });
  }

  async withdraw(table: Table) {
    await this.db.update(pathOf(table), { call: false, checkout: false });
    await this.db.delete(pathOf(table));
  }
}
