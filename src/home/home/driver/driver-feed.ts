import { addDays, deliveriesPath, type DeliveryJob, driverPath, type Query, toDate } from '#records';
import type { HomePage } from '../home.page';

const newestJobs = (uid: string, day: Date, limit: number): Query<DeliveryJob> => ({
  collection: deliveriesPath,
  where: [
    ['delivery.uid', '==', uid],
    ['createdDate', '>', day],
    ['createdDate', '<', addDays(day, 1)],
  ],
  orderBy: [['createdDate', 'desc']],
  limit,
});

export function followDeliveries(page: HomePage) {
  const uid = page.gv.user?.uid;
  if (!uid) return;
  page.heldForPerson.open('day', () =>
    page.runningDay.follow(0, ({ start }) => {
      page.start = start;
      followDay(page, uid);
    }),
  );
}

/** A row keeps what the server first said of its job. What only the device remembers stands in until then. */
function followDay(page: HomePage, uid: string) {
  let settled: DeliveryJob[] = [];
  page.heldForPerson.open('deliveries', () =>
    page.db.watch(newestJobs(uid, page.start, page.dpcount_driver), {
      next: ({ docs, fromCache }) => {
        const rows = [...settled];
        for (const { data } of docs.toReversed()) if (!rows.some(row => row.order.orderkey === data.order.orderkey)) rows.unshift(data);
        if (!fromCache) settled = rows;
        page.driverdata = rows;
        page.loadingmore = false;
      },
      error: error => {
        console.warn('The deliveries stay as they are.', error);
        page.loadingmore = false;
      },
    }),
  );
}

export function takeRecord(page: HomePage) {
  const record = page.gv.user?.deliverydata;
  const first = toDate(record?.firstdelivery);
  page.firstdelivery = first ? page.timeForToday(first) : '';
  page.deliverycount = record?.deliverycount ?? 0;
}

export function followDuty(page: HomePage) {
  const { user } = page.gv;
  if (!user?.driver || page.heldForPerson.has('duty')) return;
  page.heldForPerson.open('duty', () =>
    page.db.watchDoc(driverPath(user.uid), {
      next: driver => (page.amidriving = !!driver?.ondrive),
      error: error => console.warn('Whether the driver is on duty is not followed.', error),
    }),
  );
}
