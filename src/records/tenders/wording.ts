import { moneyText } from '../money';

/** For staff: money that is on no bill of these orders, because they were paid or cancelled elsewhere. */
export function leftText(amount: number, ordernoArr: string[], isPaid = true) {
  const taken = `${moneyText(amount)} was taken for #${ordernoArr.join(', #')}`;
  return isPaid
    ? `${taken} that is not on the bill, because it was paid on another device. If the guests have paid twice, please give it back.`
    : `${taken}, which another device has cancelled. Please check that the guests have got it back.`;
}
