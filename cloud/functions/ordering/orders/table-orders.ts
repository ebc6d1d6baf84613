import { DAY_MS, HOUR_MS, type Order, ordersPath, type Written } from '#records';
import { isId } from '../../../input';
import { isApprovedShop } from '../../access';
import type { CloudFunction } from '../../function';

const MOST_ORDERS = 100;
/** Anybody can fill orders in a shop of his own, and all of them are read in one go, while everybody else waits. */
const MOST_ORDERS_UNAPPROVED = 10;

/**
 * What was ordered at a table since a moment (ms), newest first, and how far it is. Anybody may ask: the table's guests do. So of the
 * people who ate, ordered or served there, whose numbers stand on the orders, it tells nothing. Nor does it name the shares of an
 * order but those asked about (`shares`): the order has the id of its first, by which it is read whole.
 */
export const tableOrders: CloudFunction = {
  async call(input, { documents, now }) {
    const shopkey = input.id('shopkey');
    const isApproved = await isApprovedShop(documents, shopkey);
    const latest = now.getTime() - 5 * HOUR_MS;
    const since = new Date(Math.max(input.number('since', 0, 1e14), latest));
    const found = await documents.list({
      collection: ordersPath,
      where: [
        ['detail.shopkey', '==', shopkey],
        ['detail.tableno', '==', input.number('tableno', 0, 1e9)],
        ['orderinfo.orderdate', '>', since],
        // Those of the year 2100 would hide all others for good.
        ['orderinfo.orderdate', '<', new Date(now.getTime() + DAY_MS)],
      ],
      orderBy: [['orderinfo.orderdate', 'desc']],
      limit: isApproved ? MOST_ORDERS : MOST_ORDERS_UNAPPROVED,
    });
    const shares = [input.values['shares']].flat().filter(isId).slice(0, 100);
    return found.map(({ data }) => ({
      ...withoutPeople(data),
      handovers: shares.filter(id => [data.handovers].flat().includes(id)),
    }));
  },
};

const withoutPeople = ({ orderinfo, detail, itemstate }: Order): Written<Order> => {
  const { orderno, shortno, orderdate, pickup, ordertotal, paid } = orderinfo;
  const { shopkey, item, state, tableno, tableName, cooktime, takeorderdate, processdone } = detail;
  return {
    orderinfo: { orderno, shortno, orderdate, pickup, ordertotal, paid },
    detail: { shopkey, item, state, tableno, tableName, cooktime, takeorderdate, processdone },
    itemstate,
  };
};
