// Two months of the restaurant's trade, for its reports. Only the first start stores it: tests have no use for it.
import {
  addDays,
  type Bill,
  type BillAdjust,
  categoriesOf,
  dailyReportsPath,
  DAY_MS,
  type DeliveryJob,
  DeliveryStatus,
  HOUR_MS,
  localDate,
  type MenuItem,
  type Order,
  type OrderLine,
  OrderState,
  type PaidEntry,
  roundToCent,
  type Shop,
  shopClock,
  type SubBill,
  sumOf,
} from '#records';
import { withPaidCheck, withTotals } from '#records/bills';
import { figuresOfDay, listedItem } from '#records/figures';
import type { Documents, Writer } from '../firestore/documents';
import { restaurant } from './seeding';

/**
 * The loop at the end runs down to day 0, so today comes on top of these.
 */
const DAYS = 60;
/** Every commit waits for the disk. */
const DAYS_A_COMMIT = 7;
/** Sunday first. */
const ORDERS_A_DAY = [28, 14, 16, 18, 20, 27, 33];
/** Coffee, lunch and dinner. */
const HOURS = [7, 8, 8, 8, 9, 9, 10, 11, 12, 12, 12, 13, 13, 13, 14, 15, 17, 18, 18, 18, 19, 19, 19, 20];
/**
 * Picked through `favourite`, so the first names turn up more often.
 */
const GUESTS = ['Riley', 'Noah', 'Zoe', 'Priya', 'Lucas', 'Grace', 'Tom', 'Mia'];

type Menu = { id: string; data: MenuItem }[];
type Dice = ReturnType<typeof diceFrom>;

/**
 * The menu must not be empty, or `lineOf` has no item to take apart. Its order matters as well,
 * since `favourite` leans towards the front.
 */
interface Trader {
  shopkey: string;
  shopname: string;
  menu: Menu;
}

/** The same throws for the same seed. */
function diceFrom(seed: number) {
  // Each throw replaces `seed`, with `Math.imul` and `>>> 0` keeping it an unsigned 32-bit number,
  // and the division gives a value from 0 up to but not including 1. An added or removed throw
  // therefore changes all that follow from the same dice.
  const next = () => (seed = (Math.imul(seed, 1_664_525) + 1_013_904_223) >>> 0) / 2 ** 32;
  return {
    // Gives 0 up to `count - 1`.
    below: (count: number) => Math.floor(next() * count),
    // Fractions work too, as in `chance(1.5)`.
    chance: (percent: number) => next() * 100 < percent,
    /** The first of the list are the favourites. */
    favourite: <Choice>(choices: Choice[]) => choices[Math.floor(next() ** 1.6 * choices.length)],
  };
}

/**
 * Takes one menu item, sometimes twice, and half the time a choice from its first option set. The
 * extra is charged per piece: a price of 8 with an extra of 1, taken twice, gives 18.
 */
function lineOf(dice: Dice, menu: Menu): OrderLine {
  const { id: menukey, data: item } = dice.favourite(menu);
  const { name: menuname, category, price_pickup: menuprice, gstfree } = item;
  const quantity = dice.chance(25) ? 2 : 1;
  const set = dice.chance(50) ? item.options?.[0] : undefined;
  // An item without options, or with an empty set, ends up with no choice and so with no extra.
  const choice = set?.items[dice.below(set.items.length)];
  const extra = choice ? [{ title: set?.name, name: choice.name, price: Number(choice.addtionalcost) || 0 }] : [];
  const total = roundToCent((menuprice + sumOf(extra, ({ price }) => price)) * quantity);
  return { menukey, menuname, category, menuprice, quantity, extra, total, gstfree };
}

/**
 * Three in four pay the exact total by card, some with a tip of 2 to 9 as a separate entry. The
 * tip is not part of the total.
 */
function tendersFor(dice: Dice, { total }: SubBill): PaidEntry[] {
  if (dice.chance(75))
    return [
      { type: 'Card', received: total },
      ...(dice.chance(12) ? [{ type: 'Card', received: 2 + dice.below(8), tip: true } as const] : []),
    ];
  // Cash is handed over in whole tens and the change is rounded to 5 cents: a total of 23.47 gives
  // 30 received and 6.55 back.
  const received = Math.ceil(total / 10) * 10;
  return [{ type: 'Cash', received, change: Math.round((received - total) * 20) / 20 }];
}

/** Now and then with a discount, split between two, or partly refunded. Sundays bear a surcharge. */
function subBillsOf(dice: Dice, item: OrderLine[], weekday: number): SubBill[] {
  const subtotal = sumOf(item, line => line.total);
  // The dice are thrown only for a subtotal above 60.
  const splitby = subtotal > 60 && dice.chance(25) ? 2 : undefined;
  const percent = (title: BillAdjust['title'], name: string, rate: number): BillAdjust => {
    // The amount keeps its sign while the stored rate does not: -10 on a subtotal of 50 gives an
    // amount of -5 and a rate of 10.
    const amount = roundToCent((subtotal * rate) / 100);
    return { title, name, rate: Math.abs(rate), type: '%', amount, inherit: splitby ? 'yes' : '' };
  };
  // Both adjustments are worked out from the plain subtotal, so the surcharge is not reduced by a
  // discount. Sunday is weekday 0, which is why a falsy `weekday` adds it.
  const adjusttotal = [
    ...(dice.chance(7) ? [dice.favourite([percent('discount', 'Regular', -10), percent('discount', 'Staff', -20)])] : []),
    ...(weekday ? [] : [percent('addlcharge', 'Surcharge', 10)]),
  ];
  // The zero total only fills the field until `withTotals` has worked it out.
  const part = withTotals({ item, subtotal, total: 0, adjusttotal, splitby });
  // Only an undivided bill above 10 can be refunded, so the refund of 5 stays below what was paid.
  if (!splitby && part.total > 10 && dice.chance(1.5)) {
    const paid: PaidEntry[] = [{ type: 'Card', received: part.total, refunded: 5, refundReason: 'Cold' }];
    // The totals are worked out again because the payment, with its refund, was not there the
    // first time.
    return [withPaidCheck(withTotals({ ...part, paid }))];
  }
  // Both halves of a split carry the same lines, but each throws for its own payments.
  return Array.from({ length: splitby ?? 1 }, () => withPaidCheck({ ...part, paid: tendersFor(dice, part) }));
}

/** A day's finished orders, oldest first, each with its bill unless it was paid online. `date` is the moment of its midnight. */
export function tradeOn(date: Date, count: number, { shopkey, shopname, menu }: Trader, weekday = date.getDay()) {
  // Rounding absorbs the distance from UTC: midnight at UTC+10 falls at 14:00 UTC the day before
  // and rounds up to the shop's own date.
  const dayNumber = Math.round(date.getTime() / DAY_MS);
  // The seed comes from the day alone, so the same day, count and menu give the same sales on
  // every run.
  const dice = diceFrom(dayNumber * 7919);
  // Repeated hours in `HOURS` make the rushes. Sorting puts the sales in order of time, so ids and
  // short numbers rise through the day.
  const minutes = Array.from({ length: count }, () => HOURS[dice.below(HOURS.length)] * 60 + dice.below(60)).sort((a, b) => a - b);
  return minutes.map((minute, turn) => {
    // The id is unique by shop, day and turn. The order number is six random digits and could
    // repeat.
    const [id, orderno] = [`${shopkey}-${dayNumber}-${turn + 1}`, String(100_000 + dice.below(900_000))];
    const orderdate = new Date(date.getTime() + minute * 60_000);
    // Before 11:00, which is minute 660, an order has one or two lines; later it has one to four.
    const item = Array.from({ length: 1 + dice.below(minute < 660 ? 2 : 4) }, () => lineOf(dice, menu));
    const isOnline = dice.chance(18);
    // Tables run from 1 to 8; null means an online order or one without a table.
    const table = !isOnline && dice.chance(60) ? 1 + dice.below(8) : null;
    const data = isOnline ? [] : subBillsOf(dice, item, weekday);
    // The same keys, numbers and states go into the order, its docket and the bill, which ties
    // them together.
    const lists = { orderkeyArr: [id], ordernoArr: [orderno], stateArr: [OrderState.done] };
    // Refunds occur only on undivided bills, so the first entry is enough. An online order has no
    // entries and gives undefined.
    const refundamount = data.at(0)?.refundedFromTotal;
    const order: Order = {
      orderinfo: {
        orderno,
        orderdate: orderdate as never,
        ordertotal: sumOf(item, line => line.total),
        uid: null,
        customerorder: isOnline,
        pickup: table ? 'dinein' : isOnline && dice.chance(30) ? 'delivery' : 'pickup',
        ...(table ? { pax: 1 + dice.below(4) } : { shortno: 101 + turn }),
        ...(isOnline ? { paid: 'app-paid', name: dice.favourite(GUESTS) } : { paid: 'paid', billKey: id, groupbill: 1, ...lists }),
        ...(refundamount && { refundamount, refundcount: 1, refundreason: 'Cold' }),
      },
      detail: { shopkey, shopname, item, state: OrderState.done, processdone: true, tableno: null, tablenowas: table },
    };
    // The finished order has given up its table and keeps it only as `tablenowas`, while the copy
    // inside the bill still names it.
    const docket = { ...order, ...lists, detail: { ...order.detail, tableno: table } };
    const bill: Bill | undefined = isOnline
      ? undefined
      : { shopkey, ...lists, createdDate: order.orderinfo.orderdate, data, tbldata: [docket] };
    return { id, orderdate, order, bill };
  });
}

type Trade = ReturnType<typeof tradeOn>;

/**
 * A bill is stored under the id of its order, the same id that the order holds as `billKey`.
 */
function writeTrade(batch: Writer, trade: Trade) {
  for (const { id, order, bill } of trade) {
    batch.set(`order/${id}`, order);
    if (bill) batch.set(`bill/${id}`, bill);
  }
}

export const storeTrade = (documents: Documents, trade: Trade) => documents.batch(batch => writeTrade(batch, trade));

/**
 * The menu is the restaurant's, whichever shop is asked for. Items without a price are left out,
 * and sorting from cheap to dear makes the cheapest ones the favourites.
 */
export function traderOf(documents: Documents, shopkey: string, shopname: string): Trader {
  const menu = documents.list<MenuItem>({ collection: `list/${restaurant.key}/menu` }).filter(({ data }) => data.price_pickup > 0);
  return { shopkey, shopname, menu: menu.sort((one, other) => one.data.price_pickup - other.data.price_pickup) };
}

/** Up to this minute. */
export function seedPastTrade(documents: Documents, now = new Date()) {
  // The restaurant and its menu must be stored before this runs.
  const shop = documents.get<Shop>(`list/${restaurant.key}`)!;
  const trader = traderOf(documents, restaurant.key, restaurant.name);
  const shopsNow = localDate(shopClock(shop, now));
  // How far the shop's clock is ahead of this device, rounded to a minute to drop stray
  // milliseconds. It is 0 when both show the same time, and negative when the shop is behind.
  const aheadMs = Math.round((shopsNow.getTime() - now.getTime()) / 60_000) * 60_000;
  const today = new Date(shopsNow.toDateString());

  // Stores the sales of one day along with their deliveries.
  const writeDay = (batch: Writer, daysAgo: number) => {
    const date = addDays(today, -daysAgo);
    // `date` shows the shop's calendar day on the device's clock; taking off the lead gives the
    // true moment of the shop's midnight.
    const midnight = new Date(date.getTime() - aheadMs);
    // The day of the month varies the count by up to 4: Sunday the 9th gets 28 + 3 = 31. The
    // weekday is passed along because the true midnight may fall on another day of the device.
    // Sales still to come today are dropped.
    const trade = tradeOn(midnight, ORDERS_A_DAY[date.getDay()] + ((date.getDate() * 7) % 5), trader, date.getDay()).filter(
      ({ orderdate }) => orderdate < now,
    );
    writeTrade(batch, trade);
    // The job takes the order's key as its own id.
    for (const job of deliveriesOf(trade)) batch.set(`delivery/${job.order.orderkey}`, job);
    // A device outside the shop's time zone makes no reports for a week or month, so it gets those of the shop's own tills.
    if (aheadMs && daysAgo) writeReport(batch, shop, trader, trade, midnight, aheadMs);
  };
  // The batches start at 60, 53 and so on down to 4. The first covers days 60 to 54, and the last
  // stops at today.
  for (let first = DAYS; first >= 0; first -= DAYS_A_COMMIT)
    documents.batch(batch => {
      for (let daysAgo = first; daysAgo >= 0 && daysAgo > first - DAYS_A_COMMIT; daysAgo--) writeDay(batch, daysAgo);
    });
}

/** The example driver has made them all. */
function deliveriesOf(trade: Trade): DeliveryJob[] {
  const delivered = trade.filter(sale => sale.order.orderinfo.pickup === 'delivery');
  return delivered.map(({ id, order }) => {
    const { orderno, orderdate, paid, name } = order.orderinfo;
    // Between 6 and 8 in steps of a half: an order number ending in 8 leaves 3 and earns 7.5. The
    // delivery fee is the same amount.
    const earning = 6 + (Number(orderno) % 5) / 2;
    return {
      shop: { shopkey: restaurant.key, name: restaurant.name },
      shop_position: null,
      customer: { uid: null, name },
      customer_position: null,
      paid,
      status: DeliveryStatus.delivered,
      createdDate: orderdate,
      order: { orderkey: id, orderno, menus: order.detail.item, deliveryfee: earning },
      delivery: { uid: 'driver', name: 'Dev Patel', contact: '+61400000005', duration: '-', distance: '-', earning },
    };
  });
}

function writeReport(batch: Writer, shop: Shop, { shopkey, menu }: Trader, trade: Trade, midnight: Date, aheadMs: number) {
  const { resettime = 0 } = shop;
  // Moves the order's time so that the device's clock reads the shop's hour. It works on copies,
  // leaving the stored order at its true moment.
  const onShopsClock = ({ order, orderdate }: Trade[number]) => ({
    ...order,
    orderinfo: { ...order.orderinfo, orderdate: new Date(orderdate.getTime() + aheadMs) as never },
  });
  const figures = figuresOfDay(
    {
      orders: trade.map(sale => ({ id: sale.id, data: onShopsClock(sale) })),
      bills: trade.flatMap(({ id, bill }) => (bill ? { id, data: bill } : [])),
    },
    { resettime, categories: categoriesOf(shop), totalMenulist: menu.map(listedItem) },
  );
  // The report begins at the reset hour rather than at midnight, and that true moment in
  // milliseconds is also its id.
  const startdate = new Date(midnight.getTime() + resettime * HOUR_MS);
  batch.set(`${dailyReportsPath(shopkey)}/${startdate.getTime()}`, { ...figures, startdate, createdDate: new Date(), createUser: '' });
}
