/** The parts that there are, with a space between: `joinWords('Table.', 4, isLate && '(late)')`. */
export const joinWords = (...parts: (string | number | false | null | undefined)[]) => parts.filter(Boolean).join(' ');

/** "1 item", "2 items" */
export const countText = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`;

/** A phone, an account or any kind of address: a waiter asked guests to send the money there. */
export const namesPayee = (text: string) =>
  /@\w|\w\.[a-z]{2}|(\d[\s-]?){7}|(\d[^\p{L}\d$]{0,2}){10}/iu.test(text.normalize('NFKC').replace(/\b\d?\d:\d\d\b/g, 'time'));
