// How amounts are written on a bill, at the till and on the customer's screen.
import { type BillAdjust, extraPrice, joinWords, type OrderLine, shownOptions } from '#records';
import { PricePipe } from '..';

export const price = (dollars: number | string | undefined) => new PricePipe().transform(dollars ?? 0);

export const signed = (dollars: number) => (dollars < 0 ? price(dollars) : `+${price(dollars)}`);

/** Nothing where no rate is known: a terminal tells what it has added, not by which rate. */
export function rateText({ rate, type }: Pick<BillAdjust, 'rate' | 'type'>) {
  const size = Math.abs(Number(rate)) || '';
  return size && `${type === '$' ? '$' : ''}${size}${type === '%' ? '%' : ''}`;
}

/** The options of a line that say something. Those of a cancelled one no longer matter. */
export const optionRows = (line: OrderLine) =>
  (line.canceled ? [] : shownOptions(line)).map(option => ({
    label: joinWords(option.title && `${option.title}:`, option.nameArr?.length ? option.nameArr.join(', ') : option.name),
    amount: extraPrice(option) ? signed(extraPrice(option) * line.quantity) : '',
  }));
