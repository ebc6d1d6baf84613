import {
  type BillDocket,
  dayNames,
  type MenuItem,
  type Order,
  type OrderDetail,
  type OrderInfo,
  type OrderLine,
  OrderState,
  type PlateItem,
  type Shop,
  ShopStatus,
  slugOf,
  roundToCent,
  type UserProfile,
} from '#records';
import { Timestamp } from 'firebase/firestore';

/** A time as the database hands it out. */
export const stamp = (time: Date | number | string = Date.now()) => Timestamp.fromDate(new Date(time));

/** "Test Cafe": open at every hour, for every order type and both ways to pay. */
export const shop = (fields: Shop = {}): Shop => ({
  name: 'Test Cafe',
  status: ShopStatus.open,
  openhours: dayNames.map(day => ({ day, text: 'AM 0:00~AM 12:00', memo: '' })),
  takeawayable: true,
  dineinable: true,
  deliverable: true,
  appPayable: true,
  shopPayable: true,
  resettime: 0,
  ...fields,
});

/** A latte at 4.50. The slug follows the category, the other two prices the takeaway price. */
export function menuItem(fields: Partial<MenuItem> = {}): MenuItem {
  const { category = 'Hot Drinks', price_pickup = 4.5 } = fields;
  const prices = { price_pickup, price_delivery: price_pickup, price_dinein: price_pickup };
  return { name: 'Latte', category, category_slug: slugOf(category), ...prices, menustatus: true, options: null, ...fields };
}

/** One latte. The total follows price, options and quantity. */
export function line(fields: Partial<OrderLine> = {}): OrderLine {
  const { menuname = 'Latte', menuprice = 4.5, quantity = 1, extra = null } = fields;
  const total = roundToCent((extra ?? []).reduce((sum, option) => sum + (option.price ?? 0), menuprice) * quantity);
  return { menukey: slugOf(menuname), menuname, category: 'Hot Drinks', menuprice, quantity, total, extra, comment: null, ...fields };
}

export const dish = (menuname: string, menuprice: number, fields: Partial<OrderLine> = {}) =>
  line({ menuname, menuprice, category: 'Food', ...fields });

export const redPlate: PlateItem = { key: 'red', name: 'Red', price: 4.5, color: '#cf2a1a' };

/** The much-used fields side by side, whichever map they are stored in; any other goes under its map's name. */
type OrderFields = Partial<
  Pick<OrderInfo, 'orderno' | 'orderdate' | 'pickup' | 'paid' | 'customerorder'> &
    Pick<OrderDetail, 'shopkey' | 'state' | 'tableno' | 'item'> &
    Pick<Order, 'itemstate'> & { orderinfo: Partial<OrderInfo>; detail: Partial<OrderDetail> }
>;

/** A customer's new, unpaid order of one latte at `cafe1`, placed now: dine-in when it has a table, else takeaway. */
export function order(fields: OrderFields = {}): Order {
  const { shopkey = 'cafe1', state = OrderState.new, tableno = null, item = [line()], itemstate = {} } = fields;
  const detail = {
    shopkey,
    shopname: 'Test Cafe',
    state,
    tableno,
    tableName: null,
    item,
    cooktime: null,
    processdone: null,
    ...fields.detail,
  };
  const { orderno = '100001', orderdate = stamp(), paid = null, customerorder = true } = fields;
  const pickup = fields.pickup ?? (detail.tableno === null ? 'pickup' : 'dinein');
  const ordertotal = roundToCent(detail.item.reduce((sum, { total }) => sum + total, 0));
  const customer = { name: 'Casey Nguyen', contact: '+61400000001', uid: null, comment: null };
  return {
    orderinfo: { orderno, orderdate, pickup, paid, customerorder, ordertotal, ...customer, ...fields.orderinfo },
    detail,
    itemstate,
  };
}

/** Order `o1` of table 12, as "Check Out" hands it over. */
export function docketOf(item: OrderLine[], orderinfo: Partial<OrderInfo> = {}): BillDocket {
  const placed = order({ state: 2, tableno: 12, item, orderno: '123456', orderinfo });
  return { ...placed, orderkey: 'o1', orderkeyArr: ['o1'], ordernoArr: ['123456'], stateArr: [2], indexArr: [1] };
}

/** A customer; with a `shopkey`, a member of that shop: its owner, unless `shopowner` names another role. */
export function user(fields: UserProfile = {}): UserProfile {
  const person: UserProfile = { name: 'Casey Nguyen', contact: '+61400000001', email: 'casey@example.com', accounttype: 'Personal' };
  if (!fields.shopkey) return { ...person, ...fields };
  const entry = { shopkey: fields.shopkey, shopname: fields.shopname ?? 'Test Cafe', role: fields.shopowner ?? 'owner', index: 0 };
  return { ...person, accounttype: 'Business', shopname: entry.shopname, shopowner: entry.role, shoplist: [entry], ...fields };
}
