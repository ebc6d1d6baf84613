import type { OrderLine } from '#records';
import { invalid } from '../../../errors';
import { Input, isObject } from '../../../input';

export const MOST_LINES = 300;

/** The lines of a sent order, in a shape that can be summed. Nothing is said yet about their prices. */
export function sentLines(detail: Input): OrderLine[] {
  const lines = detail.values['item'];
  if (!Array.isArray(lines) || !lines.length || lines.length > MOST_LINES || !lines.every(isObject))
    throw invalid(`"item" must be a list of 1 to ${MOST_LINES} lines.`);

  for (const line of lines.map(values => new Input(values))) {
    if (!Number.isInteger(line.number('quantity', 1, 9999))) throw invalid('"quantity" must be a whole number.');
    line.number('total', -1e7, 1e7);
    line.optionalText('comment', 2000);
    for (const key of ['sepKey', 'requirePriceKey', 'qrkey']) line.optionalText(key, 100);
    const extra = line.values['extra'] ?? [];
    if (!Array.isArray(extra) || !extra.every(option => option === null || (isObject(option) && hasPlainNames(option))))
      throw invalid('"extra" must be a list of options.');
  }
  return lines as unknown as OrderLine[];
}

const hasPlainNames = ({ nameArr, qtyArr }: Record<string, unknown>) => isListOf('string', nameArr) && isListOf('number', qtyArr);
const isListOf = (type: string, list: unknown) => list == null || (Array.isArray(list) && list.every(value => typeof value === type));

/** Those of the shop's own people, who set prices. What takes money off is an option, also one that prints as a line of its own. */
export function pricedLines(detail: Input): OrderLine[] {
  const lines = sentLines(detail);
  const isNegative = ({ menuprice, printSeparateItem, selectedPlate }: OrderLine) =>
    (menuprice < 0 && !printSeparateItem) || (selectedPlate?.price ?? 0) < 0;
  if (lines.some(isNegative)) throw invalid('A price cannot be below zero.');
  return lines;
}
