import type { Shop } from './shop';

/** The parts that there are, with a space between: `joinWords('Table.', 4, isLate && '(late)')`. */
export const joinWords = (...parts: (string | number | false | null | undefined)[]) => parts.filter(Boolean).join(' ');

/** "1 item", "2 items" */
export const countText = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`;

/** Times, dates and years have many digits too. */
const TIMES = /\b(\d?\d:\d\d|(\d?\d\/\d?\d\/)?(19|20)\d\d)\b/g;

/** Whether a text could tell guests to pay somebody else: by a phone number, an account or any kind of address that is not the shop's own. */
export function namesPayee(text: string, { contact, companynumber, email }: Pick<Shop, 'contact' | 'companynumber' | 'email'> = {}) {
  const own = String(email ?? '')
    .trim()
    .toLowerCase();
  let others = text.normalize('NFKC').toLowerCase().replace(TIMES, 'time');
  if (own) others = others.replaceAll(own, 'us');
  for (const phone of [contact, companynumber]) {
    // With or without the code of its country or area.
    const digits =
      String(phone ?? '')
        .match(/\d/g)
        ?.slice(-8) ?? [];
    if (digits.length === 8) others = others.replaceAll(new RegExp(digits.join('[\\s-]?'), 'g'), 'us');
  }
  return /@\w|\w\.[a-z]{2}|(\d[\s-]?){7}|(\d[^\p{L}\d$]{0,2}){10}/u.test(others);
}

/** The text with its numbers and addresses blotted out. It may be markup already. */
export const withoutPayee = (text: string) => text.replace(/&#\d+;|[^\p{L}\s,;:!?()$%-]/gu, mark => (mark.startsWith('&#') ? mark : '·'));
