import type { OrderLine } from '../cart';
import { isEqual } from '../copy';
import { comboOf, storedLine } from '../lines';
import { LineChangeRefused, type LineEdit } from './line-change';
import type { KnownLine } from './ids';

/** Puts lines after those that the order has. */
export const adding =
  (added: readonly OrderLine[]): LineEdit =>
  lines => [...lines, ...added.map(line => ({ ...line, lineId: undefined }))];

/** Changes each of the named lines as it is stored now, into one line or several. Refused when one is gone or cancelled. */
export const editing =
  (lineIds: readonly string[], edit: (line: KnownLine) => OrderLine | OrderLine[]): LineEdit =>
  lines => {
    if (linesNamed(lines, lineIds).some(line => line.canceled)) throw new LineChangeRefused('changed');
    return lines.flatMap(line => (lineIds.includes(line.lineId) ? edit(line) : line));
  };

/** Cancels the named lines with their combos, or all lines. One that is cancelled already keeps its reason. */
export const cancelling =
  (lineIds: readonly string[] | 'all', reason: Pick<OrderLine, 'canceled' | 'cancelreason'>): LineEdit =>
  lines => {
    const meant = lineIds === 'all' ? lines : linesNamed(lines, lineIds).flatMap(line => comboOf(lines, line));
    return lines.map(line => (meant.includes(line) && !line.canceled ? { ...line, ...reason } : line));
  };

function linesNamed(lines: KnownLine[], lineIds: readonly string[]) {
  const named = lines.filter(line => lineIds.includes(line.lineId));
  if (named.length < new Set(lineIds).size) throw new LineChangeRefused('changed');
  return named;
}

/**
 * Does to the stored lines what somebody did to a working copy: `opened` is `withLineIds` of the lines it began with.
 * What other devices did meanwhile stays, their new lines at the end. Refused when both changed the same thing.
 */
export const reworking =
  (opened: readonly KnownLine[], reworked: readonly OrderLine[]): LineEdit =>
  lines => {
    const find = (list: readonly KnownLine[], { lineId }: OrderLine) => list.find(line => line.lineId === lineId);
    for (const was of opened) {
      const now = find(lines, was);
      const isRemoved = !reworked.some(line => line.lineId === was.lineId);
      if (isRemoved && now && !now.canceled && differences(was, now).some(isOrdered)) throw new LineChangeRefused('changed');
    }
    const own = reworked.flatMap(line => {
      const was = find(opened, line);
      return was ? withChanges(find(lines, line), was, line) : { ...line, lineId: undefined };
    });
    return [...own, ...lines.filter(line => !find(opened, line))];
  };

type Field = keyof OrderLine;

/** Says what the guest gets or pays, unlike a mark or a number. */
const isOrdered = (field: Field) => ['quantity', 'menuprice', 'total', 'extra', 'comment', 'canceled'].includes(field);

function differences(one: OrderLine, other: OrderLine): Field[] {
  const [first, second] = [storedLine(one), storedLine(other)];
  return (Object.keys({ ...first, ...second }) as Field[]).filter(field => !isEqual(first[field], second[field]));
}

/** The stored line with the fields in which `own` differs from `was`; nothing when another device has removed it. */
function withChanges(now: KnownLine | undefined, was: KnownLine, own: OrderLine): OrderLine[] {
  const changed = differences(was, own);
  const theirs = now ? differences(was, now) : [];
  if (changed.filter(isOrdered).some(field => !now || theirs.includes(field) || theirs.includes('canceled')))
    throw new LineChangeRefused('changed');
  return now ? [{ ...now, ...Object.fromEntries(changed.map(field => [field, own[field]])) }] : [];
}
