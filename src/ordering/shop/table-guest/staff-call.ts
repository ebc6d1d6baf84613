import { whileShown } from '#ui';
import type { ShopPage } from '../shop/shop.page';

const BLOCK_MS = 10_000;

/** The bell in the header. */
export class StaffCall {
  waitingAttendant = false;

  constructor(private readonly page: ShopPage) {}

  get offered() {
    const { page } = this;
    const staffAreIn = page.open && page.openhours[page.day]?.text !== 'Closed';
    return page.servedAtTable && staffAreIn && page.useCallattenant;
  }

  /** A call was made moments ago. */
  get blockCalling() {
    return this.page.held.has('blockCallingInterval');
  }

  start() {
    const { held, calls, atTable, useCallattenant } = this.page;
    held.release('tablecallsnap');
    this.waitingAttendant = false;
    if (atTable && useCallattenant)
      held.open('tablecallsnap', () => calls.watch(this.table, ({ call }) => (this.waitingAttendant = !!call)));
  }

  async callattendantCheck() {
    const { page } = this;
    const question = page.messages.confirm({ header: 'Call Attanttant', message: 'Do you need help from the staff?', ok: 'Call' });
    if (await whileShown(page.held, 'callQuestion', question)) await this.callattendant();
  }

  async callattendant() {
    const { page, table } = this;
    if (!page.atTable) return;
    this.waitingAttendant = true;
    page.held.after('blockCallingInterval', BLOCK_MS, () => undefined);
    page.calls.raise(table).catch(error => {
      this.waitingAttendant = false;
      console.warn("The call is not on the staff's screens.", error);
    });
    const rang = await page.calls.ring(table);
    page.presentToast(rang ? 'Requested an attendant' : 'Please call to the restaurant.');
  }

  /** Should the write be refused, the watch brings the call back. */
  async offStaffCalling() {
    this.waitingAttendant = false;
    await this.page.calls.withdraw(this.table).catch(error => console.warn('The call was not withdrawn.', error));
  }

  private get table() {
    return { shopkey: this.page.key, table: this.page.scannedQR };
  }
}
