/** What the hall has to serve, prepare and answer. The orders are only read. */
import type { Doc } from '#platform';
import type { Docket } from '#pos/orders';
import { findTable, isSameTable, type TableCall, type TableCallRow, type TableCell, toDate } from '#records';
import { hallMenuWork, type HallScope, type HallWork } from '#records/confirm';

/** Keeps the rows of an order that has not changed, so that they are not drawn again. */
export class HallLists {
  private readonly known = new WeakMap<Docket, HallWork>();

  constructor(readonly scope: HallScope) {}

  of(oldestFirst: readonly Docket[]) {
    const shares = oldestFirst.map(order => {
      const work = this.known.get(order) ?? hallMenuWork(order, this.scope);
      this.known.set(order, work);
      return work;
    });
    return {
      halldata: [...shares.flatMap(work => work.priority), ...shares.flatMap(work => work.ordinary)],
      hallpreparedata: shares.flatMap(work => work.prepare),
    };
  }
}

/** Oldest first, and those without a time last. */
export function callRows(calls: readonly Doc<TableCall>[], layout: readonly TableCell[]): TableCallRow[] {
  const rows = calls.map(({ id: tableno, data: tablecall }): TableCallRow => {
    const name = findTable(layout, tableno)?.name;
    const tablename = name && !isSameTable(name, tableno) ? String(name) : undefined;
    return { key: tableno, tablecall, tableno, tablename, createdDate: tablecall.createdDate };
  });
  const timeOf = ({ createdDate }: TableCallRow) => toDate(createdDate)?.getTime();
  const dated = rows.filter(timeOf).reverse();
  return [...dated.sort((a, b) => timeOf(a)! - timeOf(b)!), ...rows.filter(row => !timeOf(row))];
}
