import { inject } from '@angular/core';
import { Database, type Doc, type Held, isUnreachable, keepWatching, type QueryResult } from '#platform';
import { docketOf, tableBillDocket } from '#pos/orders';
import { type Bill, billPath, deepCopy, type DocPath, isEqual, type Order, orderPath, type SubBill } from '#records';
import { billsOfOrders, holdsPayments, isGivenBack, listsOf, ordersOn, subBillsOf, withPaidCheck } from '#records/bills';
import { haveSamePayments, NO_REFUNDS, paidParts, restoredBill, restoredLines } from '#records/tenders';
import { askOnce, Messages } from '#ui';
import { BillOrderHelper } from '../bill-order-helper';
import { isUnpaid, SavedBills } from '../saved-bills';
import type { Books } from './books';
import type { Rebuilding } from './rebuilding';
import type { Sale } from './sale';
import type { Splitting } from './splitting';
import type { Till } from './till';

const RETRY_MS = 5000;

const totalsOf = (bills: SubBill[]) => bills.map(bill => bill.total);

/**
 * An old bill may lack its sub-bills or its docket. Nothing of it can be shown, and the others count as if it were not there. Nor does one that
 * was completed without a connection count: while its orders are open, its money is free.
 */
const hasDetails = ({ data }: Doc<Partial<Bill>>) => !data.queued && !!data.data?.length && !!data.tbldata?.length;

const isPaidBill = ({ data }: Doc<Bill>) => data.data.every(bill => bill.paydone);

const isOfOrders = ({ data }: Doc<Bill>, orderkeys: string[]) => data.orderkeyArr.every(orderkey => orderkeys.includes(orderkey));

/** Staff may delete the bill of a single order only, so two that several orders share never become one: they are paid one after the other. */
function ordersOfOtherGroups(bills: Doc<Bill>[]) {
  const [first, ...others] = bills.flatMap(({ data }) => (data.orderkeyArr.length > 1 ? [data.orderkeyArr] : []));
  return others.filter(orderkeys => !orderkeys.some(orderkey => first.includes(orderkey))).flat();
}

async function readAll<T>(ids: string[], read: (id: string) => Promise<T | undefined>) {
  const docs = await Promise.all(ids.map(read));
  return docs.flatMap((data, at): Doc<T>[] => (data ? [{ id: ids[at], data }] : []));
}

/** Finds stored bills that their orders are not paid by: placed half paid, or queued as a payment while the lines changed. */
export class HalfPaid {
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly savedBills = inject(SavedBills);
  private readonly orderHelper = inject(BillOrderHelper);

  constructor(
    private readonly sale: Sale,
    private readonly till: Till,
    private readonly splitting: Splitting,
    private readonly books: Books,
    private readonly rebuilding: Rebuilding,
    private readonly leave: () => Promise<void>,
    private readonly held: Held,
  ) {}

  async loadUnfinished() {
    const { sale, books, db, held } = this;
    const { orderkeyArr = [], detail } = sale.docket;
    if (!orderkeyArr.length) return;
    const query = billsOfOrders(detail.shopkey, orderkeyArr);
    const found = await held.latest(
      'unfinished bill',
      db.list(query).catch(() => []),
    );
    const isOwn = (bill: Doc<Bill>) => isOfOrders(bill, orderkeyArr);
    // What was paid on a bill that other orders share counts for all of them, unless it was given back.
    const counted = found.filter(bill => hasDetails(bill) && !bill.data.onlinepay && (isOwn(bill) || holdsPayments(bill.data.data)));
    const later = ordersOfOtherGroups(counted);
    const bills = counted.filter(bill => !isOfOrders(bill, later));
    const isPaid = bills.length > 0 && bills.every(isPaidBill) && !(await held.latest('paid', this.savedBills.isOpen(sale)));
    const isAsOpened = !later.length && bills.every(isOwn);
    const orders = isAsOpened ? [] : await held.latest('orders of the bill', this.knownOrders(bills));
    if (!bills.length || !orders || books.storedBill || sale.onCheckout) return;
    // The board has yet to hear of it. What is taken here would go onto its bill without a word.
    if (isPaid) return void this.leavePaid();

    if (isAsOpened) this.takeUpStored(bills);
    else this.showChanges({ bills, orders: orders.filter(({ id }) => !later.includes(id)) });
    if (later.length) this.till.presentToast('The other orders have a bill of their own. Please check them out next.', 5000);
    sale.checkpaid();
    const next = ({ docs }: QueryResult<Bill>) => this.follow(docs.filter(hasDetails));
    held.open('stored bill', () => keepWatching(db, query, { next }));
  }

  private tellPaid() {
    return askOnce(this.held, 'outdated', () =>
      this.messages.alert({ header: 'Already paid', message: 'This order has already been paid.' }),
    );
  }

  private async leavePaid() {
    if ((await this.tellPaid()) && !holdsPayments(this.sale.splitbill)) await this.leave();
  }

  private takeUpStored(bills: Doc<Bill>[]) {
    const { sale, books, rebuilding } = this;
    // The others go into the largest: staff may delete the bill of a single order only.
    const [first, ...others] = bills.toSorted((one, other) => other.data.orderkeyArr.length - one.data.orderkeyArr.length);
    const { orderkeyArr } = listsOf(sale.docket);
    const isJoined = ({ data }: Doc<Bill>) => orderkeyArr.some(orderkey => !listsOf(data.tbldata[0]).orderkeyArr.includes(orderkey));
    const paid = [first, ...others].filter(bill => isPaidBill(bill) && isJoined(bill));
    const earlier = {
      lines: [first, ...others].flatMap(({ data }) => data.tbldata[0].detail.item),
      bills: [...subBillsOf([first, ...others].filter(bill => !paid.includes(bill))), ...(paid.length ? paidParts(subBillsOf(paid)) : [])],
    };
    sale.noteChange(earlier.bills);
    rebuilding.takeUp(earlier, books.storedBill?.data ?? earlier.bills);
    for (const { data } of [...others, first]) rebuilding.takeRefunds(data.tbldata[0].orderinfo);
    sale.billKey = first.id;
    books.absorbedBills = others.map(({ id }) => id);
    books.noteStored({ data: sale.keptBill, tbldata: sale.tbldata }, false);
  }

  /** What another till changes shows here at once, so that nothing is paid twice. Whatever is being done here goes first. */
  private follow(found: Doc<Bill>[]) {
    const { books, sale } = this;
    books.whenFree('stored bill changed', () => {
      const isNews = found.length > 0 && (found.some(isPaidBill) || !haveSamePayments(subBillsOf(found), sale.splitbill));
      if (isNews && !books.storedBill?.isCompleted) void this.takeInChanges(found);
    });
  }

  private async takeInChanges(found: Doc<Bill>[]) {
    const { books, held } = this;
    const { storedBill } = books;
    try {
      // What was queued here and has yet to reach the bill would look as if it had been taken off there.
      const reading = this.orderHelper.delivered(this.sale.billKey).then(() => this.readStored(found));
      const stored = await held.latest('stored bill now', reading);
      if (books.storedBill === storedBill && !books.isBusy) this.showChanges(stored);
      else this.follow(found);
    } catch (error) {
      console.warn('What another till has changed does not show yet.', error);
      if (isUnreachable(error)) held.after('stored bill changed', RETRY_MS, () => this.follow(found));
    }
  }

  private showChanges({ bills, orders }: { bills: Doc<Bill>[]; orders: Doc<Order>[] }) {
    const { sale, books, rebuilding } = this;
    const open = orders.filter(({ data }) => isUnpaid(data));
    const paid = open.length ? undefined : bills.find(isPaidBill);
    if (paid) return this.showPaid(paid);
    const unpaid = bills.filter(({ data }) => open.some(({ id }) => data.orderkeyArr.includes(id)));
    const { orderkeyArr } = listsOf(sale.docket);
    const isShown = open.every(({ id }) => orderkeyArr.includes(id)) && haveSamePayments(subBillsOf(unpaid), sale.splitbill);
    // A saved bill may have brought back the same payments.
    if (!unpaid.length || (books.storedBill && isShown)) return;
    const isAsStored = !books.storedBill || isEqual(totalsOf(sale.splitbill), totalsOf(books.storedBill.data));
    // The bill may have been completed before it got more orders.
    const completed = orders.filter(({ data }) => unpaid.some(({ id }) => id === data.orderinfo.billKey));
    // Their guests had paid twice. The other bill was given back, so this one pays them.
    // It says so itself once it has got more orders, and is paid in part.
    const takesPlace = (bill: Doc<Bill>) => isPaidBill(bill) || bill.data.tbldata[0].orderinfo.refunded === false;
    const isPaidFor = ({ id }: Doc<Order>) => unpaid.some(bill => takesPlace(bill) && bill.data.orderkeyArr.includes(id));
    const leftToThis = orders.filter(order => !completed.includes(order) && isGivenBack(order.data) && isPaidFor(order));
    const shown = [...completed, ...leftToThis, ...open];
    rebuilding.renewDocket(shown);
    if (leftToThis.length) Object.assign(sale.docket.orderinfo, NO_REFUNDS);
    this.takeUpStored(unpaid.map(bill => this.ofOrders(bill, shown)));
    // "Done" must know that this bill now pays them. One that was refunded in part lacks the mark.
    if (leftToThis.length) sale.docket.orderinfo.refunded ??= false;
    if (!isAsStored) rebuilding.askToRepeat();
  }

  /**
   * Without those of its orders that another bill has paid. What guests got back for these would otherwise lower the price of what has
   * joined the others.
   */
  private ofOrders(bill: Doc<Bill>, shown: Doc<Order>[]): Doc<Bill> {
    const { data, tbldata } = bill.data;
    const orderkeys = ordersOn(bill.data);
    const own = shown.filter(({ id }) => orderkeys.includes(id));
    const isRefunded = isPaidBill(bill) && data.some(part => part.refundedFromTotal);
    if (!isRefunded || !own.length || own.length === orderkeys.length) return bill;
    const earlier = { lines: tbldata[0].detail.item, bills: data };
    const docket = tableBillDocket(own.map(order => docketOf(order.id, order.data)).reverse(), new Date());
    const detail = { ...tbldata[0].detail, item: restoredLines(earlier, docket) };
    const parts = restoredBill(earlier, docket, this.sale.exemptions);
    return { ...bill, data: { ...bill.data, data: parts, tbldata: [{ ...tbldata[0], detail }] } };
  }

  /** In the order of the bill, with the docket's. Nothing when the device is offline and lacks one. */
  private knownOrders(bills: Doc<Bill>[]) {
    const orderkeys = new Set([...bills.flatMap(({ data }) => data.orderkeyArr), ...listsOf(this.sale.docket).orderkeyArr]);
    return readAll([...orderkeys], id => this.db.current(orderPath(id))).catch(() => undefined);
  }

  /** With the orders that the bill has got meanwhile. What the device knows may be older than what it has stored itself. */
  private async readStored(found: Doc<Bill>[]) {
    const { docket, billKey } = this.sale;
    const read = <T>(pathOf: (id: string) => DocPath<T>, ids: string[]) =>
      readAll(ids, id => this.db.get(pathOf(id), { serverOnly: true }));
    const { orderkeyArr } = listsOf(docket);
    const ids = found.flatMap(({ id, data }) => (data.onlinepay ? [] : id));
    const stored = await read(billPath, ids);
    const own = stored.filter(bill => bill.id === billKey || isOfOrders(bill, orderkeyArr));
    // It may have gone into that of a larger group.
    const bills = own.length ? own : stored;
    const orderkeys = new Set([...orderkeyArr, ...bills.flatMap(({ data }) => data.orderkeyArr)]);
    return { bills, orders: await read(orderPath, [...orderkeys]) };
  }

  private showPaid({ id, data }: Doc<Bill>) {
    const { sale, books } = this;
    sale.billKey = id;
    books.absorbedBills = [];
    sale.tbldata = deepCopy(data.tbldata);
    sale.noteChange(data.data);
    sale.splitbill = data.data.map(withPaidCheck);
    this.splitting.switchBill(0);
    books.followStoredBill();
    void this.tellPaid();
  }
}
