import { orderPath, roundToCent, sumOf } from '#records';
import { listsOf } from '#records/bills';
import { PayPart } from './pay-part';
import { chargedByCounter } from './rules/counter-lines';

/** The shares of a split bill are rounded. */
const ROUNDING = 0.05;

/**
 * Plates and charges stand on no order, and a page that is opened anew may have lost them. So the orders keep how much of them the guests were
 * told of, by a printed bill or by paying. A waiter completes the bill with less only with the password.
 */
export class ToldCharges extends PayPart {
  /** Found at "Done". They can still be put on the bill, although it seems to be paid. */
  areMissing = false;

  private get orderkeys() {
    const { lockClearRemoveBill, POS_options } = this.till.shop;
    const isWatched = (lockClearRemoveBill || POS_options?.lockCancelOrder) && !this.billRecord.isStored;
    return isWatched ? listsOf(this.sale.docket).orderkeyArr : [];
  }

  private async told() {
    const { db, orderkeys } = this;
    const cached = await Promise.all(orderkeys.map(orderkey => db.cached(orderPath(orderkey)).catch(() => undefined)));
    const orders = cached.every(Boolean) ? cached : await this.currentOrders(orderkeys);
    return orders.map(order => order?.orderinfo.toldCharges ?? 0);
  }

  private get charged() {
    return chargedByCounter(this.sale.docket, this.sale.splitbill);
  }

  async check() {
    this.areMissing = sumOf(await this.told(), one => one) > this.charged + ROUNDING;
    return this.areMissing;
  }

  /** The guests have got their bill, or have paid. `corrects` where less holds too. */
  async note(corrects = false) {
    const { charged } = this;
    const told = await this.told();
    const more = roundToCent(charged - sumOf(told, one => one));
    if (told.length && (more > 0 || (more < 0 && corrects))) this.keep(0, told[0] + more);
  }

  /** The password was given for less. */
  async forget() {
    for (const [at, charges] of (await this.told()).entries()) if (charges) this.keep(at, 0);
  }

  private keep(at: number, toldCharges: number) {
    const warn = (error: unknown) => console.warn('Nobody may miss what is taken off this bill.', error);
    this.db.update(orderPath(listsOf(this.sale.docket).orderkeyArr[at]), { 'orderinfo.toldCharges': toldCharges }).catch(warn);
  }
}
