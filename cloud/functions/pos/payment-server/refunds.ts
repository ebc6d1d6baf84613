import {
  docPath,
  giftcardPath,
  moneyText,
  type Order,
  orderPath,
  referenceOf,
  refundCheckPath,
  type Shop,
  SIGN_IN_TO_LEAD,
} from '#records';
import { CURRENCY } from '#records/payment';
import { isEftPos } from '#records/payouts';
import { asTaken, named, paymentsOf } from '#records/tenders';
import type { MadeRefund, RefundRequest } from '#records/terminal';
import { CloudError, denied, invalid } from '../../../errors';
import { type Input, isId, isObject } from '../../../input';
import type { Reader, Transaction } from '../../documents';
import { leadsShop } from '../../access';
import type { Allowance, Context, Resources } from '../../function';
import { payoutEvent, payoutEventPath } from '../../payouts';
import { askForRefund, tellStaffDaily } from '../../tell-staff';
import { refundRight } from '../refund-right';
import { billsOf } from '../tenders/reading';
import { whileAsked } from './asked-money';
import { noteMoved } from './moved-money';

/** The shop that a request is made for. Only the platform writes its `EFTPOS`. */
export interface Account {
  shopkey: string;
  terminals: Shop['EFTPOS'];
  /** The fee that tills add to card payments, in percent. */
  cardSurcharge?: number | null;
}

interface StoredRefund {
  /** From its till. */
  name: string;
  /** The name under which the bank was asked. Older refunds have none. */
  sentAs?: string;
  cents: number;
  createdDate: Date;
  isDone?: boolean;
  /** The bank may have moved the money. */
  isUnanswered?: boolean;
}

/** Of one payment. */
interface Refunds {
  list: StoredRefund[];
}

const refundsPath = (pspReference: string) => docPath<Refunds>('server/payments/refunds', pspReference);

/** A refund that is neither done nor called off after so long has got no answer: the run that asked for it has ended. */
const OPEN_FOR_MS = 10 * 60_000;

/** Far more than any café has in an hour. A script would send back all that guests have paid in months, or cost the shop a fee for each cent. */
const REFUNDS_OF_ONE_MEMBER: Allowance = { times: 60, minutes: 60 };
/** By all members together who do not lead the shop, or a waiter's script would go on all night. */
const REFUNDS_OF_STAFF: Allowance = { times: 40, minutes: 24 * 60, thenHourly: 5 };
const MANY = `Staff have refunded more than ${REFUNDS_OF_STAFF.times} card payments within a day. Please check that they were meant. For now, the owner and managers can refund more.`;

interface Refund {
  shopkey: string;
  /** The payment's `pspReference`. */
  payment: string;
  name: string;
  /** Without them, the whole payment. */
  cents?: number;
  /** The id of the payment's `Tender`, if it was made at a terminal. */
  tender?: string;
}

export class RefundRefused extends CloudError {
  constructor(reason: string) {
    super('FAILED_PRECONDITION', reason);
  }
}

/** What one kind of payment adds to the steps that every refund takes. Both run in a transaction, and may read before they write. */
interface RefundSteps {
  /** The cents to give back, when `done` were given back before and `open` are on their way. Throws `RefundRefused`. */
  size(transaction: Transaction, others: { done: number; open: number }): Promise<number>;
  /** Gives the refund's own `pspReference`, or nothing when no money moved. */
  send(cents: number, name: string): Promise<string | undefined>;
  book(transaction: Transaction, cents: number, pspReference: string): Promise<void>;
  /** What was paid, if the refund moves no more money when it is sent again under its name. */
  order?: { shopkey: string; id: string };
}

export async function countRefund(shopkey: string, context: Context) {
  const { limits, sender } = context;
  await limits.spend(`refunds/${sender}`, REFUNDS_OF_ONE_MEMBER).catch(() => {
    throw new RefundRefused('These are too many refunds for one hour. This one was not made: please try again in an hour.');
  });
  if (await leadsShop(context, shopkey)) return;
  await limits.spend(`refunds of staff/${shopkey}`, REFUNDS_OF_STAFF).catch(async () => {
    await tellStaffDaily(shopkey, 'refunds', MANY, context);
    throw new RefundRefused(`Staff have made too many refunds today. ${SIGN_IN_TO_LEAD}`);
  });
}

const unansweredText = (cents: number, order?: Order) =>
  `The refund of ${moneyText(cents / 100)} for #${order?.orderinfo.orderno ?? ''} got no answer: the customer may have the money or not. ` +
  'Please refund the same amount again. It never goes back twice.';

const isUnderWay = ({ isDone, isUnanswered, createdDate }: StoredRefund, now: Date) =>
  !isDone && !isUnanswered && now.getTime() - createdDate.getTime() < OPEN_FOR_MS;

export async function unansweredRefunds(payment: string, { documents, now }: Resources) {
  const { list = [] } = (await documents.get(refundsPath(payment))) ?? {};
  return list.filter(one => !one.isDone && !isUnderWay(one, now));
}

const centsOf = (list: Refunds['list']) => list.reduce((sum, one) => sum + one.cents, 0);

/**
 * Sets the amount aside, has it moved, and books it. Two tills together never get more than was paid, and a refund that is
 * done is not sent again. Gives the cents that went back under this name, or nothing when no money moved.
 */
export async function refundInTurn(payment: string, name: string, { documents, now }: Resources, steps: RefundSteps) {
  const path = refundsPath(payment);
  const own = await documents.transaction(async (transaction): Promise<StoredRefund> => {
    const { list = [] } = (await transaction.get(path)) ?? {};
    const done = list.filter(one => one.isDone);
    const earlier = done.find(one => one.name === name || one.sentAs === name);
    if (earlier) return earlier;

    const underWay = list.filter(one => isUnderWay(one, now));
    const unanswered = list.filter(one => !one.isDone && !underWay.includes(one));
    const open = underWay.filter(one => one.name !== name);
    const cents = await steps.size(transaction, { done: centsOf(done), open: centsOf(open) });
    // Or the bank could hear of the one amount, and the books of the other.
    if (underWay.some(one => one.name === name && one.cents !== cents))
      throw new RefundRefused('This refund is under way with another amount.');
    // Staff refund anew what got no answer, and a till repeats its request. Under the first name, neither moves money twice.
    const same = underWay.find(one => one.name === name) ?? unanswered.find(one => one.cents === cents);
    const refund = { name, sentAs: same?.sentAs ?? name, cents, createdDate: now };
    transaction.set(path, { list: [...done, ...unanswered.filter(one => one !== same), ...open, refund] });
    return refund;
  });
  const { cents, sentAs = name } = own;
  if (own.isDone) return cents;

  let pspReference: string | undefined;
  let isUnanswered = false;
  try {
    pspReference = await steps.send(cents, sentAs);
  } catch (error) {
    isUnanswered = !!steps.order && (!(error instanceof CloudError) || error.status === 'UNAVAILABLE');
    throw error;
  } finally {
    await documents.transaction(async transaction => {
      const { list = [] } = (await transaction.get(path)) ?? {};
      // A repetition of the request may have overtaken this run.
      if (list.some(one => one.name === name && one.isDone)) return;
      const others = list.filter(one => one.name !== name);
      const order = isUnanswered ? await transaction.get(orderPath(steps.order!.id)) : undefined;
      if (pspReference) await steps.book(transaction, cents, pspReference);
      const kept = pspReference || isUnanswered ? [{ ...own, createdDate: now, isDone: !!pspReference, isUnanswered }] : [];
      transaction.set(path, { list: [...others, ...kept] });

      const refund = `${payment}-${sentAs}`;
      if (isUnanswered) askForRefund(transaction, steps.order!.shopkey, refund, unansweredText(cents, order));
      else if (steps.order) transaction.delete(refundCheckPath(steps.order.shopkey, refund));
    });
  }
  return pspReference ? cents : undefined;
}

/** Refunds a payment that went into the shop's own account, and books that in its payouts and on its bill. */
export async function refundOnce(refund: Refund, context: Context, send: RefundSteps['send']) {
  const { shopkey, payment, name, tender } = refund;
  const { documents, now } = context;
  await countRefund(shopkey, context);
  const paid = await documents.get(payoutEventPath(shopkey, payment));
  if (paid?.eventCode !== 'AUTHORISATION') throw new RefundRefused('Payment not found');
  // Not everybody may give back what was paid in the app.
  if (isEftPos(paid) !== !!tender) throw new RefundRefused(`This payment was made ${tender ? 'in the app' : 'at a terminal'}`);
  // The card would stay good, at its other shops too.
  const bought = paid.merchantReference;
  if (isId(bought) && (await documents.get(giftcardPath(bought)))) throw new RefundRefused('This payment has bought a gift card.');
  let isRest = false;
  const cents = await refundInTurn(payment, name, context, {
    // A terminal would give the money back again.
    ...(isId(bought) && !tender && { order: { shopkey, id: bought } }),
    async size(_, { done, open }) {
      const cents = refund.cents ?? paid.amount.value;
      if (done + open + cents > paid.amount.value) throw new RefundRefused('Amount exceeds what is left of the payment');
      isRest = done + cents === paid.amount.value;
      return cents;
    },
    send: (cents, sentAs) => {
      const sent = send(cents, sentAs);
      return tender ? whileAsked(sent, shopkey, { amount: cents / 100, orders: [], refundOf: paid.tender ?? tender }, context, name) : sent;
    },
    async book(transaction, cents, pspReference) {
      const event = { ...paid, ...payoutEvent('REFUND', pspReference, cents, now), originalReference: payment };
      transaction.set(payoutEventPath(shopkey, pspReference), event);
      // Its order may have been cancelled, and the shop reminded of that.
      if (isRest && isId(bought)) transaction.delete(refundCheckPath(shopkey, bought));
    },
  });
  // A waiter could name another payment, and this one's bill would not tell of the refund.
  const paidOn = tender ? { tender: paid.tender ?? tender } : await onItsBill(refund, bought, context);
  if (cents && paidOn) await noteMoved({ shopkey, ...paidOn, refund: { name, cents } }, context);
}

/** Of a payment that went into the shop's own account. */
export async function madeRefunds(shopkey: string, payment: string, { documents }: { documents: Reader }): Promise<MadeRefund[]> {
  const [paid, refunds] = await Promise.all([documents.get(payoutEventPath(shopkey, payment)), documents.get(refundsPath(payment))]);
  return (paid && refunds?.list.flatMap(({ name, cents, isDone }) => (isDone ? { name, cents } : []))) ?? [];
}

export async function refundOnline(account: Account, payment: string, input: Input, context: Context) {
  if ((await refundRight(context, account.shopkey)) === false) throw denied('You may not refund payments of this shop.');
  const amount = input.object('amount');
  const cents = amount.number('value', 1, 1e8);
  const { splits } = input.values;
  // With another reference or currency, the payment server could give back another payment, or more than the books count.
  const isPlain = input.hasOnly('merchantAccount', 'amount', 'reference', 'splits') && amount.values['currency'] === CURRENCY;
  if (!isPlain || !Number.isInteger(cents) || !Array.isArray(splits) || !splits.every(isObject))
    throw invalid('This is no refund request.');
  const request = input.values as unknown as RefundRequest;
  // The commission is the platform's, and bears nothing of a refund.
  const bearing = request.splits.filter(split => split.amount?.value !== 0);
  if (bearing.length !== 1 || bearing[0].type !== 'BalanceAccount' || bearing[0].amount?.value !== cents)
    throw invalid('This is no refund request.');
  if ((bearing[0].account ?? '') !== String(account.terminals?.detail?.balanceAccID ?? ''))
    throw denied("This is not the shop's balance account.");

  const refund = { shopkey: account.shopkey, payment, name: input.id('reference'), cents };
  await refundOnce(refund, context, (_, reference) => context.paymentServer.refund(payment, { ...request, reference }));
  return { status: 'received' };
}

/** A payment in the app stands on the bill of its order, and has no document of its own before its first refund. */
async function onItsBill({ shopkey, payment }: Refund, order: string | undefined, { documents }: Resources) {
  for (const { id, data: bill } of isId(order) ? await billsOf(documents, shopkey, [order]) : []) {
    const entry = paymentsOf(named(id, bill.data ?? [])).find(paid => referenceOf(paid) === payment);
    const taken = entry && { orders: bill.orderkeyArr, entries: [asTaken(entry)], takenAt: bill.createdDate, till: '', bill: id };
    if (taken) return { tender: entry.tender!, taken };
  }
  return undefined;
}
