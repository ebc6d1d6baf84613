import { type Changes, docPath, inCents, isPaid, type Order, orderPath, OrderState, shopPath } from '#records';
import { linesTotal, platesTotal } from '#records/sale';
import { CloudError, denied, notFound } from '../../errors';
import { isApprovedShop, isMemberOf, requireMember } from '../access';
import type { Transaction } from '../documents';
import type { CloudFunction, Context } from '../function';
import { book, chargeOf } from '../ordering/cards/ledger';
import type { BankAnswer, Card } from '../outside';
import { webOriginOf } from '../web-origin';

/** The card that a customer has given with an order, to be charged when the shop takes it. */
interface PaymentIntent {
  card: Card;
  /** The total that the customer was shown. The card is never charged more. */
  agreedCents?: number;
  /** Fixed before the bank is asked, so that every repetition asks for the same. No customer can have paid under this name. */
  attempt?: string;
  cents?: number;
  /** What they are made of. The shop is paid by these, whatever it has written into the order before the bank answers. */
  amounts?: { ordertotal: number; platetotal: number; surcharge: number };
}

type Due = Required<Omit<PaymentIntent, 'agreedCents'>>;

export const paymentIntentPath = (orderkey: string) => docPath<PaymentIntent>('server/payments/intents', orderkey);

/** Charges the card of a "payrequested" order, once, and answers whether the order is paid. */
export const payconfirm: CloudFunction = {
  async get(input, context) {
    const orderkey = input.id('ok');
    const order = await context.documents.get(orderPath(orderkey));
    if (!order) throw notFound('There is no such order.');
    const shopkey = order.detail?.shopkey;
    await requireMember(context, shopkey);
    if (!(await isApprovedShop(context.documents, shopkey))) throw denied('A shop takes cards once it is approved.');

    const due = await context.documents.transaction(transaction => whatIsDue(transaction, orderkey, context.documents.newId()));
    return typeof due === 'boolean' ? due : charge(orderkey, due, context);
  },
};

/** What to ask the bank for; or, when there is nothing to ask, whether the order is paid. */
async function whatIsDue(transaction: Transaction, orderkey: string, attempt: string): Promise<Due | boolean> {
  const [order, intent] = await Promise.all([transaction.get(orderPath(orderkey)), transaction.get(paymentIntentPath(orderkey))]);
  // The bank may have been asked by a run that ended before it had booked the answer.
  if (intent?.attempt && intent.cents && intent.amounts)
    return { card: intent.card, attempt: intent.attempt, cents: intent.cents, amounts: intent.amounts };
  if (order?.orderinfo.paid !== 'payrequested') return !!order && isPaid(order);
  if (order.orderinfo.unchecked) throw new CloudError('FAILED_PRECONDITION', 'The prices of this order are still being checked.');
  if (order.detail.state === OrderState.cancelled) throw new CloudError('FAILED_PRECONDITION', 'This order has been cancelled.');

  const { item } = order.detail;
  const amounts = { ordertotal: linesTotal(item), platetotal: platesTotal(item), surcharge: order.orderinfo.surcharge ?? 0 };
  const cents = inCents((amounts.ordertotal + amounts.platetotal) * (1 + amounts.surcharge / 100));
  if (!intent || !(cents > 0) || cents > (intent.agreedCents ?? cents)) {
    transaction.update(orderPath(orderkey), failure(order));
    return false;
  }
  transaction.update(paymentIntentPath(orderkey), { attempt, cents, amounts });
  return { card: intent.card, attempt, cents, amounts };
}

async function charge(orderkey: string, { card, attempt, cents, amounts }: Due, context: Context) {
  const answer = await context.cards.charge({ attempt, cents, card });
  if (answer.status === 'pending') throw new CloudError('UNAVAILABLE', 'The bank has not decided yet.');

  const { paid, isKept } = await context.documents.transaction(async transaction => {
    const [order, booked] = await Promise.all([transaction.get(orderPath(orderkey)), chargeOf(transaction, attempt)]);
    if (booked || !order) return { paid: !!order && isPaid(order), isKept: booked?.status === 'authorised' };

    // Meanwhile it may have been paid at the counter, or cancelled.
    const isOwed = order.orderinfo.paid === 'payrequested' && order.detail.state !== OrderState.cancelled;
    const pspReference = isOwed && answer.status === 'authorised' ? answer.pspReference : undefined;
    const origin = webOriginOf(context);
    const { shopkey } = order.detail;
    const byStaff = isMemberOf(await transaction.get(shopPath(shopkey)), order.orderinfo.uid ?? undefined);
    const purchase = { shopkey, orderno: order.orderinfo.orderno, cents, card, byStaff, origin };
    book(transaction, { attempt, reference: orderkey, createdDate: context.now, purchase, pspReference, ...outcomeOf(answer, isOwed) });
    transaction.delete(paymentIntentPath(orderkey));
    if (isOwed) transaction.update(orderPath(orderkey), pspReference ? success(pspReference, cents, amounts) : failure(order));
    return { paid: !!pspReference || isPaid(order), isKept: !!pspReference };
  });
  if (answer.status === 'authorised' && !isKept) await context.cards.release(answer.pspReference);
  return paid;
}

/** Nobody is there to answer a bank that challenges the card, so that is a refusal too. */
function outcomeOf(answer: BankAnswer, isOwed: boolean) {
  if (answer.status !== 'authorised') return { status: 'refused' as const, result: answer.result };
  return isOwed ? { status: 'authorised' as const, result: { resultCode: 'Authorised' as const } } : { status: 'cancelled' as const };
}

const success = (piid: string, cents: number, { ordertotal, platetotal, surcharge }: Due['amounts']): Changes<Order> => ({
  'orderinfo.paid': 'app-paid',
  'orderinfo.piid': piid,
  'orderinfo.charged': { amount: cents / 100, refunded: 0 },
  // Such a card pays the platform, wherever the shop's other cards go.
  'orderinfo.toMerchant': null,
  'orderinfo.ordertotal': ordertotal,
  'orderinfo.platetotal': platetotal,
  'orderinfo.surcharge': surcharge,
  // None was charged, and refunds and payouts would count one by this mark.
  'orderinfo.addProcessingFee': null,
});

/** An order that was finished before the bank had answered comes back, so that staff collect the money. */
const failure = ({ detail }: Order): Changes<Order> => ({
  'orderinfo.paid': 'pay-failed',
  ...(detail.processdone && { 'detail.processdone': null, 'detail.tableno': detail.tablenowas ?? null, 'detail.tablenowas': null }),
});
