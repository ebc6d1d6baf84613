import { docPath, giftcardPath, referenceOf, type Shop } from '#records';
import { CURRENCY } from '#records/payment';
import { asTaken, named, paymentsOf } from '#records/tenders';
import type { MadeRefund, RefundRequest } from '#records/terminal';
import { CloudError, denied, invalid } from '../../../errors';
import { type Input, isId, isObject } from '../../../input';
import type { Transaction } from '../../documents';
import type { Context, Resources } from '../../function';
import { payoutEvent, payoutEventPath } from '../../payouts';
import { refundRight } from '../refund-right';
import { billsOf } from '../tenders/reading';
import { noteMoved } from './moved-money';

/** The shop that a request is made for. Only the platform writes its `EFTPOS`. */
export interface Account {
  shopkey: string;
  terminals: Shop['EFTPOS'];
  /** The fee that tills add to card payments, in percent. */
  cardSurcharge?: number | null;
}

/** The refunds of one payment, by the names that their tills gave them. */
interface Refunds {
  list: { name: string; cents: number; createdDate: Date; isDone?: boolean }[];
}

const refundsPath = (pspReference: string) => docPath<Refunds>('server/payments/refunds', pspReference);

/** A refund that is neither done nor called off after so long has ended with the run that asked for it. */
const OPEN_FOR_MS = 10 * 60_000;

/** Far more than any café has in an hour. A waiter's script would send back all that guests have paid in months. */
const REFUNDS_OF_ONE_MEMBER = { times: 60, minutes: 60 };

interface Refund {
  shopkey: string;
  /** The payment's `pspReference`. */
  payment: string;
  name: string;
  /** Without them, the whole payment. */
  cents?: number;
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
  send(cents: number): Promise<string | undefined>;
  book(transaction: Transaction, cents: number, pspReference: string): Promise<void>;
}

const centsOf = (list: Refunds['list']) => list.reduce((sum, one) => sum + one.cents, 0);

/**
 * Sets the amount aside, has it moved, and books it. Two tills together never get more than was paid, and a refund that is
 * done is not sent again. Gives the cents that went back under this name, or nothing when no money moved.
 */
export async function refundInTurn(payment: string, name: string, { documents, now }: Resources, steps: RefundSteps) {
  const path = refundsPath(payment);
  const { cents, isDone } = await documents.transaction(async (transaction): Promise<Refunds['list'][number]> => {
    const { list = [] } = (await transaction.get(path)) ?? {};
    const done = list.filter(one => one.isDone);
    const earlier = done.find(one => one.name === name);
    if (earlier) return earlier;

    const underWay = list.filter(one => !one.isDone && now.getTime() - one.createdDate.getTime() < OPEN_FOR_MS);
    const open = underWay.filter(one => one.name !== name);
    const own = { name, cents: await steps.size(transaction, { done: centsOf(done), open: centsOf(open) }), createdDate: now };
    // Or the bank could hear of the one amount, and the books of the other.
    if (underWay.some(one => one.name === name && one.cents !== own.cents))
      throw new RefundRefused('This refund is under way with another amount.');
    transaction.set(path, { list: [...done, ...open, own] });
    return own;
  });
  if (isDone) return cents;

  let pspReference: string | undefined;
  try {
    pspReference = await steps.send(cents);
  } finally {
    await documents.transaction(async transaction => {
      const { list = [] } = (await transaction.get(path)) ?? {};
      // A repetition of the request may have overtaken this run.
      if (list.some(one => one.name === name && one.isDone)) return;
      const others = list.filter(one => one.name !== name);
      if (pspReference) await steps.book(transaction, cents, pspReference);
      transaction.set(path, { list: pspReference ? [...others, { name, cents, createdDate: now, isDone: true }] : others });
    });
  }
  return pspReference ? cents : undefined;
}

/** Refunds a payment that went into the shop's own account, and books the payout event of that. Gives the cents that went back. */
export async function refundOnce(refund: Refund, context: Context, send: RefundSteps['send']) {
  const { shopkey, payment, name } = refund;
  const { documents, limits, sender, now } = context;
  await limits.spend(`refunds/${sender}`, REFUNDS_OF_ONE_MEMBER).catch(() => {
    throw new RefundRefused('Too many refunds in an hour');
  });
  const paid = await documents.get(payoutEventPath(shopkey, payment));
  if (paid?.eventCode !== 'AUTHORISATION') throw new RefundRefused('Payment not found');
  // The card would stay good, at its other shops too.
  const bought = paid.merchantReference;
  if (isId(bought) && (await documents.get(giftcardPath(bought)))) throw new RefundRefused('This payment has bought a gift card.');
  return refundInTurn(payment, name, context, {
    async size(_, { done, open }) {
      const cents = refund.cents ?? paid.amount.value;
      if (done + open + cents > paid.amount.value) throw new RefundRefused('Amount exceeds what is left of the payment');
      return cents;
    },
    send,
    async book(transaction, cents, pspReference) {
      const event = { ...paid, ...payoutEvent('REFUND', pspReference, cents, now), originalReference: payment };
      transaction.set(payoutEventPath(shopkey, pspReference), event);
    },
  });
}

/** Of a payment that went into the shop's own account. */
export async function madeRefunds(shopkey: string, payment: string, { documents }: Resources): Promise<MadeRefund[]> {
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
  const moved = await refundOnce(refund, context, () => context.paymentServer.refund(payment, request));
  const paid = moved && (await onItsBill(refund, context));
  if (paid) await noteMoved({ shopkey: account.shopkey, ...paid, refund: { name: refund.name, cents } }, context);
  return { status: 'received' };
}

/** A payment in the app stands on the bill of its order, and has no document of its own before its first refund. */
async function onItsBill({ shopkey, payment }: Refund, { documents }: Resources) {
  const order = (await documents.get(payoutEventPath(shopkey, payment)))?.merchantReference;
  for (const { id, data: bill } of isId(order) ? await billsOf(documents, shopkey, [order]) : []) {
    const entry = paymentsOf(named(id, bill.data ?? [])).find(paid => referenceOf(paid) === payment);
    const taken = entry && { orders: bill.orderkeyArr, entries: [asTaken(entry)], takenAt: bill.createdDate, till: '', bill: id };
    if (taken) return { tender: entry.tender!, taken };
  }
  return undefined;
}
