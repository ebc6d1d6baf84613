/*
 * Turns a bill into the texts of a tax invoice. lineRows gives one row for each order line, with
 * its options and adjustments beneath; totalRows gives the sums in the order in which they are
 * printed. Both return finished strings, so whoever lays them out has nothing left to calculate or
 * round.
 */
import { PROCESSING_FEE } from '../bill';
import type { BillAdjust, PaidEntry, SubBill } from '../bill';
import { isOptionShown, type OrderLine, shownOptions } from '../cart';
import { amountText } from '../money';

// What a tax invoice says, apart from how it looks.

export interface LineRow {
  /** An option that was split off has none. */
  number?: number;
  name: string;
  /** The options and adjustments below the name. */
  notes: string[];
  quantity: number;
  /**
   * For the whole quantity, without options and adjustments.
   */
  price: string;
  /** One for every option. Those that are not listed come last, so that each price stands beside its option. */
  optionPrices: string[];
}

export interface TotalRow {
  label: string;
  amount: string;
  /** "part" belongs to the payment above it. */
  kind?: 'total' | 'part';
}

const dollars = (amount: number) => `$ ${amountText(amount)}`;
/**
 * Zero counts as positive; -2.2 becomes "- $ 2.20".
 */
const signed = (amount: number) => `${amount < 0 ? '-' : '+'} ${dollars(Math.abs(amount))}`;
/**
 * NaN is falsy too, so an option without a usable price gives an empty text. `plus` is put only
 * before positive amounts.
 */
const unlessZero = (amount: number, plus: string) => (amount ? (amount < 0 ? '-$' : plus) + amountText(Math.abs(amount)) : '');

/**
 * A refund that is missing or not a number counts as 0 and can't spoil the sum.
 */
export const refundsOf = (bill: SubBill) => (bill.paid ?? []).reduce((sum, { refunded }) => sum + (Number(refunded) || 0), 0);

/**
 * The count moves on only for lines that get a number, so a split-off option between two lines
 * gives 1, none, 2. Option prices are multiplied by the quantity, adjustments are not.
 */
export function lineRows(lines: OrderLine[]): LineRow[] {
  let count = 0;
  return lines.map(line => ({
    number: line.printSeparateItem ? undefined : ++count,
    name: line.menuname,
    notes: [
      ...shownOptions(line).map(({ title, name = '' }) => (title ? `${title} - ${name}` : name)),
      ...(line.adjust ?? []).map(({ name, amount }) => `${name} ${unlessZero(amount, '$ ')}`.trim()),
    ],
    quantity: line.quantity,
    price: `$${amountText(line.menuprice * line.quantity)}`,
    optionPrices: [...shownOptions(line), ...(line.extra ?? []).filter(option => !isOptionShown(option))].map(option =>
      unlessZero(Number(option?.price) * line.quantity, '+$'),
    ),
  }));
}

export function totalRows(bill: SubBill): TotalRow[] {
  const { adjusttotal, carryout, splitby, rounding } = bill;
  const refunds = refundsOf(bill);
  // Whatever is not "yes" counts as not inherited, so the two calls together show each adjustment
  // once.
  const adjustments = (inherited: boolean) =>
    (adjusttotal ?? []).filter(({ inherit }) => (inherit === 'yes') === inherited).map(adjustmentRow);
  return [
    ...(adjusttotal || carryout || splitby ? [{ label: 'Sub Total', amount: dollars(bill.subtotal) }] : []),
    ...(carryout ? [{ label: 'Pay at other bill', amount: dollars(carryout) }] : []),
    ...adjustments(true),
    ...(splitby ? [{ label: 'Split By', amount: `${splitby} person` }] : []),
    ...adjustments(false),
    ...(refunds ? [{ label: 'Refund Amount', amount: `-${dollars(refunds)}` }] : []),
    { label: 'Total', amount: dollars(bill.total), kind: 'total' },
    ...(rounding ? [{ label: 'Rounding', amount: signed(rounding) }] : []),
    { label: 'GST included', amount: dollars(bill.total / 11) },
    ...(bill.paid ?? []).flatMap(paymentRows),
  ];
}

/**
 * The rate's sign is turned for the label: a 10% discount reads "-10%". Searching for "efund"
 * finds the word with a capital or a small r.
 */
function adjustmentRow({ name, type, rate, amount }: BillAdjust): TotalRow {
  const about = `${name} ${type === '$' ? '$' : ''}${-Number(rate)}${type === '%' ? '%' : ''}`;
  const kind = amount > 0 ? 'Surcharge' : about.includes('efund') ? 'Refund' : 'Discount';
  return { label: name === PROCESSING_FEE ? name : `${kind} (${about})`, amount: signed(amount) };
}

/**
 * The payment shows what was received, before refund and change; these follow only when they are
 * not 0.
 */
function paymentRows({ type, tip, received, refunded, change }: PaidEntry): TotalRow[] {
  const rows: TotalRow[] = [{ label: `${type} ${tip ? 'tip' : 'paid'}`, amount: dollars(received) }];
  if (refunded) rows.push({ label: 'Refunded', amount: `-${dollars(refunded)}`, kind: 'part' });
  if (change) rows.push({ label: 'Change', amount: dollars(change), kind: 'part' });
  return rows;
}
