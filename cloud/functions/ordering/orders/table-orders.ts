import {
  DAY_MS,
  harmless,
  isApproved,
  LONGEST_VISIT_MS,
  type Order,
  type OrderLine,
  orderPath,
  ordersPath,
  readable,
  seatOf,
  type Shop,
  shopPath,
  tableCodePath,
  toDate,
  withoutGaps,
  type Written,
} from '#records';
import { denied } from '../../../errors';
import { type Input, isId } from '../../../input';
import { isMemberOf, uidOf } from '../../access';
import { isTablePass } from '../../app/table-pass';
import type { CloudFunction, Context } from '../../function';

const MOST_ORDERS = 100;
/** Anybody can fill orders in a shop of his own, and all of them are read in one go, while everybody else waits. */
const MOST_ORDERS_UNAPPROVED = 10;
const MOST_OWN = 3;

/**
 * What was ordered at a table since a moment (ms), newest first, and how far it is. Anybody may ask, as the table's guests do. So the answer
 * leaves out people's names and numbers. Of the guests' shares in an order, it names only those asked about (`shares`): the id of the first is
 * also the order's, and opens all of it.
 */
export const tableOrders: CloudFunction = {
  async call(input, context) {
    const { documents, now } = context;
    const [shopkey, tableno] = [input.id('shopkey'), input.number('tableno', 0, 1e9)];
    const shop = await documents.get(shopPath(shopkey));
    const earliest = now.getTime() - LONGEST_VISIT_MS;
    const isOpen = !shop?.setTableorderPassword || isMemberOf(shop, uidOf(context));
    const until = isOpen ? Infinity : await partysEnd(input, shopkey, tableno, earliest, context);
    if (!until) throw denied('Please enter the ORDER CODE of your table.');
    const since = new Date(Math.max(input.number('since', 0, 1e14), earliest));
    const found = await ordersAt(shopkey, tableno, since, context, isApproved(shop) ? MOST_ORDERS : MOST_ORDERS_UNAPPROVED);
    const shares = [input.values['shares']].flat().filter(isId).slice(0, 100);
    return readable(found, ({ data }) => {
      const handovers = shares.filter(id => [data.handovers].flat().includes(id));
      const isPartys = handovers.length || Number(toDate(data.orderinfo.orderdate)) <= until;
      return isPartys ? [{ ...withoutPeople(data, shop), handovers }] : [];
    }).flat();
  },
};

async function ordersAt(shopkey: string, tableno: number, since: Date, context: Pick<Context, 'documents' | 'now'>, limit: number) {
  const found = await context.documents.list({
    collection: ordersPath,
    where: [
      ['detail.shopkey', '==', shopkey],
      ['detail.tableno', '==', tableno],
      ['orderinfo.orderdate', '>', since],
      // Those of the year 2100 would hide all others for good.
      ['orderinfo.orderdate', '<', new Date(context.now.getTime() + DAY_MS)],
    ],
    orderBy: [['orderinfo.orderdate', 'desc']],
    limit,
  });
  // A guest's device can write a null for a line.
  return found.map(({ id, data }) => ({ id, data: withoutGaps(data) }));
}

/** Staff have moved guests to the table who ordered by one of these codes, which still lead to their first table. */
export async function haveMovedTo(tableno: number, codes: string[], shopkey: string, context: Pick<Context, 'documents' | 'now'>) {
  const found = await ordersAt(shopkey, tableno, new Date(context.now.getTime() - LONGEST_VISIT_MS), context, MOST_ORDERS);
  const isTheirs = ({ detail: { item } }: Order) => Array.isArray(item) && item.some(line => !!line.qrkey && codes.includes(line.qrkey));
  return found.some(({ data }) => !!data.detail.tableMoveCount && seatOf(data) === tableno && isTheirs(data));
}

/**
 * Until when (ms) the table's orders may be those of the guest's own party; nothing when none is. Where tables have codes, he shows the pass that
 * he got for his, or the id of an order of his (`own`), as staff may have moved him with it. Neither opens what the next party orders: once all
 * is served that his party had paid for, others may sit there.
 */
async function partysEnd(input: Input, shopkey: string, tableno: number, earliest: number, context: Context): Promise<number | undefined> {
  const { renewedDate, servedDate } = (await context.documents.get(tableCodePath(shopkey, tableno))) ?? {};
  const [since, served] = [renewedDate, servedDate].map(date => Number(toDate(date) ?? 0));
  const ids = [input.values['own']].flat().filter(isId).slice(0, MOST_OWN);
  const own = await Promise.all(ids.map(id => context.documents.get(orderPath(id))));
  const sitsThereSince = async (begin: number) =>
    (await isTablePass(input.optionalText('pass', 100) ?? '', shopkey, tableno, begin, context)) ||
    own.some(order => {
      if (order?.detail.shopkey !== shopkey) return false;
      const isOpenHere = seatOf(order) === tableno;
      const wasHere = [order.detail.tableno, order.detail.tablenowas].includes(tableno);
      return wasHere && Number(toDate(order.orderinfo.orderdate)) > (isOpenHere ? earliest : Math.max(earliest, begin));
    });
  if (await sitsThereSince(Math.max(since, served))) return Infinity;
  return (await sitsThereSince(since)) ? served : undefined;
}

const withoutPeople = ({ orderinfo, detail, itemstate }: Order, shop?: Shop): Written<Order> => {
  const { orderno, shortno, orderdate, pickup, ordertotal, paid } = orderinfo;
  const { shopkey, state, tableno, tableName, cooktime, takeorderdate, processdone } = detail;
  // Where only a code opens a table, its lines name one that does. A stranger may have ordered for the table, to tell its guests whom to ring.
  const shown = (line: OrderLine) => ({ ...line, qrkey: undefined, comment: line.comment && harmless(line.comment, shop) });
  const item = Array.isArray(detail.item) ? detail.item.map(shown) : detail.item;
  return {
    orderinfo: { orderno, shortno, orderdate, pickup, ordertotal, paid },
    detail: { shopkey, item, state, tableno, tableName, cooktime, takeorderdate, processdone },
    itemstate,
  };
};
