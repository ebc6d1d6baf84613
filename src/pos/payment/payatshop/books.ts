import { inject } from '@angular/core';
import { keepWatchingDoc } from '#platform';
import { type Bill, billPath, deepCopy, tenderPath } from '#records';
import { type BillContent, type StoredBill, withPaidCheck } from '#records/bills';
import { caughtUp, haveSamePayments, named, paymentsOf, refundFigures } from '#records/tenders';
import { FreeTenders } from '../free-tenders';
import { PayPart } from './pay-part';

/** The bill as it is in the database: opened again, completed by itself, or placed half paid. */
export class Books extends PayPart {
  private readonly free = inject(FreeTenders);

  /** Unset while the database has none. */
  storedBill?: StoredBill;
  /** A stored bill that was reset; completing writes over it. */
  previousbillid?: string | null;
  /** The stored bill had been completed, and a payment was then taken off it here. */
  isOwedAgain = false;
  saving_tempbill = false;

  /** The order is paid before it is placed. */
  get isNewOrder() {
    return !this.storedBill && !this.sale.docket.orderkeyArr?.length;
  }

  /** Money has been taken or given back that the stored bill does not know of. A bill that was only reset has none. */
  get hasUnstoredPayments() {
    const { storedBill, previousbillid, sale } = this;
    const isKnown = !storedBill || haveSamePayments(sale.splitbill, storedBill.data);
    return !isKnown && (!previousbillid || paymentsOf(sale.splitbill).length > 0);
  }

  /** The sub-bill that a card is paying must stay where it is until the terminal has answered, and one that has changed until it is stored. */
  get isBusy() {
    return this.sale.cardPayClicked || this.sale.onCheckout || this.saving_tempbill || this.hasUnstoredPayments;
  }

  whenFree(name: string, action: () => void) {
    this.held.release(name);
    if (this.isBusy) this.held.after(name, 500, () => this.whenFree(name, action));
    else action();
  }

  noteStored({ data, tbldata }: BillContent, isCompleted: boolean) {
    const isPaid = this.sale.onlinepay || data.every(part => part.paydone);
    this.storedBill = { data, tbldata: deepCopy(tbldata), isCompleted: isCompleted && isPaid };
  }

  /** What another till gives back or takes shows here at once, so that nothing is given back twice. */
  followStoredBill() {
    const { sale, held } = this;
    this.noteStored({ data: sale.splitbill, tbldata: sale.tbldata }, true);
    const next = async (bill: Bill | undefined): Promise<void> => {
      if (!bill?.data?.length) return;
      const { splitbill } = sale;
      const latest = await held.latest('latest payments', this.latestOf(bill));
      if (sale.splitbill !== splitbill) return next(bill);
      if (this.isBusy || this.previousbillid || haveSamePayments(latest.data, splitbill)) return;
      this.show(latest);
      this.noteStored({ data: sale.splitbill, tbldata: sale.tbldata }, !!this.storedBill?.isCompleted);
    };
    held.open('stored bill', () => keepWatchingDoc(this.db, billPath(sale.billKey), { next: bill => void next(bill) }));
  }

  /** The bill follows its payments a moment later, and those that were changed here without a connection perhaps a day later. */
  private async latestOf({ data, tbldata: [docket] }: BillContent): Promise<BillContent> {
    const { db, sale, free } = this;
    const bills = named(sale.billKey, data);
    const ids = new Set(paymentsOf([...bills, ...sale.splitbill]).flatMap(({ tender }) => tender ?? []));
    const reading = [...ids].map(async id => {
      const tender = await db.current(tenderPath(docket.detail.shopkey, id)).catch(() => undefined);
      return tender?.bill === sale.billKey ? [free.latest({ ...tender, id })] : [];
    });
    const latest = caughtUp(bills, (await Promise.all(reading)).flat());
    return { data: latest, tbldata: [{ ...docket, orderinfo: { ...docket.orderinfo, ...refundFigures(docket.orderinfo, latest) } }] };
  }

  private show({ data, tbldata }: BillContent) {
    const { sale } = this;
    sale.noteChange(data);
    sale.splitbill = data.map(withPaidCheck);
    sale.splitselected = Math.min(sale.splitselected, data.length);
    Object.assign(sale.docket, deepCopy(tbldata[0]));
  }
}
