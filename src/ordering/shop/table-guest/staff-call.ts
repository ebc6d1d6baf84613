import { inject } from '@angular/core';
import { TableCalls } from '#ordering/table-session';
import { whileShown } from '#ui';
import type { ShopState } from '../shop/shop-state';

const BLOCK_MS = 10_000;

/** The bell in the header. */
export class StaffCall {
  private readonly calls = inject(TableCalls);
  waitingAttendant = false;

  constructor(private readonly shop: ShopState) {}

  get offered() {
    const { shop } = this;
    const staffAreIn = shop.open && shop.facts.openhours[shop.day]?.text !== 'Closed';
    return shop.servedAtTable && staffAreIn && shop.facts.useCallattenant;
  }

  /** A call was made moments ago. */
  get blockCalling() {
    return this.shop.held.has('blockCallingInterval');
  }

  start() {
    const { held, atTable, facts } = this.shop;
    held.release('tablecallsnap');
    this.waitingAttendant = false;
    if (atTable && facts.useCallattenant)
      held.open('tablecallsnap', () => this.calls.watch(this.table, ({ call }) => (this.waitingAttendant = !!call)));
  }

  async callattendantCheck() {
    const { messages, held } = this.shop;
    const question = messages.confirm({ header: 'Call Attanttant', message: 'Do you need help from the staff?', ok: 'Call' });
    if (await whileShown(held, 'callQuestion', question)) await this.callattendant();
  }

  async callattendant() {
    const { shop } = this;
    if (!shop.atTable) return;
    this.waitingAttendant = true;
    shop.held.after('blockCallingInterval', BLOCK_MS, () => undefined);
    const rang = await this.calls.raise(this.table, 'attendant', () => (this.waitingAttendant = false));
    shop.presentToast(rang ? 'Requested an attendant' : 'Please call to the restaurant.');
  }

  async offStaffCalling() {
    this.waitingAttendant = false;
    await this.calls.withdraw(this.table);
  }

  private get table() {
    return { shopkey: this.shop.key, table: this.shop.scannedQR };
  }
}
