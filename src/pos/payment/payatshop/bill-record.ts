import { inject, Injectable } from '@angular/core';
import { Database, errorCode, keepWatchingDoc } from '#platform';
import { type Bill, billPath, deepCopy, isVoided, type SubBill, tenderPath } from '#records';
import { withPaidCheck } from '#records/bills';
import { caughtUp, haveSamePayments, named, tendersOn } from '#records/tenders';
import { FreeTenders } from '../free-tenders';
import { Sale } from './sale';
import { Till } from './till';

/** What the database has of the bill: it may be opened again, or completed while it stays on the page. */
@Injectable()
export class BillRecord {
  private readonly db = inject(Database);
  private readonly free = inject(FreeTenders);
  private readonly till = inject(Till);
  private readonly held = this.till.held;
  private readonly sale = inject(Sale);

  /** Unset while the database has no bill. "owed again": it was paid, until a payment was taken off it. */
  state?: 'half paid' | 'paid' | 'owed again';
  /** The stored bill was reset; completing writes over it. */
  previousbillid?: string | null;
  /** What it was before that. Its payments stay until others take their place. */
  beforeReset: SubBill[] = [];

  get isStored() {
    return !!this.state;
  }

  /** The order is paid before it is placed. */
  get isNewOrder() {
    return !this.isStored && !this.sale.docket.orderkeyArr?.length;
  }

  completed() {
    this.state = 'paid';
    this.previousbillid = null;
  }

  /** To be called when its payments have changed. */
  checkOwed() {
    const { onlinepay, allpaid } = this.sale;
    if (this.state === 'paid' && !onlinepay && !allpaid) this.state = 'owed again';
  }

  reset() {
    const { billKey, splitbill } = this.sale;
    this.previousbillid = billKey;
    this.beforeReset = [...this.beforeReset, ...splitbill];
    if (this.state === 'paid') this.state = 'owed again';
  }

  /** What another till gives back or takes shows here at once, so that nothing is given back twice. */
  follow() {
    const { sale, held } = this;
    this.state = sale.onlinepay || sale.allpaid ? 'paid' : 'half paid';
    const noteVoid = (isVoid: boolean) => {
      // This page's own shows here before the server has taken it, and is undone when it was refused.
      if (isVoid && !sale.isVoid && !sale.onCheckout) this.till.presentToast('Another device has voided this bill.', 5000);
      sale.isVoid = isVoid;
    };
    // Not everybody may see a voided bill.
    const failed = (error: Error) => errorCode(error) === 'permission-denied' && noteVoid(true);
    const next = async (bill: Bill | undefined): Promise<void> => {
      if (bill) noteVoid(isVoided(bill.shopkey));
      if (!bill?.data?.length) return;
      const { splitbill } = sale;
      const latest = await held.latest('latest payments', this.latestOf(bill));
      const takeIn = () => {
        if (sale.splitbill !== splitbill) return void next(bill);
        if (this.previousbillid || haveSamePayments(latest, splitbill)) return;
        Object.assign(sale.docket, deepCopy(bill.tbldata[0]));
        sale.replaceBills(latest.map(withPaidCheck));
        sale.noteRefunds();
        this.checkOwed();
      };
      sale.whenFree('payments changed', takeIn, 'refund');
    };
    held.open('stored bill', () => keepWatchingDoc(this.db, billPath(sale.billKey), { next: bill => void next(bill), failed }));
  }

  /** The bill follows its payments a moment later, and those that were changed here without a connection perhaps a day later. */
  private async latestOf({ data }: Bill): Promise<SubBill[]> {
    const { db, sale, free } = this;
    const bills = named(sale.billKey, data).map(bill => ({ ...bill, paid: bill.paid && free.withCharges(bill.paid) }));
    const reading = [...tendersOn([...bills, ...sale.splitbill])].map(async id => {
      const tender = await db.current(tenderPath(sale.docket.detail.shopkey, id)).catch(() => undefined);
      return tender?.bill === sale.billKey ? [free.latest({ ...tender, id })] : [];
    });
    return caughtUp(bills, (await Promise.all(reading)).flat());
  }
}
