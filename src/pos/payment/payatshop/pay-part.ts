import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, DeviceStorage } from '#platform';
import { orderPath } from '#records';
import { Dialogs, Messages } from '#ui';
import { BillRecord } from './bill-record';
import { Payments } from './payments';
import { Sale } from './sale';
import { TakenMoney } from './taken-money';
import { Till } from './till';

/** What most parts of the pay page use: the five that the page provides, and the app's common services. */
export abstract class PayPart {
  readonly till = inject(Till);
  readonly sale = inject(Sale);
  readonly billRecord = inject(BillRecord);
  readonly money = inject(TakenMoney);
  readonly payments = inject(Payments);
  readonly held = this.till.held;
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);

  /** As they are stored now. One that cannot be read is left out, in its place. */
  protected currentOrders(orderkeys: string[]) {
    return Promise.all(orderkeys.map(orderkey => this.db.current(orderPath(orderkey)).catch(() => undefined)));
  }
}
