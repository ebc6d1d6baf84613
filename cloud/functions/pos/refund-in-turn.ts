// Every refund of a card payment goes this way, whoever has the money: the platform, or the shop in its own account.
import { docPath, moneyText, type Order, orderPath, refundCheckPath } from '#records';
import { CloudError } from '../../errors';
import type { Reader, Transaction } from '../documents';
import type { Resources } from '../function';
import { askForRefund } from '../tell-staff';

interface StoredRefund {
  /** From its till. */
  name: string;
  /** The name under which the bank was asked. Older refunds have none. */
  sentAs?: string;
  /** When the bank was first asked for it. */
  askedDate?: Date;
  cents: number;
  createdDate: Date;
  isDone?: boolean;
  /** The bank's name for it, once it is done. */
  pspReference?: string;
  /** The bank may have moved the money. */
  isUnanswered?: boolean;
}

/** Of one payment. */
interface Refunds {
  list: StoredRefund[];
  /** What the bank has refused, at once or later. Under the same name it would only repeat its answer. */
  refused?: string[];
}

export const refundsPath = (pspReference: string) => docPath<Refunds>('server/payments/refunds', pspReference);

/** A refund that is neither done nor called off after so long has got no answer: the run that asked for it has ended. */
const OPEN_FOR_MS = 10 * 60_000;

export class RefundRefused extends CloudError {
  constructor(reason: string) {
    super('FAILED_PRECONDITION', reason);
  }
}

/** What one kind of payment adds to the steps that every refund takes. Both run in a transaction, and may read before they write. */
export interface RefundSteps {
  /** The cents to give back, when `done` were given back before and `open` are on their way. Throws `RefundRefused`. */
  size(transaction: Transaction, others: { done: number; open: number }): Promise<number>;
  /** Gives the refund's own `pspReference`, or nothing when no money moved. */
  send(cents: number, name: string, askedDate: Date): Promise<string | undefined>;
  book(transaction: Transaction, cents: number, pspReference: string): Promise<void>;
  /** What was paid, if the refund moves no more money when it is sent again under its name. */
  order?: { shopkey: string; id: string };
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

export async function doneRefunds(payment: string, documents: Reader) {
  const { list = [] } = (await documents.get(refundsPath(payment))) ?? {};
  return list.filter(one => one.isDone);
}

const centsOf = (list: Refunds['list']) => list.reduce((sum, one) => sum + one.cents, 0);

/** Notes the refund before anybody is asked for it, or gives the one that was done under its name. */
const setAside = (payment: string, name: string, { documents, now }: Resources, { size }: RefundSteps) =>
  documents.transaction(async (transaction): Promise<StoredRefund> => {
    const { list = [], refused } = (await transaction.get(refundsPath(payment))) ?? {};
    const done = list.filter(one => one.isDone);
    const earlier = done.find(one => one.name === name || one.sentAs === name);
    if (earlier) return earlier;

    const underWay = list.filter(one => isUnderWay(one, now));
    const unanswered = list.filter(one => !one.isDone && !underWay.includes(one));
    const open = underWay.filter(one => one.name !== name);
    const cents = await size(transaction, { done: centsOf(done), open: centsOf(open) });
    // Or the bank could hear of the one amount, and the books of the other.
    if (underWay.some(one => one.name === name && one.cents !== cents))
      throw new RefundRefused('This refund is under way with another amount.');
    // Staff refund anew what got no answer, and a till repeats its request. Under the first name, neither moves money twice.
    const same = underWay.find(one => one.name === name) ?? unanswered.find(one => one.cents === cents);
    const sentAs = same?.sentAs ?? (refused ? `${name}-${refused.length}` : name);
    const refund = { name, sentAs, askedDate: same?.askedDate ?? same?.createdDate ?? now, cents, createdDate: now };
    transaction.set(refundsPath(payment), { list: [...done, ...unanswered.filter(one => one !== same), ...open, refund], refused });
    return refund;
  });

/**
 * Sets the amount aside, has it moved, and books it. Two tills together never get more than was paid, and a refund that is
 * done is not sent again. Gives the cents that went back under this name, or nothing when no money moved.
 */
export async function refundInTurn(payment: string, name: string, resources: Resources, steps: RefundSteps) {
  const { documents, now } = resources;
  const own = await setAside(payment, name, resources, steps);
  const { cents, sentAs = name, askedDate = now } = own;
  if (own.isDone) return cents;

  let pspReference: string | undefined;
  let isRefused = false;
  let isUnanswered = false;
  try {
    pspReference = await steps.send(cents, sentAs, askedDate);
    isRefused = !pspReference;
  } catch (error) {
    isUnanswered = !!steps.order && (!(error instanceof CloudError) || error.status === 'UNAVAILABLE');
    throw error;
  } finally {
    await documents.transaction(async transaction => {
      const { list = [], refused } = (await transaction.get(refundsPath(payment))) ?? {};
      // A repetition of the request may have overtaken this run.
      if (list.some(one => one.name === name && one.isDone)) return;
      const others = list.filter(one => one.name !== name);
      const order = isUnanswered ? await transaction.get(orderPath(steps.order!.id)) : undefined;
      if (pspReference) await steps.book(transaction, cents, pspReference);
      const kept = pspReference || isUnanswered ? [{ ...own, createdDate: now, isDone: !!pspReference, isUnanswered, pspReference }] : [];
      transaction.set(refundsPath(payment), {
        list: [...others, ...kept],
        refused: isRefused ? [...(refused ?? []), sentAs] : refused,
      });

      const refund = `${payment}-${sentAs}`;
      if (isUnanswered) askForRefund(transaction, steps.order!.shopkey, refund, unansweredText(cents, order));
      else if (steps.order) transaction.delete(refundCheckPath(steps.order.shopkey, refund));
    });
  }
  return pspReference ? cents : undefined;
}
