import { randomInt } from 'node:crypto';
import { type MenuItem, menuPath, type OrderLine, orderPath, OrderState, priceFor, shopPath, shopsPath, tableNumber, uuid } from '#records';
import { linesTotal, orderNumber } from '#records/sale';
import { invalid } from '../../errors';
import { serverTime } from '../../functions/documents';
import type { Resources } from '../../functions/function';
import type { Panel } from '../panel';

const CUSTOMER = { name: 'Alex Market', contact: '+61491570156', address: '12 Queen Street, Brisbane City' };
const DELIVERY = {
  customer: CUSTOMER,
  customer_position: { geopoint: { latitude: -27.4705, longitude: 153.026 } },
  distance: 2.4,
  deliveryfee: 6.5,
};

/** What shops have told the marketplace, and the orders that it sends them. */
export const marketplace: Panel = {
  read: (cloud, project) => ({
    calls: cloud.outbox.marketplace.list(project),
    shops: cloud.firestore
      .project(project)
      .list<{ name?: string; POSTYPE?: string }>({ collection: shopsPath, limit: 100 })
      .flatMap(({ id, data }) => (data.POSTYPE ? [{ id, name: data.name ?? id }] : [])),
  }),
  actions: {
    clear: (cloud, project) => cloud.outbox.marketplace.clear(project),
    send: (cloud, project, input) =>
      sendOrder(cloud.runner.resources(project), input.id('shopkey'), input.oneOf('pickup', ['pickup', 'delivery'])),
  },
};

/** Some dishes of the shop's own menu, which the customer has paid at the marketplace. It goes to the marketplace's table, if there is one. */
async function sendOrder({ documents }: Resources, shopkey: string, pickup: 'pickup' | 'delivery') {
  const [shop, menu] = await Promise.all([documents.get(shopPath(shopkey)), documents.list({ collection: menuPath(shopkey) })]);
  const onSale = menu.filter(({ data }) => data.menustatus !== false && priceFor(data, pickup) > 0);
  if (!shop || !onSale.length) throw invalid('That shop has nothing on sale.');

  const item = onSale.splice(randomInt(onSale.length), 3).map(({ id, data }) => lineOf(id, data, priceFor(data, pickup), randomInt(1, 3)));
  const { name, contact } = CUSTOMER;
  const id = documents.newId();
  const order = {
    orderinfo: {
      orderno: orderNumber(new Date()),
      orderdate: serverTime(),
      pickup,
      name,
      contact,
      uid: null,
      customerorder: true,
      ordertotal: linesTotal(item),
      paid: 'paid' as const,
      uberOrderId: uuid(),
    },
    detail: {
      shopkey,
      shopname: shop.name,
      item,
      state: OrderState.new,
      market: true,
      tableName: 'Uber',
      tableno: tableNumber(shop.gridSet?.find(cell => cell.name === 'Uber')?.tblno),
      cooktime: null,
      processdone: null,
    },
    itemstate: {},
    ...(pickup === 'delivery' && { deliveryinfo: DELIVERY }),
  };
  await documents.create(orderPath(id), order);
  return { id };
}

function lineOf(menukey: string, { name: menuname, category }: MenuItem, menuprice: number, quantity: number): OrderLine {
  return { menukey, menuname, category, menuprice, quantity, total: menuprice * quantity, extra: [], comment: null };
}
