/*
 * Writes the order history of one customer at the noodle shop, and a driver's finished deliveries,
 * in one batch with times counted back from a single `now`. A table gives each order's age, type,
 * state and lines. The loop derives the total, payment and numbers from a row, then adds a charge,
 * a review or a delivery where the row calls for one, all under the order's own id.
 */
import { DeliveryStatus, HOUR_MS, type OrderLine, OrderState, type OrderType, roundToCent } from '#records';
import { maskedName, withRating } from '#records/review';
import { nightOwl } from './home-chain';
import type { Seeding } from './seeding';
import { storeCharge } from './till-days';

const regular = { uid: 'regular', name: 'Riley Brooks', contact: '+61400000008' };
const driver = { uid: 'driver', name: 'Dev Patel', contact: '+61400000005' };
const customers = ['Amelia Wright', 'Oliver Chen', 'Priya Nair'];
const addresses = ['7 Arthur St, New Farm', '112 Boundary St, West End', '3/40 Leopard St, Kangaroo Point'];

/**
 * Only the first entry of `extra` is added to the unit price, before multiplying: the noodles come
 * to (17.5 + 3) × 2 = 41. `fields` is spread last, so a `total` given there would replace the
 * computed one.
 */
function line(menuname: string, menuprice: number, quantity = 1, fields: Partial<OrderLine> = {}): OrderLine {
  return { menuname, menuprice, quantity, total: roundToCent((menuprice + (fields.extra?.[0].price ?? 0)) * quantity), ...fields };
}

const noodles = line('Dan dan noodles', 17.5, 2, { extra: [{ title: 'Size', name: 'Large', price: 3 }], comment: 'Mild, please' });
const dumplings = line('Pork dumplings', 12);
const tea = line('Jasmine tea', 4.5, 2);

/** Newest first. */
const orders: { hoursAgo: number; pickup: OrderType; state: OrderState; item: OrderLine[]; rating?: number }[] = [
  { hoursAgo: 0.05, pickup: 'pickup', state: OrderState.preparing, item: [noodles, dumplings] },
  { hoursAgo: 26, pickup: 'delivery', state: OrderState.done, item: [noodles, tea] },
  { hoursAgo: 75, pickup: 'dinein', state: OrderState.done, item: [dumplings, tea], rating: 5 },
  { hoursAgo: 170, pickup: 'pickup', state: OrderState.cancelled, item: [{ ...dumplings, canceled: 'outstock' }] },
  { hoursAgo: 400, pickup: 'pickup', state: OrderState.done, item: [noodles] },
  { hoursAgo: 700, pickup: 'dinein', state: OrderState.done, item: [tea] },
];

/**
 * `turn` varies the job: customers and addresses repeat after three, while time, distance and pay
 * keep rising. Turn 4 gives the second customer, 12 mins, 4.4 km and 6.5 + 3 = 9.5. It is also the
 * last digit of the phone number, so it should stay below ten.
 */
function deliveredJob(orderkey: string, orderno: string, createdDate: Date, turn: number) {
  return {
    shop: { shopkey: nightOwl.key, name: nightOwl.name, address: nightOwl.address, contact: nightOwl.contact },
    customer: { name: customers[turn % customers.length], contact: `+6141255510${turn}`, address: addresses[turn % addresses.length] },
    order: { orderkey, orderno, menus: [noodles, tea], deliveryfee: 5 },
    paid: 'app-paid',
    status: DeliveryStatus.delivered,
    createdDate,
    delivery: { ...driver, duration: `${8 + turn} mins`, distance: `${(2.4 + turn / 2).toFixed(1)} km`, earning: 6.5 + turn * 0.75 },
  };
}

/** Six orders of the person "regular", and six deliveries that the driver made on the day of the seeding. */
export function seedHistory({ documents }: Seeding) {
  const now = Date.now();
  documents.batch(batch => {
    orders.forEach(({ hoursAgo, pickup, state, item, rating }, index) => {
      const id = `regular${index + 1}`;
      const orderdate = new Date(now - hoursAgo * HOUR_MS);
      // Rows run from newest to oldest, so the number falls as the index grows: 482871, then
      // 451454.
      const orderno = String(482871 - index * 31_417);
      const ordertotal = roundToCent(item.reduce((sum, { total }) => sum + total, 0));
      const shop = { shopkey: nightOwl.key, shopname: nightOwl.name };
      // A cancelled order keeps its `ordertotal` of 12 but gets no payment and a `calcedtotal` of
      // 0.
      const orderinfo = {
        ...regular,
        orderno,
        orderdate,
        pickup,
        ordertotal,
        customerorder: true,
        ...(state === OrderState.cancelled ? { paid: null, calcedtotal: 0 } : { paid: pickup === 'dinein' ? 'paid' : 'app-paid' }),
        shortno: pickup === 'pickup' ? 21 - index : null,
        deliveryfee: pickup === 'delivery' ? 5 : undefined,
        shopreviewkey: rating && id,
      };
      // Dine-in orders are 'paid' and the cancelled one is null, so the first, second and fifth
      // rows get a charge.
      if (orderinfo.paid === 'app-paid') storeCharge(batch, nightOwl.key, id, orderinfo);
      batch.set(`order/${id}`, {
        orderinfo,
        detail: {
          ...shop,
          state,
          item,
          cooktime: 20,
          takeorderdate: orderdate,
          tablenowas: pickup === 'dinein' ? 5 : null,
          processdone: state === OrderState.preparing ? null : true,
        },
      });
      if (rating) {
        const words = { shopRating: rating, shopReview: 'The best dumplings in the Valley.' };
        batch.set(`review/${id}`, {
          ...shop,
          ...words,
          reviewtype: 'shop',
          uid: regular.uid,
          username: maskedName(regular.name),
          shopFeedbackDate: orderdate,
        });
        // The tally starts from null because just one row has a rating. A second rated row would
        // overwrite this result instead of adding to it.
        batch.update(`list/${nightOwl.key}`, { reviews: withRating(null, rating) });
      }
      // The job's lines and fee are fixed in `deliveredJob`. They agree with this order because it
      // too holds noodles and tea with a fee of 5.
      if (pickup === 'delivery')
        batch.set(`delivery/${id}`, { ...deliveredJob(id, orderno, orderdate, 0), customer: { ...regular, address: addresses[0] } });
    });

    for (let turn = 0; turn < 6; turn++) {
      const job = deliveredJob(`driven${turn}`, String(517204 - turn * 1309), new Date(now - turn * 60_000), turn);
      batch.set(`delivery/driven${turn}`, {
        ...job,
        reviews: turn === 1 ? { driverRating: 5, driverReview: 'Quick and friendly.' } : undefined,
      });
    }
    batch.update('user/driver', { deliverydata: { firstdelivery: new Date(now - 400 * 24 * HOUR_MS), deliverycount: 312 } });
  });
}
