// Guests eat from a buffet for nothing once somebody has paid for their seats, which the waiter sells. So the shop hears of a table where nobody did.
import {
  billPath,
  collectionPath,
  type Condition,
  docIn,
  findTable,
  flexGroupsPath,
  type Order,
  ordersPath,
  OrderState,
  shopPath,
  type TableFlexGroup,
  tableLabel,
  tableNumber,
  toDate,
  withZone,
} from '#records';
import { bookingNow, bookingTimeText } from '#records/bookings';
import type { Documents } from '../../documents';
import type { Job, Trigger } from '../../function';
import { oneByOne } from '../../one-by-one';
import { tellStaff } from '../../tell-staff';
import { isExtra, LONGEST_ENTRY_MS } from './buffets';
import { LONGEST_PARTY_MS } from './seating';

/** A buffet that was closed. Its guests may still sit there, and pay when they leave. */
interface ClosedBuffet {
  shopkey: string;
  table: number;
  /** The guests' former table. */
  cameFrom: number | null;
  openedDate: Date;
  closedDate: Date;
}

const closedBuffetsPath = collectionPath<ClosedBuffet>('server/tables/buffets');

export const noteClosedBuffet: Trigger<TableFlexGroup> = {
  collection: flexGroupsPath('{shopkey}'),
  async deleted({ id, params: { shopkey }, before }, { documents, now }) {
    const [table, openedDate] = [tableNumber(id), toDate(before.openedDate)];
    if (table === null || !openedDate) return;
    const path = docIn(closedBuffetsPath, `${shopkey}_${table}`);
    await documents.transaction(async transaction => {
      // One that is switched off and on again is still the same guests'.
      const earlier = await transaction.get(path);
      const cameFrom = tableNumber(before.cameFrom);
      transaction.set(path, { shopkey, table, cameFrom, openedDate: earlier?.openedDate ?? openedDate, closedDate: now });
    });
  },
};

/** Of all shops' tables, in ten minutes of a Friday evening. */
const MOST_AT_ONCE = 5000;

export const tellUnpaidBuffets: Job = {
  schedule: { everyMinutes: 10 },
  async run({ documents, now }) {
    const where = [['closedDate', '<=', now]] as const;
    await oneByOne(await documents.list({ collection: closedBuffetsPath, where, limit: MOST_AT_ONCE }), async ({ id, data }) => {
      // Before that, as thousands which fail would keep the job from all others.
      await documents.delete(docIn(closedBuffetsPath, id));
      const rounds = await unpaidRounds(data, documents);
      const isRecent = Number(now) - Number(data.closedDate) < LONGEST_PARTY_MS;
      const maySitThere = isRecent && rounds.some(({ detail }) => detail.tableno !== null);
      if (maySitThere) await documents.set(docIn(closedBuffetsPath, id), data);
      else if (rounds.length) await tellUnpaid(data, documents);
    });
  },
};

async function tellUnpaid({ shopkey, table, openedDate, closedDate }: ClosedBuffet, documents: Documents) {
  const shop = withZone((await documents.get(shopPath(shopkey))) ?? {});
  const [from, to] = [openedDate, closedDate].map(time => bookingTimeText(bookingNow(shop, time)));
  const label = tableLabel(findTable(shop.gridSet, table) ?? { tblno: table }, 'Table ');
  const message = `${label} had its buffet from ${from} to ${to}, and nothing was paid there.`;
  await tellStaff(documents, shopkey, `buffet-${table}-${Number(openedDate)}`, message);
}

/** More than one party orders, even if each of its guests does so by phone. */
const MOST_ORDERS = 200;

/** What guests have ordered from the buffet, unless they have bought anything at all. */
async function unpaidRounds({ shopkey, table, cameFrom, openedDate, closedDate }: ClosedBuffet, documents: Documents): Promise<Order[]> {
  // Some staff take the money first.
  const since = new Date(Number(openedDate) - LONGEST_ENTRY_MS);
  const ordersWith = async (...seat: Condition<Order>[]) => {
    const where = [['detail.shopkey', '==', shopkey] as const, ...seat, ['orderinfo.orderdate', '>', since] as const];
    const found = await documents.list({ collection: ordersPath, where, orderBy: [['orderinfo.orderdate', 'desc']], limit: MOST_ORDERS });
    return found.map(({ data }) => data).filter(({ detail }) => detail.state !== OrderState.cancelled);
  };
  const isGone = ['detail.tableno', '==', null] as const;
  const orders = await ordersWith(['detail.tableno', '==', table]);
  for (const from of [table, cameFrom]) if (from !== null) orders.push(...(await ordersWith(isGone, ['detail.tablenowas', '==', from])));
  // Some shops sell the seats at the door, before anybody knows the table.
  const withoutTable = await ordersWith(isGone, ['orderinfo.orderdate', '<=', openedDate]);
  const atDoor = withoutTable.filter(({ orderinfo, detail }) => orderinfo.pickup === 'dinein' && !detail.tablenowas);
  const paysForSeats = (order: Order) => hasPrice(order) && !isExtra(order, openedDate);
  if (orders.length >= MOST_ORDERS || [...orders, ...atDoor].some(paysForSeats)) return [];

  const rounds = orders.filter(({ orderinfo: { orderdate } }) => toDate(orderdate) > openedDate && toDate(orderdate) <= closedDate);
  return (await havePaidBill(rounds, documents)) ? [] : rounds;
}

const hasPrice = ({ orderinfo: { ordertotal, platetotal = 0 } }: Order) => ordertotal > 0 || platetotal > 0;

/** The counter can add the seats to the bill alone, or to that of another table. */
async function havePaidBill(orders: Order[], documents: Documents) {
  for (const key of new Set(orders.flatMap(({ orderinfo }) => orderinfo.billKey ?? [])))
    if ((await documents.get(billPath(key)))?.data.some(({ subtotal, total }) => subtotal > 0 || total > 0)) return true;
  return false;
}
