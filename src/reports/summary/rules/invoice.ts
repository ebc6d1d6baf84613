// The platform's invoice to a shop for one period.
import { toDate } from '#records';
import { dateText } from '#ui/date-text';
import { dollars } from '../../saleresult/rules/summary';
import { type OrderRecord, RATE, type ShopEntry } from './earnings';
import type { PayoutPeriod } from './periods';
import { netOf, orderNumber } from './rows';

interface InvoiceRow {
  date: string;
  subject: string;
  contact?: string;
  amount: string;
  refund?: string;
  isCancelled?: boolean;
  fee: string;
  payable: string;
}

/** The two halves of an invoice's number, which is also the reference of its payout. */
export const invoiceNumber = (shopkey: string, { invoicedate }: PayoutPeriod) => [
  shopkey.slice(0, 4).toUpperCase(),
  dateText(invoicedate, 'yyMMdd'),
];

const timeText = (date: Date | undefined) => dateText(date, 'd-MMM-yyyy H:mm');
const refundText = (refund: number) => (refund ? `(-${dollars(refund)})` : undefined);
const orderCells = ({ date, orderinfo }: OrderRecord) => ({ date: timeText(date), subject: orderNumber(orderinfo.orderno) });
const shared = (amount: number, rate: number) => ({
  amount: dollars(amount),
  fee: dollars(rate * amount),
  payable: dollars((1 - rate) * amount),
});
const TOTAL = { date: 'Total', subject: '' };

const takeawayRow = (record: OrderRecord): InvoiceRow => ({
  ...orderCells(record),
  amount: record.isCancelled ? `(${dollars(record.ordertotal)})` : dollars(record.ordertotal),
  refund: refundText(record.refundfee),
  isCancelled: record.isCancelled,
  fee: dollars(record.transactionfee),
  payable: dollars(netOf(record)),
});

/** A kind of sale: its two lines in the account statement, and its table, whose last row is the total. */
interface InvoicePart {
  heading: string;
  columns: [subject: string, amount: string];
  statement: [label: string, amount: string][];
  rows: InvoiceRow[];
}

export function invoiceOf(entry: ShopEntry) {
  const { deliveryRecords, takeawayRecords, depositList, depositamount } = entry;
  const { deliverytotal, deliveryTotalRefund, takeawaytotal, takeawayTotalRefund, takeawayTotalTransactionFee } = entry;
  const parts: InvoicePart[] = [
    {
      heading: 'Delivery',
      columns: ['Order No.', 'Order Total'],
      statement: [
        ['Delivery total sales in this period', dollars(deliverytotal - deliveryTotalRefund)],
        ['Delivery fee', `-${dollars(RATE.delivery * deliverytotal)}`],
      ],
      rows: [
        ...deliveryRecords.map(record => ({ ...orderCells(record), ...shared(record.ordertotal, RATE.delivery) })),
        { ...TOTAL, ...shared(deliverytotal, RATE.delivery) },
      ],
    },
    {
      heading: 'Takeaway/Dinein',
      columns: ['Order No.', 'Order Total'],
      statement: [
        ['Dine-in/Takeaway total in this period', dollars(takeawaytotal - takeawayTotalRefund)],
        ['Online Payment Gateway Fee', `-${dollars(takeawayTotalTransactionFee)}`],
      ],
      rows: [
        ...takeawayRecords.map(takeawayRow),
        {
          ...TOTAL,
          amount: dollars(takeawaytotal),
          refund: refundText(takeawayTotalRefund),
          fee: dollars(takeawayTotalTransactionFee),
          payable: dollars(takeawaytotal - takeawayTotalRefund - takeawayTotalTransactionFee),
        },
      ],
    },
    {
      heading: 'Booking Deposit',
      columns: ['Customer', 'Deposit'],
      statement: [
        ['Booking Deposit Total in this period', dollars(depositamount)],
        ['Transaction fee', `-${dollars(RATE.deposit * depositamount)}`],
      ],
      rows: [
        ...depositList.map(({ createdDate, name = '', contact, depositamount = 0 }) => ({
          date: timeText(toDate(createdDate)),
          subject: name,
          contact,
          ...shared(depositamount, RATE.deposit),
        })),
        { ...TOTAL, ...shared(depositamount, RATE.deposit) },
      ],
    },
  ];

  const taken = entry.total - entry.totalRefund;
  const ofOrders = (1 - RATE.delivery) * deliverytotal + takeawayTotalTransactionFee;
  const price = taken - ofOrders - RATE.deposit * depositamount;
  const balance = ofOrders + (1 - RATE.deposit) * depositamount;
  const figure = (amount: number) => (entry.isBare ? '$' : dollars(amount));
  return {
    net: figure(price / 1.1),
    gst: figure(price / 11),
    price: figure(price),
    balance: figure(balance),
    total: figure(taken - balance),
    parts: parts.filter(({ rows }) => rows.length > 1),
  };
}
