import { beforeEach, expect, it, vi } from 'vitest';
import type { UserProfile } from '#records';
import { line, order, stamp, user } from '#testing';
import { openReport, sale } from './report.fixture';

const WEDNESDAY = '2024-03-06T10:00';
const cashedUp = (date: string) => ({ startdate: stamp(`${date}T04:00`), cashupDate: stamp(`${date}T22:00`), totalamount_drawer: 202 });
const later = (ms: number) => vi.setSystemTime(Date.now() + ms);

beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());

it('counts a business day from its first millisecond to its last, and never stores today', async () => {
  const times = ['06T03:59:59.999', '06T04:00', '07T03:59:59.999', '07T04:00'];
  const { page, days } = await openReport(WEDNESDAY, Object.assign({}, ...times.map((time, at) => sale(`2024-03-${time}`, 10 ** at))));
  expect(page).toMatchObject({ dates: { date: 'Wed 6 Mar 2024', isToday: true }, loader: { figures: { todayCash: 110 } } });
  expect(await days()).toEqual([]);
});

it('counts an order that has a gap among its lines', async () => {
  const placed = order({ item: [line()], state: 0, paid: 'paid', orderdate: stamp('2024-03-06T09:00') });
  placed.detail.item.unshift(null as never);
  const { page } = await openReport(WEDNESDAY, { 'order/a': placed });
  expect(page.loader.figures).toMatchObject({ leftOut: 0, moneyData: { data: [{ count: 1 }] } });
});

it('computes a past day once, into the report that holds its cash-up, and again only when asked', async () => {
  const { page, project, person, days } = await openReport(WEDNESDAY, {
    ...sale('2024-03-05T09:00', 18),
    'report/cafe1/daily/old': cashedUp('2024-03-05'),
  });
  await page.dates.yesterday();
  expect(await days()).toMatchObject([{ id: 'old', todayCash: 18, totalamount_drawer: 202, createUser: 'olivia' }]);

  later(3_600_000);
  await project.db.batch(writes => Object.entries(sale('2024-03-05T11:00', 2)).forEach(([path, data]) => writes.set(path, data)));
  await project.db.set('report/cafe1/monthly/stale', { monthkey: '3/2024' });
  await page.loader.getdata();
  expect(page.loader.report).toMatchObject({ figures: { todayCash: 18 }, cashup: { totalamount_drawer: 202 } });

  await page.maintenance.recalculating();
  expect(await days()).toMatchObject([{ todayCash: 20, totalamount_drawer: 202 }]);
  await expect.poll(() => project.db.get('report/cafe1/monthly/stale')).toBeUndefined();
  await page.maintenance.recalculating();
  expect(person.toasts).toEqual([expect.stringMatching(/^Please retry in \ds$/)]);
});

it('counts stored days and months anew that list choices under the name of another', async () => {
  const beer = { menukey: 'lunch', category: 'Drinks', menuname: 'Beer', printSeparateItem: true };
  const item = [line({ menukey: 'lunch', menuname: 'Lunch' }), line({ ...beer, menuname: 'Lemonade' }), line({ ...beer, quantity: 3 })];
  const startdate = stamp('2024-02-06T04:00');
  const mixed = [
    { menukey: 'lunch', menuname: 'Lunch' },
    { menukey: 'lunch', menuname: 'Lemonade', category: 'Drinks', count: 1 },
  ];
  const { page, days, months } = await openReport('2024-03-02T10:00', {
    'order/a': order({ state: 0, paid: 'paid', item, orderdate: stamp('2024-02-06T09:00') }),
    'report/cafe1/daily/old': { startdate, ordertypes: {}, todayCash: 0, moneyData: { data: mixed, catdata: [] } },
    'report/cafe1/monthly/2-2024': { monthkey: '2/2024', moneyData: { data: mixed.slice(0, 1), catdata: [] } },
  });
  await page.dates.changeViewType('monthly');
  await page.dates.yesterday();
  const rows = [{ menuname: 'Lunch' }, { menuname: 'Lemonade', count: 1 }, { menuname: 'Beer', count: 3 }];
  expect(page.loader.figures.moneyData.data).toMatchObject(rows);
  expect((await days()).find(({ id }) => id === 'old')).toMatchObject({ moneyData: { data: rows } });
  await expect.poll(months).toMatchObject([{ moneyData: { data: rows } }]);
});

it('shows the running day after midnight, and does not take that half for the whole', async () => {
  const { page, project, days } = await openReport('2024-03-06T02:00', sale('2024-03-05T20:00', 5));
  expect(page.dates).toMatchObject({ date: 'Tue 5 Mar 2024 ~', isToday: false });
  expect(await days()).toMatchObject([{ todayCash: 5 }]);

  await project.db.batch(writes => Object.entries(sale('2024-03-06T03:00', 7)).forEach(([path, data]) => writes.set(path, data)));
  // The cloud does not go by the pretended clock.
  await project.db.update(`report/cafe1/daily/${page.dates.day.start.getTime()}`, { createdDate: new Date() });
  later(30 * 3_600_000);
  await page.dates.changeViewType('weekly');
  expect(page.loader.figures.barChartData[0].data).toEqual([0, 0, 12, 0, null, null, null]);
});

it('fills a past month once, with the days that have only a cash-up, and then reads it as one report', async () => {
  const { page, project, days, months } = await openReport('2024-03-02T10:00', {
    ...sale('2024-02-06T09:00', 45),
    ...sale('2024-03-01T03:00', 5),
    'report/cafe1/daily/old': cashedUp('2024-02-06'),
  });
  await page.dates.changeViewType('monthly');
  await page.dates.yesterday();
  const built = page.loader.figures;
  expect(page.dates.date).toBe('1 ~ 29 Feb 2024');
  expect(page.loader.report).toMatchObject({ figures: { todayCash: 50 }, missingDays: 0 });
  expect(await days()).toHaveLength(30);
  expect(await months()).toMatchObject([{ monthkey: '2/2024', dailydata: { length: 29 } }]);

  project.refuse('read', 'order');
  await page.loader.getdata();
  expect(page.loader.report).toMatchObject({ figures: built, createdDateList: [{ date: '2/2024' }] });
  expect(page.loader.calendar?.at(-1)?.data.map(({ totalamount }) => totalamount)).toEqual([0, 0, 0, 0, 5, 0, undefined]);
});

it('stores a month whose discounts would not fit into one document, and reads them from its days', async () => {
  const startdates = Array.from({ length: 29 }, (_, day) => new Date(2024, 1, day + 1, 4));
  const day = {
    ordertypes: {},
    todayCash: 1,
    billdiscountList: Array.from({ length: 70 }, (_, at) => ({ name: `Staff ${at}`, amount: -1 })),
  };
  const prepared = Object.fromEntries(startdates.map(startdate => [`report/cafe1/daily/${startdate.getDate()}`, { ...day, startdate }]));
  const { page, months } = await openReport(WEDNESDAY, prepared);
  await page.dates.changeViewType('monthly');
  await page.dates.yesterday();
  await expect.poll(months).toMatchObject([{ todayCash: 29, lacksDetails: true, billdiscountList: [] }]);
  await page.loader.getdata();
  expect(page.loader.report).toMatchObject({ lacksDetails: true, figures: { todayCash: 29, billdiscountList: { length: 2030 } } });
});

it('counts the days anew when the shop has changed its hours, and finds their cash-ups', async () => {
  const startdate = stamp('2024-03-05T04:00');
  const { page, days } = await openReport(
    WEDNESDAY,
    {
      ...sale('2024-03-06T01:00', 9),
      ...sale('2024-03-01T01:00', 7),
      'report/cafe1/daily/old': { ...cashedUp('2024-03-05'), startdate, ordertypes: {}, todayCash: 2 },
      'report/cafe1/monthly/old': { monthkey: '2/2024', todayCash: 0, dailydata: [{ startdate: stamp('2024-02-29T00:00') }] },
    },
    { resettime: 2 },
  );
  await page.dates.changeViewType('weekly');
  expect(page.loader.figures.barChartData[0].data[2]).toBe(9);
  await page.dates.changeViewType('daily');
  await page.dates.yesterday();
  expect(page.loader.report).toMatchObject({
    figures: { todayCash: 9 },
    cashup: { totalamount_drawer: 202 },
    dailyDuplicated: { length: 1 },
  });
  expect((await days()).filter(day => day.totalamount_drawer)).toMatchObject([{ startdate: stamp('2024-03-05T02:00'), todayCash: 9 }]);
  await page.dates.changeViewType('monthly');
  await page.dates.yesterday();
  expect(page.loader.figures.todayCash).toBe(7);
});

it('goes by the hours that another device has set since the page was opened', async () => {
  const { page, project, days } = await openReport(WEDNESDAY, sale('2024-03-06T01:00', 9), { resettime: 0 });
  await project.db.update('list/cafe1', { resettime: 2 });
  await expect.poll(() => page.gv.shoptemp?.data.resettime).toBe(2);
  await page.dates.yesterday();
  expect(page.loader.figures.todayCash).toBe(9);
  expect(await days()).toMatchObject([{ startdate: stamp('2024-03-05T02:00') }]);
});

it('stops filling when the reports are refused, and says how many days it lacks', async () => {
  const { page, project } = await openReport(WEDNESDAY);
  project.refuse('write', 'report');
  await page.dates.changeViewType('weekly');
  expect(page).toMatchObject({ loader: { hasReport: true, report: { missingDays: 3 } }, periods: { emptyDateLoadText: '' } });
});

it('keeps the cash-ups when all reports of a week are removed', async () => {
  const early = { startdate: stamp('2024-03-04T03:00'), ordertypes: {}, todayCash: 3 };
  const { page, person, days } = await openReport(WEDNESDAY, {
    ...sale('2024-03-04T09:00', 18),
    'report/cafe1/daily/early': early,
    'report/cafe1/daily/late': { ...early, ...cashedUp('2024-03-04'), todayCash: 4 },
  });
  await page.dates.changeViewType('weekly');
  expect(page.loader.figures.todayCash).toBe(4);
  await Promise.all([page.maintenance.deleteDuplicateAll(page.loader.report.existDuplicated), person.tap('Delete All')]);
  expect(page.loader.figures.todayCash).toBe(18);
  expect((await days()).map(day => day.totalamount_drawer)).toEqual([undefined, undefined, 202]);
});

it('shows only the newest request, and a way on when a read fails', async () => {
  const { page, project } = await openReport(WEDNESDAY, { ...sale('2024-03-05T09:00', 5), ...sale('2024-03-04T09:00', 4) });
  project.misbehave('read', 'order', { delayMs: 100, times: 1 });
  void page.dates.yesterday();
  await page.dates.yesterday();
  await expect.poll(async () => (await project.db.list({ collection: 'report/cafe1/daily' })).length).toBe(2);
  expect(page).toMatchObject({ dates: { date: 'Mon 4 Mar 2024' }, loader: { figures: { todayCash: 4 } } });

  const allow = project.refuse('read', 'bill');
  await page.dates.yesterday();
  expect(page.loader).toMatchObject({ hasFailed: true, loading: false, figures: { todayCash: 0 } });
  allow();
  await page.loader.getdata();
  expect(page.loader.hasReport).toBe(true);
});

it('stores no day from what a device without a network happens to know', async () => {
  const { page, device, days } = await openReport(WEDNESDAY, sale('2024-03-05T09:00', 5));
  await device.db.setConnected(false);
  await page.dates.yesterday();
  expect(page.loader.hasFailed).toBe(true);
  await device.db.setConnected(true);
  expect(await days()).toEqual([]);
});

it('counts what this till is still sending', async () => {
  const { page, project, device } = await openReport(WEDNESDAY);
  project.misbehave('write', 'order', { delayMs: 500, times: 1 });
  const sending = device.db.batch(writes => Object.entries(sale('2024-03-06T09:00', 5)).forEach(([path, data]) => writes.set(path, data)));
  await page.loader.getdata();
  expect(page.loader.figures.todayCash).toBe(5);
  await sending;
});

it.each([
  { timeZoneId: 'Australia/Lindeman', filled: 3, todayCash: 5, otherHours: 0, why: 'under another name, as its own' },
  { timeZoneId: 'Australia/Adelaide', filled: 0, todayCash: 7, otherHours: 1, why: 'elsewhere, only as they are' },
])('takes the days of a shop whose clock is $timeZoneId $why', async ({ timeZoneId, filled, todayCash, otherHours }) => {
  const startdate = stamp(timeZoneId === 'Australia/Lindeman' ? '2024-03-05T04:00' : '2024-03-05T04:00+10:30');
  const counted = { startdate, ordertypes: {}, todayCash: 7, otherHours: 1 };
  const documents = { ...sale('2024-03-05T09:00', 5), 'report/cafe1/daily/remote': counted };
  const { page, days } = await openReport(WEDNESDAY, documents, { timeZoneId });
  await page.dates.changeViewType('weekly');
  expect(page.loader.figures).toMatchObject({ todayCash, otherHours });
  expect(page.loader.remarks.length > 0).toBe(!!otherHours);
  expect((await days()).filter(day => day.createdDate)).toHaveLength(filled);
});

it('puts the days of a shop in another zone under their own dates, and fills none', async () => {
  const tuesday = { startdate: stamp('2024-03-05T23:00+08:00'), ordertypes: {}, todayCash: 9 };
  const { page, days } = await openReport(
    '2024-03-08T10:00',
    { 'report/cafe1/daily/a': tuesday },
    { timeZoneId: 'Australia/Perth', resettime: 23 },
  );
  await page.dates.changeViewType('weekly');
  expect(page.loader.figures.barChartData[0].data[2]).toBe(9);
  expect(page.loader.report.missingDays).toBe(3);
  expect(await days()).toHaveLength(2);
});

it('changes shop whole or not at all, and opens its bill without changing the current one', async () => {
  const { page, project, device, person } = await openReport(WEDNESDAY, {
    ...sale('2024-03-06T03:00', 8, 'cafe2'),
    ...sale('2024-03-06T09:00', 1),
    'list/cafe2/private/codes': { password_clearbill: '2468' },
  });
  const allow = project.refuse('read', 'list/cafe2/menu');
  await page.shops.selectshop({ shopkey: 'cafe2' });
  expect(page).toMatchObject({ shops: { shoptofilter: '', shopname: 'Test Cafe' }, loader: { figures: { todayCash: 1 } } });
  allow();
  await page.shops.selectshop({ shopkey: 'cafe2' });
  expect(page).toMatchObject({ shops: { shopname: 'Second' }, loader: { figures: { todayCash: 8 } } });

  const opening = page.details.onPaymentDetailClick(page.loader.figures.billdiscountList[0]);
  await expect.poll(() => person.sees('modal'), { timeout: 60_000 }).toBe(true);
  expect(device.gv).toMatchObject({ billid: 'cafe2-2024-03-06T03:00', billshop: { id: 'cafe2' }, shoptemp: { id: 'cafe1' } });
  expect(device.gv.billshop?.codes?.password_clearbill).toBe('2468');
  await device.db.update('bill/cafe2-2024-03-06T03:00', { shopkey: 'cc_cafe2' });
  await Promise.all([opening, person.closeDialog()]);
  expect(device.gv).toMatchObject({ billdata: null, billshop: null });
  expect(page.loader.figures.todayCash).toBe(0);
}, 90_000);

it('lists no shop that keeps its sales from the user', async () => {
  const { page, project } = await openReport(WEDNESDAY);
  const shoplist = [
    { shopkey: 'cafe1', role: 'owner' as const },
    { shopkey: 'cafe2', role: 'staff' as const, permission: { checkReport: false } },
    { shopkey: 'cafe3', role: 'staff' as const, permission: { checkReport: true } },
    { shopkey: 'behind-lock', role: 'staff' as const },
    { shopkey: 'unlocked', role: 'staff' as const },
  ];
  page.gv.unlockedShop = 'unlocked';
  await project.db.update('user/olivia', { shoplist });
  await expect.poll(() => page.shops.shoplist.map(({ shopkey }) => shopkey)).toEqual(['cafe1', 'cafe3', 'unlocked']);
});

it('adds the shops’ pictures without undoing a change of role, and no long text in place of one', async () => {
  const shoplist = ['cafe1', 'cafe2', 'stranger'].map(shopkey => ({ shopkey, role: 'owner' as const }));
  const { page, project } = await openReport(WEDNESDAY, {
    'list/stranger': { imgthumb: { url: 'x'.repeat(2000) } },
    'user/olivia': user({ shopkey: 'cafe1', shoplist }),
  });
  page.shops.shopSelectorToggle();
  await project.db.update('user/olivia', { shoplist: shoplist.map(entry => ({ ...entry, role: 'staff' as const })) });
  await expect
    .poll(async () => (await project.db.get<UserProfile>('user/olivia'))?.shoplist?.slice(1))
    .toEqual([
      { shopkey: 'cafe2', role: 'staff', index: 1, imgthumbUrl: 'second.png' },
      { shopkey: 'stranger', role: 'staff', index: 2 },
    ]);
});
