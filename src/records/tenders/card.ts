import type { PaidEntry, PayResponse, SubBill } from '../bill';
import { withTenders } from '../bills';
import { randomKey } from '../keys';
import { roundToCent } from '../money';
import { withAdjust } from './percentages';

/** What a card is charged. */
export interface Charge {
  /** With fee and tip. */
  amount: number;
  /** The tip. */
  overamount?: number;
  /** The card fee. */
  surchargeAmount: number;
}

/** A charge that went through. Without a `payResponse` it was taken by hand. */
export interface TakenCharge extends Charge {
  payResponse: PayResponse | null;
  /** The id of its `AskedMoney`. */
  askedAs?: string;
  merchantReceipt?: string;
  /** It was printed for a signature. */
  merchantReceiptPrinted?: boolean;
}

/** The sub-bill with a card payment: its fee as a charge, its tip as an entry of its own. `rate` is the fee in percent. */
export function withCard(bill: SubBill, payment: TakenCharge, rate: number | null | undefined): SubBill {
  const { amount, surchargeAmount: fee, overamount: tip = 0 } = payment;
  const payResponse = payment.payResponse ?? { result: 'APPROVED', baseAmount: amount, transactionReference: randomKey() };
  const key = randomKey();
  const entry: PaidEntry = { type: 'Card', received: roundToCent(amount - tip), payResponse, ...(fee > 0 && { adjustkey: [key] }) };
  const tips: PaidEntry[] = tip > 0 ? [{ type: 'Card', received: tip, tip: true, payResponse: { ...payResponse } }] : [];
  const charged =
    fee > 0
      ? withAdjust(bill, { title: 'addlcharge', name: 'Card surcharge', inherit: '', rate: 0 - (rate ?? 0), type: '%', amount: fee, key })
      : bill;
  return withTenders(charged, entry, ...tips);
}
