import type { OrderLine } from '#records';
import { MAX_QUANTITY } from '#records/lines';

/** A copy whose fields stand in the order of their names. */
export const resort = <Fields extends object>(record: Fields) =>
  Object.fromEntries(Object.entries(record).sort(([a], [b]) => (a < b ? -1 : 1))) as Fields;

const optionsText = (line: OrderLine) => JSON.stringify(line.extra?.map(resort) ?? null);

/** Whether a line of the cart can take a new one: the same item, options and note, with nothing split off. */
export function canTake(line: OrderLine, added: OrderLine): boolean {
  return (
    !!line.menukey &&
    line.menukey === added.menukey &&
    !line.sepKey &&
    line.extra?.length !== 0 &&
    (line.comment || null) === (added.comment || null) &&
    optionsText(line) === optionsText(added) &&
    line.quantity + added.quantity <= MAX_QUANTITY
  );
}
