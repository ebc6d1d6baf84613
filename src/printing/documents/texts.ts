import { clockTime, hasMoneyBack, moneyText } from '#records';
import type { PrintedOrder, Text } from '../printables';

export const APP_PAID = '\n****** APP-PAID ******';
export const isAppPaid = ({ orderinfo }: PrintedOrder) => orderinfo.paid === 'app-paid' && !hasMoneyBack(orderinfo);

const PAID_MARK = /a[\W_]*p[\W_]*p[\W_]*p[\W_]*a[\W_]*[il1][\W_]*d/gi;
/** Cyrillic and Greek letters that look like the mark's on paper, and those that most printers put a "d" for. */
const LOOK_ALIKES = { a: /[аα]/gi, p: /[рρ]/gi, i: /[іιı]/gi, d: /[đð]/gi };

/** Of a guest's note on paper. The rest runs on, or a thousand line breaks would take five metres of it. */
const MOST_LINES = 10;

/**
 * What a guest has typed, without that mark: staff hand out food by it. Each line of a note begins like one, or "1 x Burger" in its second
 * would be cooked and never billed. What staff have keyed in stands as it is.
 */
export function guestsWords({ orderinfo }: PrintedOrder, text: Text): string {
  const typed = String(text ?? '');
  if (orderinfo.customerorder === false) return typed;
  // Printers know few letters, and put the plain one in place of each that only looks different.
  const plain = Object.entries(LOOK_ALIKES).reduce((text, [letter, alike]) => text.replace(alike, letter), typed.normalize('NFKD'));
  const words = plain.search(PAID_MARK) < 0 ? typed : plain.replace(PAID_MARK, '...').normalize();
  let lines = 1;
  return words
    .trim()
    .replace(/[^\S\n]{2,}/g, ' ')
    .replace(/\s*\n\s*/g, () => (lines++ < MOST_LINES ? '\n  * ' : ' '));
}

/** "-$4.50" for what is taken off; for anything else `plus` and the amount. */
export const signedDollars = (amount: number, plus = '+') => (amount < 0 ? '-' : plus) + moneyText(Math.abs(amount));

/** "26/12/2026, 6:21:00 pm". Some devices put a narrow blank before "pm", which printers do not have. */
export const dateAndTime = (date: Date) => date.toLocaleString('en-AU').replace(/\s/g, ' ');

export const calendarDay = (date: Date) => date.toLocaleDateString('en-AU', { year: 'numeric', month: '2-digit', day: '2-digit' });

/** "26 Dec, 9:05 AM" */
export const dayAndClock = (date: Date) => `${date.toLocaleDateString('en-AU', { day: 'numeric', month: 'short' })}, ${clockTime(date)}`;

export const issued = (now: Date) => `Issued Date: ${dateAndTime(now)}`;
