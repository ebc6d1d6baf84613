// A stored bill that its orders are not paid by: one that was placed half paid, or whose payment was queued while its lines changed.
import { type Doc, isUnreachable, keepWatching, type QueryResult } from '#platform';
import { docketOf, tableBillDocket } from '#pos/orders';
import { type Bill, billPath, deepCopy, type DocPath, isEqual, type Order, orderPath, type SubBill } from '#records';
import { billsOfOrders, holdsPayments, isGivenBack, listsOf, ordersOn, subBillsOf, withPaidCheck } from '#records/bills';
import { isUnpaid } from '../saved-bills';
import type { PayatshopPage } from './payatshop.page';
import { NO_REFUNDS } from './rules/refund';
import { haveSamePayments, paidParts, restoredBill, restoredLines } from './rules/restore';
import { askToRepeat, isBusy, renewDocket, takeRefunds, takeUp, whenFree } from './saved-bill';
import { followStoredBill, noteChange, noteStored } from './stored-bill';

const RETRY_MS = 5000;

const totalsOf = (bills: SubBill[]) => bills.map(bill => bill.total);

/** An old bill may lack its sub-bills or its docket. Nothing of it can be shown, and the others count as if it were not there. */
const hasDetails = ({ data }: Doc<Partial<Bill>>) => !!data.data?.length && !!data.tbldata?.length;

const isPaidBill = ({ data }: Doc<Bill>) => data.data.every(bill => bill.paydone);

const isOfOrders = ({ data }: Doc<Bill>, orderkeys: string[]) => data.orderkeyArr.every(orderkey => orderkeys.includes(orderkey));

export async function loadUnfinished(page: PayatshopPage): Promise<void> {
  const { orderkeyArr = [], detail } = page.docket;
  if (!orderkeyArr.length) return;
  const query = billsOfOrders(detail.shopkey, orderkeyArr);
  const found = await page.held.latest(
    'unfinished bill',
    page.db.list(query).catch(() => []),
  );
  const isOwn = (bill: Doc<Bill>) => isOfOrders(bill, orderkeyArr);
  // What was paid on a bill that other orders share counts for all of them, unless it was given back.
  const counted = found.filter(bill => hasDetails(bill) && !bill.data.onlinepay && (isOwn(bill) || holdsPayments(bill.data.data)));
  const later = ordersOfOtherGroups(counted);
  const bills = counted.filter(bill => !isOfOrders(bill, later));
  const isPaid = bills.length > 0 && bills.every(isPaidBill) && !(await page.held.latest('paid', page.savedBills.isOpen(page)));
  const isAsOpened = !later.length && bills.every(isOwn);
  const orders = isAsOpened ? [] : await page.held.latest('orders of the bill', knownOrders(page, bills));
  if (!bills.length || !orders || page.storedBill || page.onCheckout) return;
  // The board has yet to hear of it. What is taken here would go onto its bill without a word.
  if (isPaid) return tellPaid(page);

  if (isAsOpened) takeUpStored(page, bills);
  else showChanges(page, { bills, orders: orders.filter(({ id }) => !later.includes(id)) });
  if (later.length) page.presentToast('The other orders have a bill of their own. Please check them out next.', 5000);
  page.checkpaid();
  const next = ({ docs }: QueryResult<Bill>) => followUnfinished(page, docs.filter(hasDetails));
  page.held.open('stored bill', () => keepWatching(page.db, query, { next }));
}

/** Staff may delete the bill of a single order only, so two that several orders share never become one: they are paid one after the other. */
function ordersOfOtherGroups(bills: Doc<Bill>[]) {
  const [first, ...others] = bills.flatMap(({ data }) => (data.orderkeyArr.length > 1 ? [data.orderkeyArr] : []));
  return others.filter(orderkeys => !orderkeys.some(orderkey => first.includes(orderkey))).flat();
}

const tellPaid = ({ messages }: PayatshopPage) =>
  void messages.alert({ header: 'Already paid', message: 'This order has already been paid.' });

function takeUpStored(page: PayatshopPage, bills: Doc<Bill>[]) {
  // The others go into the largest: staff may delete the bill of a single order only.
  const [first, ...others] = bills.toSorted((one, other) => other.data.orderkeyArr.length - one.data.orderkeyArr.length);
  const { orderkeyArr } = listsOf(page.docket);
  const isJoined = ({ data }: Doc<Bill>) => orderkeyArr.some(orderkey => !listsOf(data.tbldata[0]).orderkeyArr.includes(orderkey));
  const paid = [first, ...others].filter(bill => isPaidBill(bill) && isJoined(bill));
  const earlier = {
    lines: [first, ...others].flatMap(({ data }) => data.tbldata[0].detail.item),
    bills: [...subBillsOf([first, ...others].filter(bill => !paid.includes(bill))), ...(paid.length ? paidParts(subBillsOf(paid)) : [])],
  };
  noteChange(page, earlier.bills);
  takeUp(page, earlier, page.storedBill?.data ?? earlier.bills);
  for (const { data } of [...others, first]) takeRefunds(page, data.tbldata[0].orderinfo);
  page.billKey = first.id;
  page.absorbedBills = others.map(({ id }) => id);
  noteStored(page, { data: page.keptBill, tbldata: page.tbldata }, false);
}

/** What another till changes shows here at once, so that nothing is paid twice. Whatever is being done here goes first. */
function followUnfinished(page: PayatshopPage, found: Doc<Bill>[]) {
  whenFree(page, 'stored bill changed', () => {
    const isNews = found.length > 0 && (found.some(isPaidBill) || !haveSamePayments(subBillsOf(found), page.splitbill));
    if (isNews && !page.storedBill?.isCompleted) void takeInChanges(page, found);
  });
}

async function takeInChanges(page: PayatshopPage, found: Doc<Bill>[]) {
  const { storedBill, orderHelper, billKey } = page;
  try {
    // What was queued here and has yet to reach the bill would look as if it had been taken off there.
    const reading = orderHelper.settle(billKey).then(() => readStored(page, found));
    const stored = await page.held.latest('stored bill now', reading);
    if (page.storedBill === storedBill && !isBusy(page)) showChanges(page, stored);
    else followUnfinished(page, found);
  } catch (error) {
    console.warn('What another till has changed does not show yet.', error);
    if (isUnreachable(error)) page.held.after('stored bill changed', RETRY_MS, () => followUnfinished(page, found));
  }
}

function showChanges(page: PayatshopPage, { bills, orders }: Awaited<ReturnType<typeof readStored>>) {
  const open = orders.filter(({ data }) => isUnpaid(data));
  const paid = open.length ? undefined : bills.find(isPaidBill);
  if (paid) return showPaid(page, paid);
  const unpaid = bills.filter(({ data }) => open.some(({ id }) => data.orderkeyArr.includes(id)));
  const { orderkeyArr } = listsOf(page.docket);
  const isShown = open.every(({ id }) => orderkeyArr.includes(id)) && haveSamePayments(subBillsOf(unpaid), page.splitbill);
  // A saved bill may have brought back the same payments.
  if (!unpaid.length || (page.storedBill && isShown)) return;
  const isAsStored = !page.storedBill || isEqual(totalsOf(page.splitbill), totalsOf(page.storedBill.data));
  // The bill may have been completed before it got more orders.
  const completed = orders.filter(({ data }) => unpaid.some(({ id }) => id === data.orderinfo.billKey));
  // Their guests had paid twice. The other bill was given back, so this one pays them.
  // It says so itself once it has got more orders, and is paid in part.
  const takesPlace = (bill: Doc<Bill>) => isPaidBill(bill) || bill.data.tbldata[0].orderinfo.refunded === false;
  const isPaidFor = ({ id }: Doc<Order>) => unpaid.some(bill => takesPlace(bill) && bill.data.orderkeyArr.includes(id));
  const leftToThis = orders.filter(order => !completed.includes(order) && isGivenBack(order.data) && isPaidFor(order));
  const shown = [...completed, ...leftToThis, ...open];
  renewDocket(page, shown);
  if (leftToThis.length) Object.assign(page.docket.orderinfo, NO_REFUNDS);
  const earlier = unpaid.map(bill => ofOrders(page, bill, shown));
  takeUpStored(page, earlier);
  // "Done" must know that this bill now pays them. One that was refunded in part lacks the mark.
  if (leftToThis.length) page.docket.orderinfo.refunded ??= false;
  if (!isAsStored) askToRepeat(page);
}

/**
 * Without those of its orders that another bill has paid. What guests got back for these would otherwise lower the price of what has
 * joined the others.
 */
function ofOrders({ exemptions }: PayatshopPage, bill: Doc<Bill>, shown: Doc<Order>[]): Doc<Bill> {
  const { data, tbldata } = bill.data;
  const orderkeys = ordersOn(bill.data);
  const own = shown.filter(({ id }) => orderkeys.includes(id));
  const isRefunded = isPaidBill(bill) && data.some(part => part.refundedFromTotal);
  if (!isRefunded || !own.length || own.length === orderkeys.length) return bill;
  const earlier = { lines: tbldata[0].detail.item, bills: data };
  const docket = tableBillDocket(own.map(order => docketOf(order.id, order.data)).reverse(), new Date());
  const detail = { ...tbldata[0].detail, item: restoredLines(earlier, docket) };
  return { ...bill, data: { ...bill.data, data: restoredBill(earlier, docket, exemptions), tbldata: [{ ...tbldata[0], detail }] } };
}

async function readAll<T>(ids: string[], read: (id: string) => Promise<T | undefined>) {
  const docs = await Promise.all(ids.map(read));
  return docs.flatMap((data, at): Doc<T>[] => (data ? [{ id: ids[at], data }] : []));
}

/** In the order of the bill, with the docket's. Nothing when the device is offline and lacks one. */
function knownOrders({ db, docket }: PayatshopPage, bills: Doc<Bill>[]) {
  const orderkeys = new Set([...bills.flatMap(({ data }) => data.orderkeyArr), ...listsOf(docket).orderkeyArr]);
  return readAll([...orderkeys], id => db.current(orderPath(id))).catch(() => undefined);
}

/** With the orders that the bill has got meanwhile. What the device knows may be older than what it has stored itself. */
async function readStored({ db, docket, billKey }: PayatshopPage, found: Doc<Bill>[]) {
  const read = <T>(pathOf: (id: string) => DocPath<T>, ids: string[]) => readAll(ids, id => db.get(pathOf(id), { serverOnly: true }));
  const { orderkeyArr } = listsOf(docket);
  const ids = found.flatMap(({ id, data }) => (data.onlinepay ? [] : id));
  const stored = await read(billPath, ids);
  const own = stored.filter(bill => bill.id === billKey || isOfOrders(bill, orderkeyArr));
  // It may have gone into that of a larger group.
  const bills = own.length ? own : stored;
  const orderkeys = new Set([...orderkeyArr, ...bills.flatMap(({ data }) => data.orderkeyArr)]);
  return { bills, orders: await read(orderPath, [...orderkeys]) };
}

function showPaid(page: PayatshopPage, { id, data }: Doc<Bill>) {
  page.billKey = id;
  page.absorbedBills = [];
  page.tbldata = deepCopy(data.tbldata);
  noteChange(page, data.data);
  page.splitbill = data.data.map(withPaidCheck);
  page.switchBill(0);
  followStoredBill(page);
  tellPaid(page);
}
