/** What the hall has to serve, prepare and answer. The orders are only read. */
import type { Doc } from '#platform';
import type { Docket } from '#pos/orders';
import {
  findTable,
  type HallPrepareRow,
  type HallRow,
  type HallSetting,
  isOfCategory,
  isSameTable,
  LineState,
  type MenuCategory,
  type Order,
  type OrderLine,
  type OrderLineExtra,
  OrderState,
  placeLabel,
  type Shop,
  type TableCall,
  type TableCallRow,
  type TableCell,
  toDate,
  wantedTime,
} from '#records';
import { lineStateOf } from '#records/confirm';
import { withLineIds } from '#records/line-changes';

/** The setting as the rules take it: its tables are filled in, and `delistCat` holds the priority categories too. */
export interface HallScope extends Omit<HallSetting, 'notiSound'> {
  /** The shop's. */
  categories: readonly MenuCategory[];
  /** By whose clock guests have chosen a time. */
  shop: Shop;
}

interface HallWork {
  priority: HallRow[];
  ordinary: HallRow[];
  prepare: HallPrepareRow[];
}

const getTitle = (order: Order, short = false) =>
  placeLabel(order, { unnamed: ['delivery'], ...(short ? { table: '', dineIn: '' } : { dineIn: 'Dine in.  ' }) });

const isOpen = (order: Order, index: number) => lineStateOf(order, index) > LineState.served;

const getRemainitem = (order: Order) => order.detail.item.filter((_, index) => isOpen(order, index)).length;

function isCovered({ orderinfo: { pickup }, detail }: Order, { hallOrdertype, hallTableSet }: HallScope) {
  if (!hallOrdertype.some(({ type, selected }) => type === pickup && selected)) return false;
  const isItsTable = (tblno: number | string) => isSameTable(tblno, detail.tableno) || isSameTable(tblno, detail.tablenowas);
  return pickup !== 'dinein' || hallTableSet.some(({ tblno, hallon }) => hallon !== false && isItsTable(tblno));
}

/** "Ice(Cola)" */
function optionAsLine({ menuname, quantity, comment, lineId }: OrderLine, option: OrderLineExtra) {
  return { menuname: `${option.name}(${menuname})`, quantity, comment, lineId, extra: [{ ...option, name: option.title }] } as OrderLine;
}

/** One order's share of the lists. */
function hallMenuWork(order: Docket, scope: HallScope): HallWork {
  if (!isCovered(order, scope)) return { priority: [], ordinary: [], prepare: [] };
  const { orderkey, detail, lineShifts, orderinfo, itemstate = {}, itemsplit = {} } = order;
  const { paid } = orderinfo;
  // Guests who have ordered ahead do not wait yet.
  const orderdate = wantedTime(order, scope.shop);
  const isTaken = detail.state === OrderState.preparing || detail.state === OrderState.ready;
  const isInKitchen = detail.state === OrderState.new || detail.state === OrderState.preparing;

  const [title, remainitem, shortno] = [getTitle(order), getRemainitem(order), orderinfo.shortno || null];
  const ofOrder = { orderkey, title, orderdate, shortno, detail, lineShifts, orderinfo, itemstate, itemsplit, paid, remainitem };
  const lines = withLineIds(detail.item).map((item, itemindex): HallRow => ({
    ...ofOrder,
    key: `${orderkey}/${item.lineId}`,
    item,
    itemindex,
  }));
  const open = lines.filter(({ itemindex }) => isOpen(order, itemindex));

  const { priorityCat, delistCat, categories } = scope;
  const isPriority = ({ item }: HallRow) => isOfCategory(item, priorityCat, categories) || item.mustHallScreen === 'priority';
  const isListed = ({ item }: HallRow) => item.mustHallScreen || !isOfCategory(item, delistCat, categories);
  const isReady = ({ itemindex }: HallRow) =>
    detail.state === OrderState.ready || (isInKitchen && lineStateOf(order, itemindex) === LineState.ready);
  const needsPreparing = ({ item, itemindex }: HallRow) => item.hallprepare && !item.canceled && !detail.itemprepare?.[itemindex];

  return {
    priority: [
      ...(detail.donePriority ? [] : lines.filter(({ item }) => !item.canceled).flatMap(optionRows)),
      ...(isTaken ? open.filter(isPriority).map(row => ({ ...row, key: `${row.key}/first`, priority: true })) : []),
    ],
    ordinary: open.filter(row => isReady(row) && isListed(row)),
    prepare: (isTaken ? lines.filter(needsPreparing) : []).map(({ key, item, itemindex }) => {
      return { key, orderkey, title: getTitle(order, true), item, itemindex, orderdate, detail, lineShifts };
    }),
  };
}

/** An option comes before the kitchen has begun, so beside it only the lines count that somebody has worked on. */
function optionRows(row: HallRow): HallRow[] {
  const begun = Object.values(row.itemstate ?? {}).filter(state => Number(state) > LineState.served);
  const marks = { priority: true, priorityopt: true, remainitem: begun.length + 1, itemsplit: undefined };
  return (row.item.extra ?? []).flatMap((option, optionindex) =>
    option.priority ? [{ ...row, ...marks, key: `${row.key}/${optionindex}`, item: optionAsLine(row.item, option), optionindex }] : [],
  );
}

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
