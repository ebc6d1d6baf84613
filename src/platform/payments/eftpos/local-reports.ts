/*
 * Turns the local terminal's booked transactions into receipts and daily reports. A report picks
 * one day's entries out of the journal, makes them into rows of names and values, and writes those
 * rows as XML or as text with layout markers. Amounts stay in whole cents until they are written
 * out, and days are compared as eight-digit strings in the browser's local time.
 */
import { amountText, moneyText } from '#records';
import type { ReconciliationReport, ReconciliationRequest } from './eftpos-client';

/** An approved transaction of the local terminal. */
export interface Booked {
  type: 'purchase' | 'refund';
  cents: number;
  time: Date;
}

export const CARD_TYPE = 'Visa';
const KEPT_DAYS = 7;

/** "2026-12-26T18:21:05" */
const localTime = (time: Date) => time.toLocaleString('sv-SE').replace(' ', 'T');
/**
 * "2026-12-26T18:21:05" becomes "20261226". As year, month and day stand in that order at a fixed
 * length, comparing two such strings compares their dates.
 */
const dayOf = (time: Date) => localTime(time).slice(0, 10).replaceAll('-', '');

export function receiptOf({ type, cents, time }: Booked, copy: string, result: string) {
  const amount = `${type === 'refund' ? 'Refund' : 'Purchase'} AUD ${moneyText(cents / 100)}`;
  return [copy, 'TEST TERMINAL', `${CARD_TYPE} xxxxxxxxxxxx1111`, amount, result, time.toLocaleString('en-AU')].join('\n');
}

export function reportOf(journal: Booked[], { terminalBusinessDay, type, format }: ReconciliationRequest, now: Date): ReconciliationReport {
  // `Date` carries a day below 1 into the month before: on 3 January the day is 3 - 7 = -4, which
  // gives 27 December. That day itself is still reported; the 26th is refused.
  const oldest = new Date(now.getFullYear(), now.getMonth(), now.getDate() - KEPT_DAYS);
  if (terminalBusinessDay < dayOf(oldest)) return { result: 'failure', error: 'The terminal no longer holds that day.', type, format };

  const booked = journal.filter(({ time }) => dayOf(time) === terminalBusinessDay);
  // Adds up cents and divides once at the end, so that fractions of a dollar do not gather
  // rounding errors.
  const sum = (kind: Booked['type']) => booked.reduce((sum, entry) => sum + (entry.type === kind ? entry.cents : 0), 0) / 100;
  // Refunds are booked as positive cents, hence the subtraction. Purchases of 1250 and 2000 with a
  // refund of 500 give 32.5, 5 and a total of 27.5.
  const amounts = { purchases: sum('purchase'), refunds: sum('refund'), 'cash-out': 0, total: sum('purchase') - sum('refund') };
  // A summary has one row even for a day without transactions, with zero amounts. A detail report
  // has a row for each transaction, so an empty day gives none.
  const rows: Record<string, string>[] =
    type === 'summary'
      ? [{ type: CARD_TYPE, ...Object.fromEntries(Object.entries(amounts).map(([name, amount]) => [name, amountText(amount)])) }]
      : booked.map(entry => ({
          type: entry.type,
          'card-type': CARD_TYPE,
          amount: amountText(entry.cents / 100),
          'transaction-local-date-time': localTime(entry.time),
        }));
  return { result: 'success', type, format, data: format === 'xml' ? asXml(type, rows) : asText(type, rows) };
}

function asXml(type: ReconciliationRequest['type'], rows: Record<string, string>[]) {
  const attributes = (row: Record<string, string>) => Object.entries(row).map(([name, value]) => `${name}="${value}"`);
  const elements = rows.map(row => `<${type === 'summary' ? 'card' : 'transaction'} ${attributes(row).join(' ')}/>`);
  return `<reconciliation-${type}>${elements.join('')}</reconciliation-${type}>`;
}

/** With the layout markers of a real terminal. */
function asText(type: ReconciliationRequest['type'], rows: Record<string, string>[]) {
  // Each value gets a line of its own, and 'NEW_LINE' closes the row.
  const lines = rows.flatMap(row => [...Object.entries(row).map(([name, value]) => `MEDIUM:${name} ${value}`), 'NEW_LINE']);
  return ['LARGE_CENTRED:TEST TERMINAL', `MEDIUM_CENTRED:${type.toUpperCase()} REPORT`, 'NEW_LINE', ...lines, 'FORM_FEED'].join('\n');
}
