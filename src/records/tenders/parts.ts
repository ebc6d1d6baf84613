// What a sub-bill is made of.
import type { SubBill } from '../bill';
import { isCounterLine } from '../bills';
import type { OrderLine } from '../cart';

export const paymentsOf = (bills: SubBill[]) => bills.flatMap(bill => bill.paid ?? []);

/** The ids of the tenders whose payments are on them. */
export const tendersOn = (bills: SubBill[]) => new Set(paymentsOf(bills).flatMap(({ tender }) => tender ?? []));

export const isShare = (bill: SubBill) => (bill.splitby ?? 1) > 1;

/** It lists the lines of a bill that was split by people, and owes only a part of them. */
export const sharesItsLines = (bill: SubBill) => isShare(bill) || bill.carryout != null;

/** Lines that staff have ticked, for a discount or for a sub-bill of their own. */
export const hasMarks = (bill: SubBill) => bill.item.some(line => line.selected);

export const withoutMarks = (bill: SubBill): SubBill =>
  hasMarks(bill) ? { ...bill, item: bill.item.map(line => (line.selected ? { ...line, selected: false } : line)) } : bill;

/** The lines without anything that the counter did to them. */
export const asOrdered = (lines: OrderLine[]): OrderLine[] =>
  lines
    .filter(line => !isCounterLine(line))
    .map(({ adjust: _adjust, selected: _selected, recounted: _recounted, totalWas, ...line }) =>
      line.requirePrice && totalWas != null ? { ...line, menuprice: 0, total: 0 } : line,
    );
