import { type BillDocket, deepCopy, type MenuCategory, type OrderLine, sumOf } from '#records';
import { activeLines, freeSepKey, mergedLines, storedLine } from '#records/lines';
import { orderBy } from '#ui';
import type { Docket } from './day';

/** Orders that are paid together, as one docket with their equal lines summed. They come newest first, and there is at least one. */
export function tableBillDocket(dockets: readonly Docket[], now: Date): BillDocket {
  const categories = dockets[0].detail.shopcatelist;
  const hasOneRate = new Set(dockets.map(surchargeOf)).size === 1;
  const linesOf = (docket: Docket) =>
    hasOneRate ? billedLines(docket) : billedLines(docket).map(line => ({ ...line, surcharge: surchargeOf(docket) }));
  const lines = dockets.reduce<OrderLine[]>(
    (billed, docket) => inBillOrder(mergedLines([...billed, ...withOwnCombos(linesOf(docket), billed, now)]), categories),
    [],
  );
  return billDocket(dockets, lines, now);
}

/** One order to be paid by itself: its lines as they stand, without the cancelled ones. */
export const singleBillDocket = (docket: Docket, now: Date) => billDocket([docket], billedLines(docket), now);

const surchargeOf = ({ orderinfo }: Docket) => Number(orderinfo.surcharge) || 0;

const billedLines = ({ detail }: Docket) => activeLines(detail.item).map(storedLine);

/** The docket is stored with its bill, so it takes none of the marks that a screen has put on the order. */
function billDocket(dockets: readonly Docket[], item: OrderLine[], now: Date): BillDocket {
  const { orderinfo, detail, itemstate, index, activeitem } = dockets[0];
  const { checkedcount: _, ...storedDetail } = detail;
  const oldestFirst = dockets.toReversed();
  const total = sumOf(item, line => Number(line.total) || 0);
  return deepCopy({
    orderinfo,
    detail: { ...storedDetail, item },
    ...(itemstate && { itemstate }),
    index,
    activeitem,
    orderkey: dockets.map(docket => docket.orderkey).join(),
    orderkeyArr: oldestFirst.map(docket => docket.orderkey),
    ordernoArr: oldestFirst.map(docket => docket.orderinfo.orderno ?? ''),
    stateArr: oldestFirst.map(docket => docket.detail.state),
    indexArr: oldestFirst.map(docket => docket.index),
    totalamount: total,
    calcedtotal: total,
    timenow: now,
    pending: dockets.some(docket => docket.pending),
  });
}

/** A combo's key is unique only within its order. */
function withOwnCombos(lines: OrderLine[], billed: OrderLine[], now: Date): OrderLine[] {
  const taken = new Set(billed.flatMap(line => line.sepKey || []));
  return [...taken].reduce((own, key) => {
    const sepKey = freeSepKey([...billed, ...own], now);
    return own.map(line => (line.sepKey === key ? { ...line, sepKey } : line));
  }, lines);
}

/** By category and name, until a combo has joined, whose lines must stay together. */
function inBillOrder(lines: OrderLine[], categories?: MenuCategory[] | null): OrderLine[] {
  if (!Array.isArray(categories)) return lines;
  const numbered = lines.map(line => {
    const categoryindex = categories.findIndex(category => category?.name === line.category);
    return categoryindex < 0 ? line : { ...line, categoryindex };
  });
  return lines.some(line => line.sepKey) ? numbered : orderBy(numbered, ['categoryindex', 'menuname']);
}
