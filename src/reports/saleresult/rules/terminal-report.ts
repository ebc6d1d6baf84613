// A card terminal's reconciliation report, made fit for a receipt printer.
import type { ReconciliationReport } from '#platform/payments';
import { rich } from '#ui';

const LAYOUT_MARKERS = /MEDIUM_CENTRED:|LARGE_CENTRED:|MEDIUM:|MEDIUM_BOLD:|NEW_LINE|SMALL:|MEDIUM_RIGHT:|FORM_FEED/g;

const elementsOf = (xml: string, name: string) => Array.from(new DOMParser().parseFromString(xml, 'text/xml').getElementsByTagName(name));

const amountsOf = (card: Element) => ['purchases', 'refunds', 'cash-out', 'total'].map(name => card.getAttribute(name) ?? '0.00');

const typeOf = (element: Element) => element.getAttribute('type') ?? '';

/** The first `leftColumns` are aligned left, the others right. A long value pushes the rest of its line along. */
const table = (rows: string[][], widths: number[], leftColumns: number) =>
  rows.map(row => `${row.map((text, at) => (at < leftColumns ? text.padEnd(widths[at]) : text.padStart(widths[at]))).join('')}\n`).join('');

function xmlToString(xml: string, width = 48) {
  const spare = width - 37;
  const share = Math.floor(spare / 5);
  const cards = elementsOf(xml, 'card').map(card => [typeOf(card).toUpperCase(), ...amountsOf(card)]);
  return table([['Type', 'Purchases', 'Refunds', 'CashOut', 'Total'], ...cards], [5 + share, 9, 7, 7 + share, 7 + spare - 2 * share], 1);
}

function xmlDetailToString(xml: string) {
  const transactions = elementsOf(xml, 'transaction').map(transaction => [
    typeOf(transaction).toUpperCase(),
    transaction.getAttribute('card-type') ?? '',
    transaction.getAttribute('amount') ?? '0.00',
    transaction.getAttribute('transaction-local-date-time')?.slice(11, 16) ?? '',
  ]);
  return table([['Type', 'CardType', 'Amount', 'Date-Time'], ...transactions], [10, 12, 8, 18], 2);
}

export function xmlToHTMLTable(xml: string) {
  const headings = ['Card Type', 'Purchases', 'Refunds', 'Cash Out', 'Total'].map(heading => rich`<th>${heading}</th>`);
  const rows = elementsOf(xml, 'card').map(
    card => rich`<tr>${[typeOf(card), ...amountsOf(card)].map(text => rich`<td>${text}</td>`)}</tr>`,
  );
  return rich`<table border="1"><tr>${headings}</tr>${rows}</table>`.html;
}

const formatText = (text: string) => text.replace(LAYOUT_MARKERS, '').trim();

export function slipOf({ format, type, data = '' }: ReconciliationReport) {
  if (format !== 'xml') return { title: 'EFTPOS REPORT', body: formatText(data) };
  return type === 'summary'
    ? { title: 'CARD SUMMARY', body: xmlToString(data) }
    : { title: 'CARD TRANSACTION', body: xmlDetailToString(data) };
}
