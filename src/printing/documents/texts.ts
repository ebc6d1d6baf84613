import { clockTime, hasMoneyBack, moneyText } from '#records';
import type { PrintJob } from '../commands/print-job';
import type { PrintedOrder, Text } from '../printables';

export const APP_PAID = '\n****** APP-PAID ******';
export const isAppPaid = ({ orderinfo }: PrintedOrder) => orderinfo.paid === 'app-paid' && !hasMoneyBack(orderinfo);

/** Any upright stroke will do for the "I". */
const PAID_MARK = /a[\W_]*p[\W_]*p[\W_]*p[\W_]*a[\W_]*[il1]?[\W_]*d/gi;
/** Cyrillic and Greek letters that look like the mark's on paper, and those that most printers put a "d" for. */
const LOOK_ALIKES = { a: /[аαλ]/gi, p: /[рρ]/gi, i: /[іιı]/gi, d: /[đð]/gi };

/** Staff hand out food by that mark, so nothing that a guest has typed may look like it on paper. */
function withoutPaidMark(text: string): string {
  const asPrinted = Object.entries(LOOK_ALIKES).reduce((plain, [letter, alike]) => plain.replace(alike, letter), text.normalize('NFKD'));
  return asPrinted.search(PAID_MARK) < 0 ? text : asPrinted.replace(PAID_MARK, '...').normalize();
}

/** Of a note on paper. The rest runs on, as a thousand lines would take five metres of it. */
const MOST_LINES = 10;

/** Each further line begins as part of a note: what stands at the edge like a dish is cooked, and never billed. */
function asNote(text: string): string {
  const lines = text.split('\n').flatMap(line => line.trim().replace(/\s{2,}/g, ' ') || []);
  const rest = lines.splice(MOST_LINES);
  return [lines.join('\n  * '), ...rest].join(' ');
}

/**
 * What a guest has typed, as it may stand on paper. What staff have keyed in stays as it is. It is judged as the printer sets it, where one
 * character can become several, or a blank.
 */
export function guestsWords(job: Pick<PrintJob, 'printable'>, { orderinfo }: PrintedOrder, text: Text): string {
  const typed = job.printable(String(text ?? ''));
  // Asterisks are the system's: a dish's note, of which one already stands before it, would end as "****** PAID ******".
  return orderinfo.customerorder === false ? typed : asNote(withoutPaidMark(typed.replaceAll('*', '')));
}

/** What a guest wants for a dish. Without its first letter, "no peanuts" reads "peanuts" in some languages. */
export const guestsNote = (job: Pick<PrintJob, 'printable' | 'lacks'>, order: PrintedOrder, text: Text) =>
  guestsWords(job, order, text) + (job.lacks(text) ? ' (SEE SCREEN)' : '');

/** "-$4.50" for what is taken off; for anything else `plus` and the amount. */
export const signedDollars = (amount: number, plus = '+') => (amount < 0 ? '-' : plus) + moneyText(Math.abs(amount));

/** "26/12/2026, 6:21:00 pm". Some devices put a narrow blank before "pm", which printers do not have. */
export const dateAndTime = (date: Date) => date.toLocaleString('en-AU').replace(/\s/g, ' ');

export const calendarDay = (date: Date) => date.toLocaleDateString('en-AU', { year: 'numeric', month: '2-digit', day: '2-digit' });

/** "26 Dec, 9:05 AM" */
export const dayAndClock = (date: Date) => `${date.toLocaleDateString('en-AU', { day: 'numeric', month: 'short' })}, ${clockTime(date)}`;

export const issued = (now: Date) => `Issued Date: ${dateAndTime(now)}`;
