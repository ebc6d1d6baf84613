import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, DeviceStorage } from '#platform';
import { Dialogs, Messages } from '#ui';
import { Sale } from './sale';
import { Till } from './till';

/** What most parts of the pay page use: the till and the bill in work, which the page provides, and the app's common services. */
export abstract class PayPart {
  readonly till = inject(Till);
  readonly sale = inject(Sale);
  readonly held = this.till.held;
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
}
