import type { OrderLine } from './cart';

type Cancelled = Pick<OrderLine, 'canceled' | 'cancelreason'>;

const shopReasons = new Map<Cancelled['canceled'], string>([
  ['outstock', 'Out of stock'],
  ['incorrect', 'Incorrect menu information'],
  ['callyou', 'I will call you'],
]);

/** What a customer reads under a cancelled line: the shop's reason, if it gave one. */
export function shopCancelText({ canceled, cancelreason }: Cancelled): string | undefined {
  const reason = canceled === 'inperson' ? (cancelreason ?? '') : shopReasons.get(canceled);
  return reason === undefined ? undefined : `Shop: ${reason}`;
}

/** What staff read there: also that the customer removed it, or that the whole order went. */
export function cancelText(line: Cancelled): string | undefined {
  if (line.canceled === true) return 'Customer removed this menu';
  return line.canceled === 'cancelorder' ? 'Order Cancelled' : shopCancelText(line);
}
