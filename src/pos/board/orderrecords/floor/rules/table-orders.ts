import type { Docket } from '#pos/orders';
import { isSameTable, OrderState } from '#records';

/** The orders on a table, by what Check Out does with them. One whose card was refused waits for "Mark as paid". */
export function tableOrders(dockets: readonly Docket[], table: number | string | null) {
  const all = dockets.filter(({ detail }) => isSameTable(detail.tableno, table));
  const unpaid = all.filter(({ orderinfo }) => !orderinfo.paid);
  const settled = all.filter(({ orderinfo: { paid }, detail }) => paid && paid !== 'pay-failed' && detail.state === OrderState.done);
  return { unpaid, settledKeys: settled.map(docket => docket.orderkey), isSettled: all.length > 0 && settled.length === all.length };
}
