// How amounts are written on a bill, at the till and on the customer's screen.
import type { BillAdjust } from '#records';
import { PricePipe } from '..';

export const price = (dollars: number | string | undefined) => new PricePipe().transform(dollars ?? 0);

export const signed = (dollars: number) => (dollars < 0 ? price(dollars) : `+${price(dollars)}`);

export const rateText = ({ rate, type }: Pick<BillAdjust, 'rate' | 'type'>) =>
  `${type === '$' ? '$' : ''}${Math.abs(Number(rate)) || ''}${type === '%' ? '%' : ''}`;
