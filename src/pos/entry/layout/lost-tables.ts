import { isSameTable, type Order, type TableCell, tableLabel } from '#records';
import { isBrick } from '#records/layout';

/**
 * A table that is deleted or renumbered leaves its orders without a cell to check out from, so staff are asked first.
 * Nothing when no table that goes has unpaid orders.
 */
export function lostTablesQuestion(before: readonly TableCell[], after: readonly TableCell[], orders: readonly Order[]) {
  const stays = ({ tblno }: TableCell) => after.some(cell => isSameTable(cell.tblno, tblno) && !isBrick(cell));
  const owes = ({ tblno }: TableCell) => orders.some(({ orderinfo, detail }) => isSameTable(detail.tableno, tblno) && !orderinfo.paid);
  const lost = before.filter(cell => !stays(cell) && owes(cell));
  if (!lost.length) return undefined;
  return {
    header: 'Table has unpaid orders',
    subHeader: lost.map(cell => tableLabel(cell)).join(', '),
    message: 'The new layout does not have this table. Its orders will only be found under "All", and can be moved from there.',
    ok: 'Continue',
  };
}
