/*
 * Builds the documents of paid sales and opens the report page on them, for tests to start from.
 * The results of `sale` can be spread into the `documents` of `openReport`, which sets the clock,
 * fills the project, signs in and waits for the first load. What it returns lets a test use the
 * page and read back the stored reports.
 */
import { expect, onTestFinished, vi } from 'vitest';
import { dailyReportsPath, monthlyReportsPath, type Shop } from '#records';
import { deviceOn, line, order, type Prepared, projectWith, shop, stamp, user } from '#testing';
import { SaleresultPage } from './saleresult.page';

/** An order and its bill, paid in cash at a time such as "2024-03-06T09:10". */
export function sale(time: string, amount: number, shopkey = 'cafe1'): Prepared {
  // Order and bill share this id, so two sales of one shop need different times, or the later
  // replaces the earlier. An amount of 10 gives a line of 11, a discount of 1 and 10 received in
  // cash.
  const id = `${shopkey}-${time}`;
  const item = [line({ menuprice: amount + 1 })];
  const placed = order({ shopkey, state: 0, paid: 'paid', item, orderdate: stamp(time) });
  const adjusttotal = [{ title: 'discount', name: 'Staff', type: '$', rate: 1, amount: -1 }];
  const data = [{ item, adjusttotal, paydone: true, paid: [{ type: 'Cash', received: amount }] }];
  const lists = { orderkeyArr: [id], ordernoArr: ['100001'], stateArr: [0] };
  return { [`order/${id}`]: placed, [`bill/${id}`]: { shopkey, ...lists, createdDate: stamp(time), tbldata: [placed], data } };
}

/** The owner of `cafe1`, whose day begins at four, and of `cafe2` has opened the report at `now`. */
export async function openReport(now: string, documents: Prepared = {}, fields: Shop = {}) {
  // Only `Date` is replaced, so real timers still fire, and the clock runs on from `now`.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now), shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const shoplist = ['cafe1', 'cafe2'].map(shopkey => ({ shopkey, role: 'owner' as const }));
  const project = await projectWith({
    'list/cafe1': shop({ members: ['olivia'], resettime: 4, timeZoneId: 'Australia/Brisbane', ...fields }),
    'list/cafe2': shop({ members: ['olivia'], name: 'Second', resettime: 2, imgthumb: { url: 'second.png', path: '' } }),
    'user/olivia': user({ shopkey: 'cafe1', shoplist }),
    ...documents,
  });
  const device = await deviceOn(project, { uid: 'olivia', session: true });
  const page = device.make(SaleresultPage);
  await page.tryGetdata();
  expect(page.loader.hasReport).toBe(true);

  async function stored<Report>(collection: Parameters<typeof project.db.list<Report>>[0]['collection']) {
    // The loader does not wait for its writes, so they have to be through before the collection is
    // listed.
    await device.db.delivered();
    return (await project.db.list<Report>({ collection })).map(({ data }) => data);
  }
  // Functions, not lists, so each call reads what is stored by then.
  const [days, months] = [() => stored(dailyReportsPath('cafe1')), () => stored(monthlyReportsPath('cafe1'))];
  return { project, device, person: device.person, page, days, months };
}
