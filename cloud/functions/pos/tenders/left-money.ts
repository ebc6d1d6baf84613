import {
  type BillDocket,
  billPath,
  cashinoutPath,
  DAY_MS,
  docIn,
  isPaid,
  type Order,
  type Tender,
  tenderPath,
  toDate,
  uuid,
} from '#records';
import { isOver } from '#records/bills';
import { billOfTender, forgottenText, isOff, leftText, placeOf } from '#records/tenders';
import type { Transaction } from '../../documents';
import type { Resources } from '../../function';
import { tellStaff } from './checks';
import { billsOf, isPaidBy, notAhead, ordersOf, takenOn } from './reading';
import { noteUnplaced } from './unplaced-money';

/**
 * Free money counts for its orders while one of them is open. Once other tills were paid for all of them, or have cancelled them, nobody
 * would open them again: then it gets a bill of its own, and staff are told. So does money whose bill nobody has completed within a day, or a
 * waiter could keep cash that no report asks for. `missing` says what has become of its orders if there are none.
 */
export async function settleFreeMoney(shopkey: string, id: string, { documents, now }: Resources, missing?: 'deleted' | 'never placed') {
  await documents.transaction(async transaction => {
    const path = tenderPath(shopkey, id);
    const tender = await transaction.get(path);
    if (tender?.bill !== null) return;
    const orders = (await ordersOf(transaction, shopkey, tender.orders)).flatMap(order => order ?? []);
    if (isOff(tender) || (!orders.length && missing === 'deleted')) return close(transaction, shopkey, id, tender);
    // What a till brings after days without a connection may still be arriving when it is first seen.
    const isForgotten = missing && tender.unplaced && Number(now) - Number(toDate(tender.takenAt)) > DAY_MS;
    if (missing && !isForgotten && !orders.some(isOver)) noteUnplaced(transaction, shopkey, { ...tender, id }, now, !orders.length);
    if (!isForgotten && !orders.some(isOver)) return;
    // A till may have gone down before it wrote on the payment which bill has it.
    const own = (await billsOf(transaction, shopkey, tender.orders)).find(
      ({ id: key, data: bill }) => !bill.queued && orders.some(order => isPaidBy(order, key, bill)) && placeOf(bill.data ?? [], id).at >= 0,
    );
    if (own) return transaction.update(path, { bill: own.id });
    if (!isForgotten && !orders.every(isOver)) return;

    const part = billOfTender({ ...tender, id });
    const left = takenOn(part);
    if (!left) return close(transaction, shopkey, id, tender);
    const ordernoArr = orders.flatMap(({ orderinfo }) => orderinfo.orderno ?? []);
    // Not by the payment's name: another shop's may have the same.
    const billKey = `left-${uuid()}`;
    transaction.set(billPath(billKey), {
      shopkey,
      data: [part],
      tbldata: orders.slice(0, 1).map(order => docketOf(order, shopkey)),
      orderkeyArr: tender.orders,
      ordernoArr,
      stateArr: orders.map(({ detail }) => detail.state),
      // Its money lies in the drawer of the day on which it was taken.
      createdDate: notAhead(tender.takenAt, now),
    });
    transaction.update(path, { bill: billKey });
    if (!orders.length) return;
    const text = orders.every(isOver) ? leftText(left, ordernoArr, orders.some(isPaid)) : forgottenText(left, ordernoArr);
    tellStaff(transaction, shopkey, id, text);
  });
}

/** It counts for no bill. The drawer must not count only the way out of its cash. */
function close(transaction: Transaction, shopkey: string, id: string, { refunds = {} }: Tender) {
  for (const { record } of Object.values(refunds))
    if (record.cashinoutRef) transaction.delete(docIn(cashinoutPath(shopkey), record.cashinoutRef));
  transaction.update(tenderPath(shopkey, id), { bill: '' });
}

/** Without lines: they are on the bill that has paid them. A till books refunds in the shop that the docket names. */
const docketOf = ({ detail, ...order }: Order, shopkey: string): BillDocket => ({
  ...order,
  detail: { ...detail, shopkey, item: [] },
  orderkeyArr: [],
});
