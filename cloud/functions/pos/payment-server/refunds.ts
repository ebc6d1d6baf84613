import { giftcardPath, referenceOf, refundCheckPath, type Shop } from '#records';
import { CURRENCY } from '#records/payment';
import { isEftPos } from '#records/payouts';
import { asTaken, named, paymentsOf } from '#records/tenders';
import type { MadeRefund, RefundRequest } from '#records/terminal';
import { denied, invalid } from '../../../errors';
import { type Input, isId, isObject } from '../../../input';
import type { Reader } from '../../documents';
import type { Context, Resources } from '../../function';
import { payoutEvent, payoutEventPath } from '../../payouts';
import { doneRefunds, refundInTurn, RefundRefused, type RefundSteps } from '../refund-in-turn';
import { countRefund, refundRight } from '../refund-right';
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

/** Refunds a payment that went into the shop's own account, and books that in its payouts and on its bill. */
export async function refundOnce(refund: Refund, context: Context, send: RefundSteps['send']) {
  const { shopkey, payment, name, tender } = refund;
  const { documents, now } = context;
  if (!tender) await countRefund(shopkey, context);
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
    send: (cents, sentAs, askedDate) => {
      const sent = send(cents, sentAs, askedDate);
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
  const [paid, refunds] = await Promise.all([documents.get(payoutEventPath(shopkey, payment)), doneRefunds(payment, documents)]);
  return paid ? refunds.map(({ name, cents }) => ({ name, cents })) : [];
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
