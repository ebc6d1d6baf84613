import { docPath } from '#records';
import type { RefundRequest } from '#records/terminal';
import { CloudError, denied, invalid } from '../../../errors';
import { type Input, isObject } from '../../../input';
import type { Resources } from '../../function';
import { payoutEvent, payoutEventPath } from '../../payouts';
import type { Account } from './account';

/** The refunds of one payment, by the names that their tills gave them. */
interface Refunds {
  list: { name: string; cents: number; createdDate: Date; isDone?: boolean }[];
}

const refundsPath = (pspReference: string) => docPath<Refunds>('server/payments/refunds', pspReference);

/** A refund that is neither done nor called off after so long has ended with the run that asked for it. */
const OPEN_FOR_MS = 10 * 60_000;

export interface Refund {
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

/**
 * Sets the amount aside, has `send` move it, and books it with its payout event. `send` gives the refund's own `pspReference`, or
 * nothing when no money moved. Two tills together never get more than was paid, and a refund that is done is not sent again.
 */
export async function refundOnce(refund: Refund, { documents, now }: Resources, send: () => Promise<string | undefined>) {
  const { shopkey, payment, name } = refund;
  const path = refundsPath(payment);
  const reserved = await documents.transaction(async transaction => {
    const paid = await transaction.get(payoutEventPath(shopkey, payment));
    if (paid?.eventCode !== 'AUTHORISATION') throw new RefundRefused('Payment not found');
    const { list = [] } = (await transaction.get(path)) ?? {};
    if (list.some(one => one.name === name && one.isDone)) return undefined;

    const others = list.filter(one => one.name !== name && (one.isDone || now.getTime() - one.createdDate.getTime() < OPEN_FOR_MS));
    const cents = refund.cents ?? paid.amount.value;
    if (others.reduce((sum, one) => sum + one.cents, cents) > paid.amount.value)
      throw new RefundRefused('Amount exceeds what is left of the payment');
    transaction.set(path, { list: [...others, { name, cents, createdDate: now }] });
    return { paid, cents };
  });
  if (!reserved) return;

  const { paid, cents } = reserved;
  let pspReference: string | undefined;
  try {
    pspReference = await send();
  } finally {
    await documents.transaction(async transaction => {
      const { list = [] } = (await transaction.get(path)) ?? {};
      const others = list.filter(one => one.name !== name || (one.isDone && !pspReference));
      transaction.set(path, { list: pspReference ? [...others, { name, cents, createdDate: now, isDone: true }] : others });
      if (!pspReference) return;
      const event = { ...paid, ...payoutEvent('REFUND', pspReference, cents, now), originalReference: payment };
      transaction.set(payoutEventPath(shopkey, pspReference), event);
    });
  }
}

/** A refund is taken from the shop's own balance, never from another's. */
export function requireOwnBalance({ terminals }: Account, accounts: unknown[]) {
  const own = String(terminals?.detail?.balanceAccID ?? '');
  if (accounts.some(account => (account ?? '') !== own)) throw denied("This is not the shop's balance account.");
}

export async function refundOnline(account: Account, payment: string, input: Input, resources: Resources) {
  const cents = input.object('amount').number('value', 1, 1e8);
  const { splits } = input.values;
  if (!Number.isInteger(cents) || !Array.isArray(splits) || !splits.every(isObject)) throw invalid('This is no refund request.');
  const request = input.values as unknown as RefundRequest;
  // The commission is the platform's, and bears nothing of a refund.
  const bearing = request.splits.filter(split => split.amount?.value !== 0);
  if (bearing.length !== 1 || bearing[0].type !== 'BalanceAccount') throw invalid('This is no refund request.');
  requireOwnBalance(account, [bearing[0].account]);

  const refund = { shopkey: account.shopkey, payment, name: input.text('reference', 80), cents };
  await refundOnce(refund, resources, () => resources.paymentServer.refund(payment, request));
  return { status: 'received' };
}
