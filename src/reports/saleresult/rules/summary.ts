// The summary cards as data. A row that is left out is false or 0.
import { inCents, roundToCent, type SalesFigures, salesTakings, type Takings, takings } from '#records';
import { averageBill, cashSales, discountsOf, grossSales, gstCollected, netSales, refundsOf, surchargesOf } from '#records/figures';
import { PricePipe } from '#ui';
import { cashExpected, type DayCash } from '../../cash/day-cash';
import { type DetailKind, detailsOf } from './details';

export type RowAction = DetailKind | 'cashinfo' | 'cashinout' | 'cashlist';

interface SummaryRow {
  label: string;
  value?: string | number;
  /** How many, after a times sign. */
  times?: number;
  /** What a tap on it does. */
  action?: RowAction;
  /** It unfolds, and is unfolded or not. */
  isOpen?: boolean;
  /** Has a button beside it that opens the cash list. */
  opensList?: boolean;
  look?: 'small' | 'apart' | 'entries';
  isForDevelopers?: boolean;
}

interface SummaryCard {
  title: string;
  head: SummaryRow;
  rows: SummaryRow[];
}

const price = new PricePipe();

/** "$1,234.50", "$-5.00" */
export const dollars = (amount: number | null | undefined) => price.transform(amount ?? 0).replace('-$', '$-');
/** "$1,234.50", "- $5.00" */
export const balance = (amount: number) => price.transform(amount).replace('-', '- ');
export const dollarsOrZero = (amount: number) => (inCents(amount) ? dollars(amount) : '$0');

const card = (title: string, label: string, value: string | number, rows: (SummaryRow | false | 0)[]): SummaryCard => ({
  title,
  head: { label, value },
  rows: rows.filter(row => !!row),
});

const unlessZero = (label: string, amount: number, more: Partial<SummaryRow> = {}, sign = ''): SummaryRow | false =>
  !!inCents(amount) && { label, value: sign + dollars(amount), ...more };

/** The tenders that have taken something. */
export const paymentRows = (figures: SalesFigures) => salesTakings.flatMap(name => unlessZero(takings[name].label, figures[name]) || []);

/** Card and cash stand there also on a day without any. */
export const isListed = (figures: SalesFigures, name: Takings) =>
  name === 'todayCredit' || name === 'todayCash' || !!inCents(figures[name]);

export const paymentCard = (figures: SalesFigures) =>
  card('Payment Summary', 'Total Payment', dollarsOrZero(netSales(figures)), [
    ...salesTakings.map(name => isListed(figures, name) && { label: takings[name].label, value: dollarsOrZero(figures[name]) }),
    unlessZero('Gift Card', figures.todayGiftCard, { look: 'apart' }),
  ]);

export function salesCard(figures: SalesFigures) {
  const behind = (action: DetailKind): Partial<SummaryRow> => (detailsOf(figures, action).length ? { action, look: 'entries' } : {});
  const gst = gstCollected(figures);
  return card('Sales Summary', 'Net Sales', dollars(netSales(figures)), [
    { label: 'Gross Sales', value: dollars(grossSales(figures)) },
    unlessZero('Discount', discountsOf(figures), behind('discount'), '- '),
    unlessZero('Refund', refundsOf(figures), behind('refund'), '- '),
    unlessZero('Surcharge', surchargesOf(figures), behind('surcharge'), '+ '),
    unlessZero('Surcharge (App*)', figures.docketsurcharge, {}, '+ '),
    gst > 0 && { label: '* GST collected', value: dollars(gst), look: 'small' },
  ]);
}

function orderTypeCard({ ordertypes, ordertypesTotal, pax }: SalesFigures, isDeveloper: boolean) {
  const { delivery, takeaway, dinein, missing } = ordertypes;
  const row = (label: string, kind: keyof typeof ordertypes) =>
    ordertypes[kind] && { label, times: ordertypes[kind], value: inCents(ordertypesTotal[kind]) ? dollars(ordertypesTotal[kind]) : '' };
  const count = delivery + takeaway + dinein;
  return (
    count &&
    card('Order Type', 'Total Orders', count, [
      row('Delivery', 'delivery'),
      row('Takeaway', 'takeaway'),
      row('Dine in', 'dinein'),
      missing && { label: '???', value: missing },
      isDeveloper && pax && { label: 'Pax', value: pax, look: 'apart', isForDevelopers: true },
    ])
  );
}

const tipCard = (figures: SalesFigures) =>
  inCents(figures.billtips) &&
  card('Tip', 'Total Tips', dollars(figures.billtips), [
    unlessZero('Cash', figures.cashtips, { times: figures.cashtipCount }),
    unlessZero('Card', figures.cardtips, { times: figures.cardtipCount }),
    { label: '* Tips are not included in the total amount of sales', look: 'small' },
  ]);

export interface Drawer {
  cash: DayCash;
  cashinfoOpen: boolean;
  cashinoutToggle: boolean;
}

export const DRAWER = 'Cash Drawer';

function drawerCard(figures: SalesFigures, { cash, cashinfoOpen, cashinoutToggle }: Drawer) {
  const { todayreceived, todaychanges } = figures;
  const { totalCashin, totalCashout } = cash;
  const [hasSales, hasMoves] = [!!(inCents(todayreceived) || inCents(todaychanges)), !!(totalCashin || totalCashout)];
  const net = dollars(roundToCent(totalCashin - totalCashout));
  return card(DRAWER, 'Cash in Drawer', balance(cashExpected(cash, figures)), [
    unlessZero('Starting Cash', cash.startingcash),
    inCents(figures.todayCash) && {
      label: 'Cash Sales',
      value: dollars(cashSales(figures)),
      ...(hasSales && { action: 'cashinfo', isOpen: cashinfoOpen }),
    },
    hasSales && cashinfoOpen && { label: 'Received', value: `+ ${dollars(todayreceived)}`, look: 'small' },
    hasSales && cashinfoOpen && { label: 'Changes', value: `- ${dollars(todaychanges)}`, look: 'small' },
    hasMoves && { label: 'Cash In / Out', value: net, action: 'cashinout', isOpen: cashinoutToggle, opensList: true },
    hasMoves && cashinoutToggle && { label: 'Cash In', value: `+ ${dollars(totalCashin)}`, look: 'small' },
    hasMoves && cashinoutToggle && { label: 'Cash Out', value: `- ${dollars(totalCashout)}`, look: 'small', action: 'cashlist' },
  ]);
}

function billCard(figures: SalesFigures) {
  const { highestBill, lowestBill, billCount } = figures;
  const rows = [
    unlessZero('Avg Payment', averageBill(figures)),
    unlessZero('Max Payment', highestBill),
    inCents(lowestBill) !== inCents(highestBill) && unlessZero('Min Payment', lowestBill),
  ];
  return rows.some(Boolean) && card('Bill Summary', 'Total Bills', billCount, rows);
}

/** Only a day has a `drawer`. */
export const summaryCards = (figures: SalesFigures, drawer?: Drawer, isDeveloper = false): SummaryCard[] =>
  [
    paymentCard(figures),
    salesCard(figures),
    orderTypeCard(figures, isDeveloper),
    tipCard(figures),
    drawer && drawerCard(figures, drawer),
    billCard(figures),
  ].filter(shown => !!shown);
