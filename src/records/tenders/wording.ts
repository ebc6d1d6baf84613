import { numbersText } from '../bills';
import { moneyText } from '../money';

export const givenBackTwiceText = (amount: number, ordernoArr: string[]) =>
  `${moneyText(amount)} more was given back for ${numbersText(ordernoArr)} than was paid: two devices have refunded the same payment.`;

/** What was refused of a till that had no connection. Both may have given back the cash. */
export const takenOffTwice = (amount: number, ordernoArr: string[]) =>
  `taking ${moneyText(amount)} off ${numbersText(ordernoArr)}, which another device has done too`;

/** What was refused of a till that had no connection: its account may have been removed from the shop meanwhile. */
export const takenFor = (amount: number, ordernoArr: string[]) => `${moneyText(amount)} that was taken for ${numbersText(ordernoArr)}`;

/** For staff: money that is on no bill of these orders, because they were paid or cancelled elsewhere. */
export function leftText(amount: number, ordernoArr: string[], isPaid: boolean) {
  const taken = `${moneyText(amount)} was taken for ${numbersText(ordernoArr)}`;
  return isPaid
    ? `${taken} that is not on the bill, because it was paid on another device. If the guests have paid twice, please give it back.`
    : `${taken}, which another device has cancelled. Please check that the guests have got it back.`;
}

/** For staff: the money has got a bill of its own. */
export const forgottenText = (amount: number, ordernoArr: string[]) =>
  `${moneyText(amount)} was taken for ${numbersText(ordernoArr)}, and the bill was never completed. The payment history has it by itself.`;

/** For staff: the order was to be placed once it was paid. */
export const unplacedText = (amount: number) =>
  `${moneyText(amount)} was taken for an order that has not been placed. The till that took it may still offer to place it. ` +
  'If not, please check that the guests have got their order, or their money back.';

/** For staff: the orders of a bill that was completed without a connection are still to be paid. */
export const latePaymentText = (amount: number, ordernoArr: string[], why: string) =>
  `${moneyText(amount)} was taken for ${numbersText(ordernoArr)} without a connection. ${why} Please check it out again: the payment is on its bill.`;

/** For staff: one till has given money back, and another had completed the bill with it. */
export const takenOffText = (amount: number, ordernoArr: string[]) =>
  `${moneyText(amount)} was taken off ${numbersText(ordernoArr)}, which was paid on another device meanwhile. ` +
  'If the guests have got it back, they still owe it.';

/** For staff: only the terminal knows. Each try has its amount. */
export function unansweredText(amounts: number[], ordernoArr: string[], isRefund: boolean) {
  const asked = [...new Set(amounts.map(moneyText))].join(' or ');
  const what = `${isRefund ? 'A refund' : 'A card payment'} of ${asked}${ordernoArr.length ? ` for ${numbersText(ordernoArr)}` : ''}`;
  return `${what} was asked for at a terminal, and is not on the bill. Please check there whether it was approved.`;
}

export const changedElsewhere = (ordernoArr: string[]) =>
  `The bill of ${numbersText(ordernoArr)} was also changed on another device. Please check its payments.`;

export const refundedText = (amount: number, ordernoArr: string[]) =>
  `Another device has refunded this payment of ${numbersText(ordernoArr)} already. The ${moneyText(amount)} entered here is not on the bill. ` +
  'Please do not give it back.';
