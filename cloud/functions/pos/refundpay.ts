import {
  type CardMoney,
  type Changes,
  DAY_MS,
  inCents,
  type Order,
  type OrderInfo,
  orderPath,
  OrderState,
  refundCheckPath,
  roundToCent,
  sumOf,
  toDate,
} from '#records';
import { denied, invalid, notFound } from '../../errors';
import { requireSignIn } from '../access';
import type { Transaction } from '../documents';
import type { CloudFunction, Context } from '../function';
import { chargesPath } from '../ordering/cards/ledger';
import { payoutEventPath } from '../payouts';
import { coverBooked, requireCover } from './late-refunds';
import { bookOrderRefund } from './order-refund';
import { doneRefunds, refundInTurn, RefundRefused, unansweredRefunds } from './refund-in-turn';
import { countRefund, refundRight } from './refund-right';
import { countSentBack } from './sent-back';

/** Up to these, an order has room for the marks of a refund. The database takes a million bytes, and ten thousand names of fields. */
const MOST_BYTES = 900_000;
const MOST_NAMES = 9000;
/** It becomes part of an id in the books. */
const LONGEST_KEY = 100;
/** The name of the one refund that follows an order's cancellation. */
export const REST = 'rest';

/**
 * Gives back an online payment that the platform has taken, and notes that on its order. A cancelled order gets all that is
 * left of its payment; any other the amount asked for, as far as it is left, and once for each `refundkey`. With `isQuestion` it only answers
 * whether the order would be refunded if it were cancelled, or says why not.
 */
export const refundpay: CloudFunction = {
  async call(input, context) {
    requireSignIn(context);
    const payment = await paidOrder(input.text('piid', 300).split('##')[0], context);
    if (input.has('isQuestion')) return answerQuestion(payment, context);
    const { detail, orderinfo } = payment.order;
    const isCancelled = detail.state === OrderState.cancelled;
    const asked = isCancelled ? Infinity : inCents(input.number('amount', 0.01, 1e6));
    const refundkey = input.has('refundkey') ? input.id('refundkey') : context.documents.newId();
    if (refundkey.length > LONGEST_KEY) throw invalid('"refundkey" is too long.');
    const reason = input.optionalText('reason', 10_000) ?? '';
    // After a power cut, a shop cancels all that it has. What is older, its guests have eaten.
    const isOfToday = context.now.getTime() - Number(toDate(orderinfo.orderdate)) <= DAY_MS;
    if (!isCancelled || !isOfToday) await countRefund(detail.shopkey, context);

    // The bank may have moved these, and would refuse the whole.
    const unanswered = isCancelled && !orderinfo.refunded ? await unansweredRefunds(payment.charge.pspReference, context) : [];
    for (const { name, cents } of unanswered) await refund(payment, { name, asked: cents, reason }, context);
    const cents = await refund(payment, { name: isCancelled ? REST : `part-${refundkey}`, asked, reason }, context);
    return cents === undefined ? { status: 'failed' } : { status: 'succeeded', amount: cents / 100 };
  },
};

type PaidOrder = Awaited<ReturnType<typeof paidOrder>>;

async function answerQuestion({ charge: { pspReference, purchase }, order }: PaidOrder, context: Context) {
  const done = sumOf(await doneRefunds(pspReference, context.documents), ({ cents }) => cents);
  const cents = leftOf(purchase, order, done);
  const refund = { shopkey: purchase.shopkey, orderdate: order.orderinfo.orderdate, name: `${pspReference}-${REST}`, dollars: cents / 100 };
  if (cents) await requireCover(refund, context, { isQuestion: true });
  return { status: 'possible' };
}

/** The cents that can still go back, when `done` went back before and `open` are on their way. The order also counts what was given back at the counter. */
function leftOf({ cents }: { cents: number }, order: Order | undefined, done: number, open = 0) {
  if (isFull(order)) throw new RefundRefused('This order is too large to be refunded.');
  const { refundamount, refunded } = order?.orderinfo ?? {};
  return refunded ? 0 : Math.max(cents - Math.max(done, inCents(refundamount ?? 0)) - open, 0);
}

interface Wanted {
  name: string;
  /** Cents. Not more than is left goes back. */
  asked: number;
  reason: string;
}

/** Gives the cents that went back, or nothing when no money moved. */
function refund(payment: PaidOrder, wanted: Wanted, context: Context) {
  const { pspReference, purchase, reference } = payment.charge;
  const { shopkey } = purchase;
  const isRest = wanted.name === REST;
  let attempt = '';
  return refundInTurn(pspReference, wanted.name, context, {
    order: { shopkey, id: reference },
    async size(transaction, { done, open }) {
      if (isRest && open) throw new RefundRefused('Another refund of this payment is under way.');
      const left = leftOf(purchase, await transaction.get(orderPath(reference)), done, open);
      if (!left && !isRest) throw new RefundRefused('Nothing is left of this payment.');
      return Math.min(wanted.asked, left);
    },
    async send(cents, sentAs, askedDate) {
      if (!cents) return pspReference;
      attempt = `${pspReference}-${sentAs}`;
      const { orderdate } = payment.order.orderinfo;
      await requireCover({ shopkey, orderdate, name: attempt, dollars: cents / 100 }, context);
      return context.cards.refund({ attempt, pspReference, cents, askedDate });
    },
    async book(transaction, cents) {
      const noteBooked = await coverBooked(transaction, shopkey, attempt);
      await bookOn(payment, wanted, cents, transaction);
      noteBooked();
    },
  });
}

/** Books what has gone back, and notes it on the order. */
async function bookOn({ charge, order }: PaidOrder, { name, reason }: Wanted, cents: number, transaction: Transaction) {
  const { purchase, reference } = charge;
  const isRest = name === REST;
  const path = orderPath(reference);
  const stored = await transaction.get(path);
  const noteRefunded = await countSentBack(transaction, charge, -cents / 100);
  const { refundamount, charged = { amount: purchase.cents / 100, refunded: refundamount ?? 0 } } = (stored ?? order).orderinfo;
  // The order as it was before the bank was asked: its shop may have changed or deleted it since.
  bookOrderRefund(transaction, { name, cents, isRest, charged }, charge, order);
  if (isRest) transaction.delete(refundCheckPath(purchase.shopkey, reference));
  else noteRefunded();
  if (!stored) return;

  // Its shop may also have filled it up.
  const kept = isFull(stored) ? order : stored;
  if (kept === order) transaction.set(path, order);
  const left: CardMoney = { ...charged, refunded: roundToCent(charged.refunded + cents / 100) };
  const marks = isRest ? { 'orderinfo.refunded': true } : partFields(kept.orderinfo, cents / 100, reason);
  transaction.update(path, { ...marks, 'orderinfo.charged': left });
}

/** Staff can fill up an order, and what the bank has moved must still be booked. */
function isFull(order: Order | undefined) {
  const names = new Set<string>();
  const text = JSON.stringify(order ?? null, (name, value: unknown) => {
    names.add(name);
    // The database takes eight bytes for a number, however short it is.
    return typeof value === 'number' ? '8 bytes.' : value;
  });
  return Buffer.byteLength(text) > MOST_BYTES || names.size > MOST_NAMES;
}

/** The payment and its order, as far as the caller may refund it here. */
async function paidOrder(pspReference: string, context: Context) {
  const { documents } = context;
  const [charge] = await documents.list({ collection: chargesPath, where: [['pspReference', '==', pspReference]], limit: 1 });
  const { purchase, status, reference } = charge?.data ?? {};
  if (!purchase || status !== 'authorised') throw notFound('There is no such payment.');
  if (!(await refundRight(context, purchase.shopkey))) throw denied('You may not refund payments of this shop.');

  const order = await documents.get(orderPath(reference));
  // A gift card's payment names no order, but a shop could make one under that name.
  if (order?.orderinfo.piid?.split('##')[0] !== pspReference) throw notFound('There is no such order.');
  // The order's own mark is not enough: a shop can change that once it has called the order paid at the counter.
  const isDirect = order.orderinfo.toMerchant || (await documents.get(payoutEventPath(purchase.shopkey, pspReference)));
  if (isDirect) throw new RefundRefused("This payment went into the shop's own account; refund it on its bill.");
  // A shop can change all of an order once it has called it paid at the counter, and payouts no longer count it.
  if (order.orderinfo.paid !== 'app-paid') throw new RefundRefused('This order is not marked as paid online.');
  return { charge: { ...charge.data, pspReference, purchase }, order };
}

const partFields = ({ refundcount, refundamount, refundreason }: OrderInfo, amount: number, reason: string): Changes<Order> => ({
  'orderinfo.refundcount': (refundcount ?? 0) + 1,
  'orderinfo.refundamount': roundToCent((refundamount ?? 0) + amount),
  'orderinfo.refundreason': [refundreason, reason].filter(text => text && typeof text === 'string').join(','),
});
