/** The parts that there are, with a space between: `joinWords('Table.', 4, isLate && '(late)')`. */
export const joinWords = (...parts: (string | number | false | null | undefined)[]) => parts.filter(Boolean).join(' ');

/** "1 item", "2 items" */
export const countText = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`;
