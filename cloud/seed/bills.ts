/*
 * Changes two bills that the table shop already has, copies a third as void, and records payments
 * for up to three online orders. The shop, its bills and its orders must therefore be seeded
 * first. The same facts stand in several records, such as a bill, the order inside its tbldata and
 * the order itself, so each story writes them all alike.
 */
import {
  type Bill,
  type BillAdjust,
  cashinoutPath,
  docIn,
  type Order,
  type PaidEntry,
  type PayoutEvent,
  roundToCent,
  type SubBill,
  voidedShopkey,
} from '#records';
import { withPaidCheck, withTotals } from '#records/bills';
import { payoutEvent, payoutEventPath } from '../functions/payouts';
import type { Seeding } from './seeding';
import { tills } from './till';

const shopkey = tills.table.key;
const paidWith = (bill: SubBill, ...paid: PaidEntry[]) => withPaidCheck({ ...bill, paid });

/** Gives some bills of the table shop's day a story, and its app orders their bills and payout events. */
export function seedBills(seeding: Seeding) {
  const { documents } = seeding;
  // The owner sees void bills, and voids.
  documents.update('user/till', { removedcansee: true, removedcandelete: true });
  const bills = documents.list<Bill>({ collection: 'bill', where: [['shopkey', '==', shopkey]], orderBy: ['createdDate'] });
  // Takes the first three of the last five bills, so the two latest stay as they are. With fewer
  // than three bills, split would be undefined and the code below would throw.
  const [voided, refunded, split] = bills.slice(-5);

  const staff: BillAdjust = { title: 'discount', name: 'Staff', rate: 10, type: '%', amount: 0, inherit: 'yes' };
  const [whole] = split.data.data;
  // The discount is a tenth of the whole bill's subtotal, as a negative amount: 40 gives -4. The
  // totals must be worked out here, because the payments below are taken from half.total.
  const half = withTotals({ ...whole, splitby: 2, adjusttotal: [{ ...staff, amount: roundToCent(-whole.subtotal / 10) }] });
  // The second half is paid in two ways. Of a total of 18, 5 is cash and 13 goes on the card, so
  // the total has to be above 5.
  const halves = [
    paidWith(half, { type: 'Card', received: half.total }),
    paidWith(half, { type: 'Cash', received: 5 }, { type: 'Card', received: roundToCent(half.total - 5) }),
  ];
  documents.update(`bill/${split.id}`, { data: halves });

  const [sold] = refunded.data.data;
  const [docket] = refunded.data.tbldata;
  // Links the refund record in the bill to the cash-out entry, which has this reference as its id.
  const cashinoutRef = `refund-${refunded.id}`;
  const given = {
    refunded: 5,
    refundReason: 'Cold',
    refundRecord: [{ result: 'APPROVED', appliedrefund: true, payType: 'Cash', transactionAmount: 5, cashinoutRef }],
  };
  // Dated like the bill, so the cash leaves on the day of the sale.
  documents.set(docIn(cashinoutPath(shopkey), cashinoutRef), {
    createdDate: refunded.data.createdDate,
    cashout: 5,
    reason: `Refund ${docket.orderinfo.orderno}`,
  });
  // The payment keeps the full sum as received, and the refund of 5 stands beside it. The order
  // inside tbldata gets the same refund fields as the order document below.
  documents.update(`bill/${refunded.id}`, {
    data: [withPaidCheck(withTotals({ ...sold, paid: [{ type: 'Cash', received: sold.total, ...given }] }))],
    tbldata: [{ ...docket, orderinfo: { ...docket.orderinfo, refundamount: 5, refundcount: 1, refundreason: 'Cold' } }],
  });
  documents.update(`order/${refunded.id}`, { 'orderinfo.refundamount': 5, 'orderinfo.refundcount': 1, 'orderinfo.refundreason': 'Cold' });

  // A copy, so that the board's day keeps all its orders.
  const order = documents.get<Order>(`order/${voided.id}`)!;
  // The copy needs its own key and number. These are spread after the original's fields, so they
  // replace them.
  const lists = { orderkeyArr: [`${shopkey}-void`], ordernoArr: ['481999'] };
  // The order and the bill both get the key from voidedShopkey, while the originals keep the plain
  // one.
  const [orderinfo, detail] = [
    { ...order.orderinfo, ...lists, orderno: '481999' },
    { ...order.detail, shopkey: voidedShopkey(shopkey) },
  ];
  documents.set(`order/${shopkey}-void`, { ...order, orderinfo, detail });
  documents.set(`bill/${shopkey}-void`, { ...voided.data, ...lists, shopkey: detail.shopkey, tbldata: [{ ...lists, orderinfo, detail }] });

  // Comes after the bills were listed, because it adds bills with the same shopkey that could
  // otherwise be among the last five.
  seedOnlinePayments(seeding);
}

/** The first payment, "PSP1001", was refunded in part. */
function seedOnlinePayments({ documents }: Seeding) {
  const orders = documents.list<Order>({ collection: 'order', where: [['detail.shopkey', '==', shopkey]] });
  const online = orders.filter(({ data }) => data.orderinfo.paid === 'app-paid' && data.detail.processdone).slice(0, 3);
  online.forEach(({ id, data: order }, turn) => {
    const { orderno, orderdate, ordertotal } = order.orderinfo;
    const lists = { orderkeyArr: [id], ordernoArr: [orderno], stateArr: [order.detail.state] };
    const payResponse = { result: 'APPROVED', baseAmount: ordertotal, transactionReference: `PSP${1001 + turn}` };
    const tender: PaidEntry = { type: 'AppPaid', received: ordertotal, payResponse };
    const bill = paidWith(withTotals({ item: order.detail.item, subtotal: 0, total: 0 }), tender);
    // Only a payment that goes straight to the shop has a bill; the reports would count any other twice.
    documents.update(`order/${id}`, { 'orderinfo.toMerchant': true });
    documents.set(`bill/${id}`, {
      shopkey,
      ...lists,
      onlinepay: true,
      createdDate: orderdate,
      data: [bill],
      tbldata: [{ ...order, ...lists }],
    });

    // Times count from the order: 20 minutes later adds 1,200,000 ms. The reference is part of the
    // path, so a payment and its refund are separate documents.
    const store = (code: string, reference: string, cents: number, minutesLater: number) => {
      const event: PayoutEvent = {
        ...payoutEvent(code, reference, cents, new Date(Number(orderdate) + minutesLater * 60_000)),
        paymentMethod: ['visa', 'mc_googlepay', 'amex'][turn],
        additionalData: {
          'metadata.eftPay': 'false',
          'metadata.rate': '4.5@3',
          merchantOrderReference: id,
          issuerCountry: 'AU',
          cardSummary: '4242',
        },
      };
      documents.set(payoutEventPath(shopkey, reference), event);
    };
    // The amount is in cents with 3 % on top: an order of 20 gives 2060. Rounding removes the
    // fractions that the multiplication can leave.
    store('AUTHORISATION', payResponse.transactionReference, Math.round(ordertotal * 103), 0);
    // Only turn 0 has a refund, of 500 cents, under a reference of its own.
    if (!turn) store('REFUND', 'PSP2001', 500, 20);
  });
}
