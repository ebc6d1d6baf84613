import type { Shop } from './shop';

/** The parts that there are, with a space between: `joinWords('Table.', 4, isLate && '(late)')`. */
export const joinWords = (...parts: (string | number | false | null | undefined)[]) => parts.filter(Boolean).join(' ');

/** "1 item", "2 items" */
export const countText = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`;

const TIMES = /\b(\d?\d:\d\d|(\d?\d\/\d?\d\/)?(19|20)\d\d)\b/g;

/** A phone, an account or any kind of address that is not the shop's own: a waiter asked guests to send the money there. */
export function namesPayee(text: string, { contact, companynumber, email }: Pick<Shop, 'contact' | 'companynumber' | 'email'> = {}) {
  const own = (email ?? '').trim().toLowerCase();
  let others = text.normalize('NFKC').toLowerCase().replace(TIMES, 'time');
  if (own) others = others.replaceAll(own, 'us');
  for (const phone of [contact, companynumber]) {
    // With or without the code of its country or area.
    const digits = phone?.match(/\d/g)?.slice(-8) ?? [];
    if (digits.length === 8) others = others.replaceAll(new RegExp(digits.join('[\\s-]?'), 'g'), 'us');
  }
  return /@\w|\w\.[a-z]{2}|(\d[\s-]?){7}|(\d[^\p{L}\d$]{0,2}){10}/u.test(others);
}

/** Its words only, also of a text that is markup already. */
export const withoutPayee = (text: string) => text.replace(/&#\d+;|[^\p{L}\s,;:!?()$%-]/gu, mark => (mark.startsWith('&#') ? mark : '·'));
