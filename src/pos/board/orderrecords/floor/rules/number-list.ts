/**
 * Turns typed text into a list of table numbers, and cuts each range at the highest table.
 */
export const HIGHEST_TABLE = 999;

export const isNumberList = (text: string) => /^[\d,~\s-]+$/.test(text);

function range(from: number, to: number): number[] {
  const last = Math.min(to, HIGHEST_TABLE);
  // A reversed range, or an end that is NaN, fails this comparison and gives no numbers at all.
  return last >= from ? Array.from({ length: last - from + 1 }, (_, at) => from + at) : [];
}

/** "30" is 1 to 30; "5,1-3" is 5, 1, 2, 3. Each number counts once. */
export function numbersIn(text: string): number[] {
  const pieces = text.split(',').map(piece => piece.split(/[-~]/).map(number => parseInt(number, 10)));
  const isCount = pieces.length === 1 && pieces[0].length === 1;
  return isCount ? range(1, pieces[0][0]) : [...new Set(pieces.flatMap(([from, to = from]) => range(from, to)))];
}
