import {
  type Changes,
  collectionPath,
  DAY_MS,
  docIn,
  inCents,
  isPaid,
  type Order,
  orderPath,
  ordersPath,
  OrderState,
  shopPath,
  toDate,
} from '#records';
import { isGone } from '#records/bills';
import { linesTotal, type OrderDraft, platesTotal } from '#records/sale';
import { CloudError, denied, isOverLimit, notFound } from '../../errors';
import { isApprovedShop, isMemberOf, requireTill } from '../access';
import type { Reader, Transaction } from '../documents';
import type { CloudFunction, Job, Resources, Trigger } from '../function';
import { giveBack, owe } from '../ordering/cards/conclude';
import { isForgotten, tellOfForgotten } from '../ordering/cards/forgotten';
import { book, chargeOf } from '../ordering/cards/ledger';
import type { BankAnswer, Card } from '../outside';
import { payByCard } from '../paid-services';

/** A till that was switched off with its queue is back by then, also after a weekend. Later no customer expects the charge. */
const GIVEN_UP_MS = 3 * DAY_MS;

/** The card that a customer has given with an order, to be charged when the shop takes it. */
interface GivenCard {
  card: Card;
  /** The total that the customer was shown. The card is never charged more. */
  agreedCents?: number;
  /** Where the customer was, whose cards are counted until they have paid. */
  address?: string;
}

/** What the bank is asked for. Fixed before that, so that every repetition asks for the same. */
interface Question {
  /** Chosen here, so that no customer can have paid under this name. */
  attempt: string;
  cents: number;
  askedDate?: Date;
  /** What the cents are made of. The shop is paid by these, whatever it has written into the order before the bank answers. */
  amounts: { ordertotal: number; platetotal: number; surcharge: number };
}

type AskedCard = GivenCard & Question;
type PaymentIntent = GivenCard & Partial<Question>;

const isAsked = (intent: PaymentIntent | undefined): intent is AskedCard => !!(intent?.attempt && intent.cents && intent.amounts);

const paymentIntentsPath = collectionPath<PaymentIntent>('server/payments/intents');
export const paymentIntentPath = (orderkey: string) => docIn(paymentIntentsPath, orderkey);

/** For the till that takes a "payrequested" order. Answers whether the order is paid. */
export const payconfirm: CloudFunction = {
  async get(input, context) {
    const orderkey = input.id('ok');
    const order = await context.documents.get(orderPath(orderkey));
    if (!order) throw notFound('There is no such order.');
    const shopkey = order.detail?.shopkey;
    await requireTill(context, shopkey);
    if (!(await isApprovedShop(context.documents, shopkey))) throw denied('A shop takes cards once it is approved.');
    return chargeOnce(orderkey, context);
  },
};

/** An order whose card is to be charged, also if its till could not ask, got no answer, or left it to the kitchen to take it. */
interface DueCharge {
  since: Date;
  nextTry: Date;
}

const dueChargesPath = collectionPath<DueCharge>('server/payments/due');

const TAKEN: OrderState[] = [OrderState.preparing, OrderState.ready, OrderState.done];
/** Before its check, an order's state is what the customer's device has written. */
const isTaken = ({ orderinfo, detail }: Order) =>
  orderinfo?.paid === 'payrequested' && !orderinfo.unchecked && TAKEN.includes(detail.state);

async function noteTaken(id: string, { detail }: Order, { documents, now }: Resources) {
  if (await isApprovedShop(documents, detail.shopkey)) await documents.set(docIn(dueChargesPath, id), { since: now, nextTry: now });
}

export const noteDueCharge: Trigger<Order> = {
  collection: ordersPath,
  created: async ({ id, after }, resources) => isTaken(after) && noteTaken(id, after, resources),
  async changed({ id, before, after }, resources) {
    if (!isTaken(before) && isTaken(after)) await noteTaken(id, after, resources);
    // Its customer was told that nothing is charged, and staff could take the order after all.
    if (after.detail?.state === OrderState.cancelled && before.detail?.state !== OrderState.cancelled) await forgetCard(id, resources);
  },
};

/** The order is then one without a card. But what the bank was asked is still booked. */
const forgetCard = (orderkey: string, { documents }: Resources) =>
  documents.transaction(async transaction => {
    const intent = await transaction.get(paymentIntentPath(orderkey));
    if (intent && !intent.attempt) transaction.delete(paymentIntentPath(orderkey));
  });

/** One that fails is tried less and less often, or a shop could hold up the others with orders that cannot be charged. */
export const chargeTakenOrders: Job = {
  schedule: { everyMinutes: 1 },
  async run(resources) {
    const { documents, now } = resources;
    const where = [['nextTry', '<=', now] as const];
    const due = await documents.list({ collection: dueChargesPath, where, orderBy: ['nextTry'], limit: 100 });
    await Promise.all(
      due.map(async ({ id, data: { since } }) => {
        const path = docIn(dueChargesPath, id);
        const waited = now.getTime() - Number(toDate(since));
        try {
          await chargeOnce(id, resources);
        } catch (error) {
          console.warn(`The card of the order ${id} was not charged.`, error);
          if (waited < GIVEN_UP_MS) return documents.update(path, { nextTry: new Date(now.getTime() + waited) });
        }
        await documents.delete(path);
      }),
    );
  },
};

/** A refused card counts as it does in the checkout. After too many, the bank is asked about no new one: staff collect the money. */
async function chargeOnce(orderkey: string, resources: Resources) {
  const { documents } = resources;
  const ask = () => askOnce(orderkey, resources);
  const [order, intent] = await Promise.all([documents.get(orderPath(orderkey)), documents.get(paymentIntentPath(orderkey))]);
  if (!order || !intent?.address) return ask();

  // Whoever asks now is a till or a job.
  const payer = { ...resources, caller: { kind: 'guest' as const }, address: intent.address };
  return payByCard(order.detail.shopkey, payer, ask, isPaid => !isPaid).catch(async (error: unknown) => {
    if (!isOverLimit(error)) throw error;
    await forgetCard(orderkey, resources);
    return ask();
  });
}

async function askOnce(orderkey: string, resources: Resources) {
  const { documents, now } = resources;
  const asked = await documents.transaction(transaction => prepareQuestion(transaction, orderkey, documents.newId(), now));
  return typeof asked === 'boolean' ? asked : charge(orderkey, asked, resources);
}

/** Fixes what the bank is asked for; or tells, when there is nothing to ask, whether the order is paid. */
async function prepareQuestion(transaction: Transaction, orderkey: string, attempt: string, now: Date): Promise<AskedCard | boolean> {
  const [order, intent, noted] = await Promise.all([
    transaction.get(orderPath(orderkey)),
    transaction.get(paymentIntentPath(orderkey)),
    transaction.get(docIn(dueChargesPath, orderkey)),
  ]);
  // The bank may have been asked by a run that ended before it had booked the answer.
  if (isAsked(intent)) return intent;
  if (order?.orderinfo.paid !== 'payrequested') return !!order && isPaid(order);
  if (order.orderinfo.unchecked) throw new CloudError('FAILED_PRECONDITION', 'The prices of this order are still being checked.');
  if (order.detail.state === OrderState.cancelled) throw new CloudError('FAILED_PRECONDITION', 'This order has been cancelled.');

  const refuse = (fields = failure(order)) => {
    transaction.update(orderPath(orderkey), fields);
    return false;
  };
  // Its guests have long left, so it stays off its table.
  const isRecent = now.getTime() - Number(toDate(order.orderinfo.orderdate)) < GIVEN_UP_MS;
  if (!isRecent) return refuse({ 'orderinfo.paid': 'pay-failed' });

  const question = { attempt, askedDate: now, ...priceOf(order) };
  const { cents } = question;
  if (!intent || !isAgreed(cents, intent)) return refuse();
  transaction.update(paymentIntentPath(orderkey), question);
  // From now on the bank may have taken the money, whatever becomes of the order.
  if (!noted) transaction.create(docIn(dueChargesPath, orderkey), { since: now, nextTry: now });
  return { ...intent, ...question };
}

const isAgreed = (cents: number, { agreedCents = cents }: GivenCard) => cents > 0 && cents <= agreedCents;

/** Whether a card was given with the order that may be charged all of it. */
export async function hasCardFor(orderkey: string, order: OrderDraft, { documents }: Resources) {
  const intent = await documents.get(paymentIntentPath(orderkey));
  return !!intent && isAgreed(priceOf(order).cents, intent);
}

function priceOf({ orderinfo, detail: { item } }: OrderDraft): Pick<Question, 'cents' | 'amounts'> {
  const amounts = { ordertotal: linesTotal(item), platetotal: platesTotal(item), surcharge: orderinfo.surcharge ?? 0 };
  return { cents: inCents((amounts.ordertotal + amounts.platetotal) * (1 + amounts.surcharge / 100)), amounts };
}

/** Asks the bank, and books its answer with the order's mark. Tells whether the order is paid. */
async function charge(orderkey: string, asked: AskedCard, resources: Resources) {
  const { documents, now } = resources;
  const { attempt, cents, amounts } = asked;
  const answer = await answerTo(orderkey, asked, resources);
  if (answer.status === 'pending') throw new CloudError('UNAVAILABLE', 'The bank has not decided yet.');

  const { paid, owed } = await documents.transaction(async transaction => {
    const [order, booked] = await Promise.all([transaction.get(orderPath(orderkey)), chargeOf(transaction, attempt)]);
    const purchase = order && (await purchaseOf(order, asked, transaction));
    transaction.delete(paymentIntentPath(orderkey));
    const wasPaid = !!order && isPaid(order);
    if (booked) return { paid: wasPaid };

    // Meanwhile it may have been paid at the counter, cancelled or voided.
    const isDue = order?.orderinfo.paid === 'payrequested' && !isGone(order);
    const question = { attempt, reference: orderkey, createdDate: now, purchase };
    if (answer.status !== 'authorised') {
      // Nobody is there to answer a bank that challenges the card, so that is a refusal too.
      book(transaction, { ...question, status: 'refused', result: answer.result });
      if (isDue) transaction.update(orderPath(orderkey), failure(order));
      return { paid: wasPaid };
    }
    if (!isDue) return { paid: wasPaid, owed: owe(transaction, question, answer) };
    const { pspReference } = answer;
    book(transaction, { ...question, status: 'authorised', result: { resultCode: 'Authorised' }, pspReference });
    transaction.update(orderPath(orderkey), success(pspReference, cents, amounts));
    return { paid: true };
  });
  if (owed) await giveBack(owed, resources);
  return paid;
}

async function purchaseOf({ orderinfo, detail: { shopkey } }: Order, { cents, card }: AskedCard, reader: Reader) {
  const byStaff = isMemberOf(await reader.get(shopPath(shopkey)), orderinfo.uid ?? undefined);
  return { shopkey, orderno: orderinfo.orderno, cents, card, byStaff };
}

async function answerTo(orderkey: string, { card, attempt, cents, askedDate }: AskedCard, resources: Resources): Promise<BankAnswer> {
  const { cards, documents, now } = resources;
  if (!askedDate || !isForgotten(askedDate, now)) return cards.charge({ attempt, cents, card });
  const order = await documents.get(orderPath(orderkey));
  if (order) await tellOfForgotten(order.detail.shopkey, attempt, cents, `#${order.orderinfo.orderno}`, resources);
  return { status: 'refused', result: { resultCode: 'Error' } };
}

const success = (piid: string, cents: number, { ordertotal, platetotal, surcharge }: Question['amounts']): Changes<Order> => ({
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
