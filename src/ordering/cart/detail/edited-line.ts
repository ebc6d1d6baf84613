import { isOrWas, type MenuItem, type OrderLine, type OrderLineExtra } from '#records';
import { isSingleChoice, lineTotal, type MarkedSet, restoreChoices, splitOffLines } from '#records/lines';
import type { ChangedLine } from './shown-item';

/** Stands for the item of a line that staff typed, or whose item has left the menu: its quantity and note can still change. */
export const itemOfLine = (line: OrderLine): MenuItem => ({
  name: line.menuname,
  category: line.category ?? '',
  price_pickup: line.menuprice,
});

/**
 * Chooses in `sets` what the line has, and returns its records that no set stands for: common options, staff's add-ons,
 * the guest-count surcharge, sets that have left the menu.
 */
export function reopenLine(sets: MarkedSet[], line: OrderLine, splitLines: readonly OrderLine[]): OrderLineExtra[] {
  const extra = (line.extra ?? []).map(record => fitToMenu(record, setsOf(sets, record)));
  const canSplit = sets.some(set => set.items.some(choice => choice.printCategory));
  return restoreChoices(sets, { ...line, extra }, splitLines, true).filter(record =>
    record.printCategory ? !canSplit : !setsOf(sets, record).length,
  );
}

const setsOf = (sets: MarkedSet[], record: OrderLineExtra | null) =>
  !record?.title || record.quickoption || record.paxArr ? [] : sets.filter(set => isOrWas(set, record.title));

/** A single choice that has left the menu is offered once more, at its old price; of several choices, those that are left stay. */
function fitToMenu(record: OrderLineExtra, sets: MarkedSet[]): OrderLineExtra {
  if (!sets.length) return record;
  const isOffered = (name?: string) => sets.some(set => [...set.items, ...(set.days ?? [])].some(choice => isOrWas(choice, name)));
  const { name, nameArr, qtyArr, price } = record;
  if (nameArr) return { ...record, nameArr: nameArr.filter(isOffered), qtyArr: qtyArr?.filter((_, at) => isOffered(nameArr[at])) };
  if (name && !isOffered(name)) sets.find(isSingleChoice)?.items.push({ name, addtionalcost: price });
  return record;
}

export function changedLine(
  line: Pick<OrderLine, 'menukey' | 'menuprice' | 'quantity' | 'comment'>,
  records: readonly OrderLineExtra[],
): ChangedLine {
  const extra = records.filter(record => !record.printCategory);
  return {
    quantity: line.quantity,
    comment: line.comment ?? '',
    total: lineTotal(line.menuprice, extra, line.quantity),
    extra,
    sepratedItems: splitOffLines(line, records).map(split => ({ ...split, modified: true })),
  };
}
