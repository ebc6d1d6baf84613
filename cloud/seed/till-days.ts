/*
 * Turns short sketches of orders into a working day for a till. `seedDay` sorts the sketches by
 * age and expands each into a full order, pricing its dishes from the menu. Bills and charges then
 * add fields to those orders in memory, so they must be made before the orders are written.
 * Deliveries and payment intents follow for the sketches that call for them.
 */
import {
  DeliveryStatus,
  inCents,
  type MenuItem,
  type Order,
  type OrderDetail,
  type OrderInfo,
  type OrderLine,
  OrderState,
  slugOf,
  sumOf,
} from '#records';
import { chargePath } from '../functions/ordering/cards/ledger';
import { paymentIntentPath } from '../functions/pos/payconfirm';
import { positionAtAddress } from './places';

export const tillAddress = '5 Wharf Lane, Teneriffe QLD 4005';

/**
 * `new` is a reserved word and cannot name a constant, hence `fresh`.
 */
const { awaitingDriver, new: fresh, preparing, ready, done, cancelled } = OrderState;

/** A dish of the menu by its name, or with a quantity and more. */
type Dish = string | [name: string, quantity: number, fields?: Partial<OrderLine>];

/**
 * Holds just what sets an order apart; `orderOf` derives the rest and supplies the defaults.
 */
export interface Sketch {
  /**
   * Sets the order's date and its place in the day, and through that its id and numbers.
   */
  minutesAgo: number;
  state: OrderState;
  dishes: Dish[];
  /** A table, or an order type without one. Takeaway unless told. */
  at?: number | 'dinein' | 'delivery';
  /** A customer's name, or null for a table's guests. Staff unless told. */
  from?: string | null;
  paid?: OrderInfo['paid'];
  /** Orders with the same word were paid together. */
  bill?: string;
  /**
   * Spread over the derived fields, so a value given here wins; `detail` works the same way.
   */
  info?: Partial<OrderInfo>;
  detail?: Partial<OrderDetail>;
  /**
   * Keyed by a dish's place in `dishes`: `item_0` is the first.
   */
  itemstate?: Order['itemstate'];
}

/**
 * Adds 1.80 to the price of a single drink, so 3.60 to a line of two.
 */
const largeOat = {
  extra: [
    { title: 'Size', name: 'Large', price: 1 },
    { title: 'Milk', name: 'Oat', price: 0.8 },
  ],
};
const outOfStock = { canceled: 'outstock', cancelreason: 'Out of stock' };
/**
 * The shared `sepKey` ties the two lines together. The chips carry the burger's `menukey` and
 * their own price, in place of what the menu would give.
 */
const burgerWithSide: Dish[] = [
  ['Double Smash', 1, { sepKey: 'combo1', comment: 'No onion' }],
  ['Chips', 1, { sepKey: 'combo1', printSeparateItem: true, menukey: 'doublesmash', category: 'Fryer', menuprice: 4 }],
];
/**
 * Not a dish of the menu, so the price comes from here: 3 plates at 4.50 make 13.50.
 */
const redPlates: Dish = ['Red plate', 3, { menukey: null, category: 'Plate Item', menuprice: 4.5, plateitem: true, platecolor: '#CF2A1A' }];

/**
 * `earlier` picks from these with `% 7`, so a change in their number has to be made there as well.
 */
const favourites = ['Flat White', 'Smashed Avocado', 'Classic Cheeseburger', 'Iced Latte', 'Chicken Laksa', 'Chips', 'Lemon Cheesecake'];

/** Served, paid and gone. */
const earlier = (count: number, fromMinutesAgo: number, tables: boolean) =>
  Array.from({ length: count }, (_, turn): Sketch => ({
    minutesAgo: fromMinutesAgo - turn * 3,
    state: done,
    dishes: [favourites[turn % 7], [favourites[(turn * 3 + 1) % 7], 1 + (turn % 2)]],
    ...(turn % 4 ? { paid: 'paid', at: tables && turn % 3 ? 1 + (turn % 7) : undefined } : { paid: 'app-paid', from: 'Riley' }),
  }));

/**
 * Part of both days. Ids begin with the shop's key, which keeps the two sets of orders apart.
 */
const takeaways: Sketch[] = [
  { minutesAgo: 58, state: cancelled, from: 'Noah', dishes: [['Berry Bowl', 1, outOfStock]] },
  { minutesAgo: 40, state: done, from: 'Zoe', paid: 'pay-failed', dishes: ['Beetroot Burger', 'Orange Juice'] },
  { minutesAgo: 27, state: ready, at: 'delivery', from: 'Priya', paid: 'app-paid', dishes: [['Chicken Laksa', 2]] },
  { minutesAgo: 18, state: ready, from: 'Lucas', paid: 'app-paid', dishes: [['Flat White', 2, largeOat], 'Ricotta Pancakes'] },
  { minutesAgo: 9, state: preparing, from: 'Grace', paid: 'app-paid', dishes: burgerWithSide, info: { comment: 'Nut allergy' } },
  { minutesAgo: 6, state: awaitingDriver, at: 'delivery', from: 'Tom', paid: 'app-paid', dishes: ['Half and Half Pizza'] },
  { minutesAgo: 2, state: fresh, dishes: ['Hot Chicken Burger', ['Chips', 1, outOfStock]] },
  { minutesAgo: 1, state: fresh, from: 'Mia', paid: 'payrequested', dishes: [['Matcha Latte', 2, largeOat], 'Chocolate Cake'] },
];

/**
 * The 26 earlier orders run from 170 to 95 minutes ago, ahead of those written out. Table 5 has
 * three orders on one bill, table 3 is served but unpaid and so still occupied, and table 7 has
 * three orders open at once.
 */
export const tableDay: Sketch[] = [
  ...earlier(6, 24 * 60, true),
  ...earlier(26, 170, true),
  { minutesAgo: 90, state: done, at: 5, paid: 'paid', bill: 'five', dishes: [['Pale Ale', 2]] },
  { minutesAgo: 82, state: done, at: 5, paid: 'paid', bill: 'five', dishes: ['Scotch Fillet', 'Garden Salad'] },
  { minutesAgo: 70, state: done, at: 5, paid: 'paid', bill: 'five', dishes: [['Gelato', 2]] },
  { minutesAgo: 65, state: done, at: 3, dishes: ['Grazing Board', ['Shiraz', 2], redPlates], info: { pax: 2 } },
  { minutesAgo: 42, state: done, at: 7, dishes: [['Blood Orange Spritz', 4]], info: { pax: 6 } },
  { minutesAgo: 31, state: ready, at: 10, dishes: ['Big Breakfast', 'Long Black'], detail: { tablenowas: 9 } },
  { minutesAgo: 24, state: ready, at: 7, dishes: [['Half and Half Pizza', 2], 'Garden Salad'] },
  { minutesAgo: 16, state: preparing, at: 8, dishes: ['Scotch Fillet', 'Riesling'], detail: { tableName: 'Window' }, info: { pax: 4 } },
  {
    minutesAgo: 12,
    state: preparing,
    at: 7,
    from: null,
    dishes: ['Chicken Laksa', 'Chips', 'Lemonade'],
    itemstate: { item_0: 2, item_1: 3, item_2: 0 },
  },
  { minutesAgo: 7, state: preparing, at: 1, dishes: ['Eggs on Toast', ['Iced Latte', 1, { modified: true }]] },
  {
    minutesAgo: 3,
    state: fresh,
    at: 4,
    from: null,
    dishes: [['Classic Cheeseburger', 2, { comment: 'No pickles' }], 'Chips', ['Flat White', 2, largeOat]],
  },
  ...takeaways,
];

/**
 * Without tables the earlier orders fall back to takeaway, and the dine-in order carries a
 * `dineinno` instead of a table number.
 */
export const counterDay: Sketch[] = [
  ...earlier(4, 120, false),
  { minutesAgo: 11, state: preparing, at: 'dinein', paid: 'paid', dishes: ['Smashed Avocado', 'Flat White'], detail: { dineinno: 12 } },
  ...takeaways,
];

type Menu = { id: string; data: MenuItem }[];
type ShopName = { shopkey: string; shopname: string };
type Batch = { set(path: string, data: object): void };

/**
 * Looks the dish up by its slug. A name that the menu lacks raises no error: its price becomes 0
 * and its category undefined, unless `fields` supplies them.
 */
function lineOf(dish: Dish, menu: Menu): OrderLine {
  const [menuname, quantity, fields] = typeof dish === 'string' ? [dish, 1] : dish;
  const item = menu.find(({ id }) => id === slugOf(menuname))?.data;
  const line = { menukey: slugOf(menuname), menuname, category: item?.category, menuprice: item?.price_pickup ?? 0, quantity, ...fields };
  // Extras count once per unit: at a menu price of 5, two drinks with `largeOat` come to 2 × 6.80
  // = 13.60.
  return { ...line, total: sumOf([line.menuprice, ...(line.extra ?? []).map(extra => extra.price ?? 0)], price => price * quantity) };
}

function orderOf(sketch: Sketch, turn: number, shop: ShopName, menu: Menu) {
  const { minutesAgo, state, at = 'pickup', from, paid = null } = sketch;
  const orderdate = new Date(Date.now() - minutesAgo * 60_000);
  const item = sketch.dishes.map(dish => lineOf(dish, menu));
  const table = typeof at === 'number' ? at : null;
  // A table is freed when its order is cancelled, or both done and paid. Its number then moves
  // from `tableno` to `tablenowas`; a done order that is unpaid or whose payment failed keeps the
  // table.
  const hasLeft = state === cancelled || (state === done && (paid === 'paid' || paid === 'app-paid'));
  const stamp = { uid: 'till', name: 'Hana Sato', time: orderdate };
  const taken = { takeorderdate: orderdate, confirmed: stamp, cooktime: from ? 20 : null };
  // `customerorder` tells three cases apart: false for staff, null for a table's guests and true
  // for a named customer. The order numbers rise by 17 a turn: 482100, 482117 and so on.
  return {
    orderinfo: {
      orderno: String(482_100 + turn * 17),
      shortno: table ? null : 201 + turn,
      pickup: table ? 'dinein' : at,
      customerorder: from === undefined ? false : from && true,
      name: from ?? (table ? 'Table Order' : null),
      contact: from ? `+614125550${String(turn).padStart(2, '0')}` : null,
      ordertotal: sumOf(item, line => line.total),
      deliveryfee: at === 'delivery' ? 5 : undefined,
      orderdate,
      paid,
      uid: null,
      ...sketch.info,
    },
    detail: {
      ...shop,
      state,
      item,
      processdone: hasLeft || null,
      tableno: hasLeft ? null : table,
      tablenowas: hasLeft ? table : null,
      ...(state !== fresh && state !== awaitingDriver && taken),
      canceled: state === cancelled ? { ...stamp, stateWas: preparing } : undefined,
      ...sketch.detail,
    },
    itemstate: sketch.itemstate ?? {},
  };
}

/** With an order whose card is charged when it is confirmed. */
const goodCard = { type: 'scheme', token: 'authorised', lastFour: '1111', expiryMonth: '03', expiryYear: '2040' };
const refusedCard = { ...goodCard, token: 'refused', lastFour: '0002' };

/**
 * The sketch stays beside its order because the later steps still choose by its `paid`, `bill` and
 * `at`.
 */
type Placed = { id: string; sketch: Sketch; order: ReturnType<typeof orderOf> };

function storeBill(batch: Batch, shopkey: string, placed: Placed[]) {
  // The orders come oldest first, so the last is the newest; its id and date become the bill's.
  // The list must not be empty.
  const newest = placed.at(-1)!;
  const paydate = newest.order.orderinfo.orderdate;
  const item = placed.flatMap(({ order }) => order.detail.item);
  const total = sumOf(item, line => line.total);
  const orders = {
    orderkeyArr: placed.map(({ id }) => id),
    ordernoArr: placed.map(({ order }) => order.orderinfo.orderno),
    stateArr: placed.map(({ order }) => order.detail.state),
  };
  // Changes the orders themselves, so that each one knows all the orders it was paid with. This
  // has to happen before `seedDay` writes them.
  for (const { order } of placed) Object.assign(order.orderinfo, orders, { paydate, groupbill: placed.length });
  // A bill's docket is from before the table was freed.
  const detail = { ...newest.order.detail, item, tableno: newest.order.detail.tablenowas };
  const docket = { ...newest.order, ...orders, detail, totalamount: total, calcedtotal: total };
  // A total of exactly 30 is still paid in cash.
  const tender = { type: total > 30 ? 'Card' : 'Cash', received: total };
  batch.set(`bill/${newest.id}`, {
    shopkey,
    ...orders,
    createdDate: paydate,
    data: [{ item, subtotal: total, total, paid: [tender], paydone: true, paidonbill: total }],
    tbldata: [{ ...docket, orderkey: orders.orderkeyArr.join() }],
  });
}

/** So that the order can be refunded, or tipped. Without a date the charge stays off the control page, which lists what has happened since. */
export function storeCharge(
  batch: Batch,
  shopkey: string,
  id: string,
  orderinfo: Pick<OrderInfo, 'orderno' | 'ordertotal' | 'deliveryfee' | 'piid'>,
) {
  const pspReference = id.toUpperCase();
  // The fee is kept outside `ordertotal`, so it is added here to charge the full amount.
  const cents = inCents(orderinfo.ordertotal + (orderinfo.deliveryfee ?? 0));
  const purchase = { shopkey, orderno: orderinfo.orderno, cents, card: goodCard };
  // Also written into the caller's object, which links the order to its charge once the order is
  // stored.
  orderinfo.piid = pspReference;
  batch.set(chargePath(id), { attempt: id, reference: id, status: 'authorised', pspReference, purchase });
}

function storeDelivery(batch: Batch, { shopkey, shopname }: ShopName, { id, order: { orderinfo, detail } }: Placed) {
  const driver = { uid: 'courier', name: 'Jo Fraser', contact: '+61412555099', duration: '9 mins', distance: '2.8 km', earning: 7 };
  // An order still waiting for a driver is stored as open and without one; in any other state it
  // is already accepted by the courier.
  batch.set(`delivery/${id}`, {
    shop: { shopkey, name: shopname, address: tillAddress },
    customer: { name: orderinfo.name, contact: orderinfo.contact, address: '7 Arthur St, New Farm' },
    shop_position: positionAtAddress(tillAddress),
    customer_position: positionAtAddress('7 Arthur Street, New Farm'),
    paid: orderinfo.paid,
    order: { orderkey: id, orderno: orderinfo.orderno, menus: detail.item, deliveryfee: orderinfo.deliveryfee },
    createdDate: orderinfo.orderdate,
    ...(detail.state === awaitingDriver ? { status: DeliveryStatus.open } : { status: DeliveryStatus.accepted, delivery: driver }),
  });
}

/** The orders of the hours before the seeding, with their bills and deliveries. They are "till-table-1" and so on, oldest first. */
export function seedDay(batch: Batch, shop: ShopName, day: Sketch[], menu: Menu) {
  // `toSorted` returns a copy, which leaves the shared day as it is. The largest `minutesAgo`
  // comes first and gets turn 0, so its id ends in 1.
  const placed = day
    .toSorted((a, b) => b.minutesAgo - a.minutesAgo)
    .map((sketch, turn): Placed => ({ id: `${shop.shopkey}-${turn + 1}`, sketch, order: orderOf(sketch, turn, shop, menu) }));

  const paid = placed.filter(({ sketch }) => sketch.paid === 'paid');
  // Without a bill word an order is its own group. The three marked 'five' become ids 33 to 35 of
  // the table day and share the bill stored under 35.
  const billOf = ({ id, sketch }: Placed) => sketch.bill ?? id;
  for (const bill of new Set(paid.map(billOf)))
    storeBill(
      batch,
      shop.shopkey,
      paid.filter(one => billOf(one) === bill),
    );
  // Runs after the bills so that the orders are written with their bill fields; the charge comes
  // before the write for the same reason, as it sets `piid`.
  for (const one of placed) {
    if (one.sketch.paid === 'app-paid') storeCharge(batch, shop.shopkey, one.id, one.order.orderinfo);
    batch.set(`order/${one.id}`, one.order);
    if (one.sketch.at === 'delivery') storeDelivery(batch, shop, one);
    // Compares the array itself, not its contents: a copy of `tableDay` would get the refused
    // card.
    if (one.sketch.paid === 'payrequested') batch.set(paymentIntentPath(one.id), { card: day === tableDay ? goodCard : refusedCard });
  }
}
