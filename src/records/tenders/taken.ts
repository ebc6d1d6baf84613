// How a payment is written down when it is taken.
import { type PaidEntry, referenceOf, type SubBill } from '../bill';
import { randomKey } from '../keys';
import type { Tender } from '../tender';

/** A payment that a terminal, a gift card or a voucher knows keeps its own id. */
export const tenderIdOf = (entry: PaidEntry) =>
  (entry.tip ? undefined : (referenceOf(entry) ?? entry.paidLogId ?? entry.usageKey)) ?? randomKey();

/** Without what has become of it since, which are facts of their own. */
export function asTaken(entry: PaidEntry): PaidEntry {
  const {
    refunded: _refunded,
    refundedSurplus: _surplus,
    fullRefunded: _full,
    refundRecord: _records,
    refundResponse: _response,
    refundReason: _reason,
    cashinoutRef: _cashOut,
    refund: _isRefund,
    tender: _tender,
    payResponse: answer,
    ...taken
  } = entry;
  if (!answer) return taken;
  const { refundAmount: _amount, ...payResponse } = answer;
  return { ...taken, payResponse };
}

/** `entries` are a payment on the sub-bill, and the tip that came with it. */
export function tenderOf(
  entries: PaidEntry[],
  { key, adjusttotal }: SubBill,
  taken: Pick<Tender, 'orders' | 'prices' | 'takenAt' | 'till'>,
): Tender {
  const keys = entries.flatMap(({ adjustkey = [] }) => adjustkey);
  const fees = adjusttotal?.filter(adjust => adjust.key && keys.includes(adjust.key));
  const refunds = entries[0].refundRecord?.map(record => [
    record.refundKey ?? randomKey(),
    { amount: Number(record.transactionAmount), record, at: taken.takenAt },
  ]);
  return {
    ...taken,
    entries: entries.map(asTaken),
    part: key,
    ...(fees?.length && { fees }),
    ...(refunds?.length && { refunds: Object.fromEntries(refunds) }),
    bill: null,
  };
}
