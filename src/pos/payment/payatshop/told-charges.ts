import { type CounterCharges, isEqual, orderPath, roundToCent, sumOf } from '#records';
import { listsOf } from '#records/bills';
import { PayPart } from './pay-part';
import { chargesOn } from './rules/counter-lines';

const NONE: CounterCharges = { dollars: 0, percent: 0 };

/** Of orders that are on one bill. Only one of them has what was on it as a whole. */
const together = (charges: CounterCharges[]): CounterCharges => ({
  dollars: sumOf(charges, ({ dollars }) => dollars),
  percent: Math.max(0, ...charges.map(({ percent }) => percent)),
});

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
    return orders.map(order => order?.orderinfo.toldCharges ?? NONE);
  }

  private get charges() {
    return chargesOn(this.sale.docket, this.sale.splitbill);
  }

  async check() {
    const { dollars, percent } = together(await this.told());
    this.areMissing = dollars > this.charges.dollars || percent > this.charges.percent;
    return this.areMissing;
  }

  /** The guests have got their bill, or have paid. `corrects` where less holds too. */
  async note(corrects = false) {
    const { charges } = this;
    const told = await this.told();
    const before = together(told);
    const { dollars, percent } = corrects
      ? charges
      : { dollars: Math.max(charges.dollars, before.dollars), percent: Math.max(charges.percent, before.percent) };
    if (told.length && !isEqual({ dollars, percent }, before))
      this.keep(0, { dollars: roundToCent(told[0].dollars + dollars - before.dollars), percent });
  }

  /** The password was given for less. */
  async forget() {
    for (const [at, charges] of (await this.told()).entries()) if (!isEqual(charges, NONE)) this.keep(at, NONE);
  }

  private keep(at: number, toldCharges: CounterCharges) {
    const warn = (error: unknown) => console.warn('Nobody may miss what is taken off this bill.', error);
    this.db.update(orderPath(listsOf(this.sale.docket).orderkeyArr[at]), { 'orderinfo.toldCharges': toldCharges }).catch(warn);
  }
}
