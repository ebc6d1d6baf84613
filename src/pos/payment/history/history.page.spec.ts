import { expect, it } from 'vitest';
import { type Bill, type PaidEntry, type SubBill, type TenderType, type UserProfile } from '#records';
import { grandTotalOf } from '#records/bills';
import { billOfTender } from '#records/tenders';
import { deviceOn, line, order, type Prepared, projectWith, shop, stamp, user } from '#testing';
import { HistoryPage } from './history.page';
import { historyRow, passesFilters } from './rows';

const tenders = (...types: TenderType[]) => types.map((type): PaidEntry => ({ type, received: 5 }));
const part = (fields: Partial<SubBill> = {}): SubBill => ({ item: [line({ menuname: 'Burger' })], subtotal: 10, total: 10, ...fields });
const march = (day: number, hour: number) => new Date(2023, 2, day, hour);

const bill = (orderno: string, paidAt: Date, fields: Partial<Bill> = {}): Bill => ({
  shopkey: 'cafe1',
  data: [part()],
  tbldata: [order({ tableno: 12 })],
  orderkeyArr: [`o${orderno}`],
  ordernoArr: [orderno],
  stateArr: [0],
  createdDate: stamp(paidAt),
  ...fields,
});

const owner: UserProfile = { shopowner: 'owner', removedcansee: true, removedcandelete: true };

async function historyOf(profile: UserProfile, documents: Prepared) {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'], resettime: 4 }),
    'user/sam': user({ shopkey: 'cafe1', ...profile }),
    ...documents,
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const page = device.make(HistoryPage);
  const lists = (...ids: string[]) => expect.poll(() => !page.listing.loadingmore && page.listing.data.map(row => row.id)).toEqual(ids);
  return { project, page, person: device.person, lists };
}

it('words a bill as one row', () => {
  const data = [
    part({ item: [line({ menuname: 'Burger' }), line()], total: 15, paid: tenders('GiftCard', 'Card', 'Cash'), rounding: -0.02 }),
    part({ paid: tenders('Cash'), adjusttotal: [{ title: 'addlcharge', name: 'Card surcharge', rate: 1, type: '%', amount: 0.1 }] }),
  ];
  const row = historyRow({ id: 'a', data: bill('1', march(7, 12), { data, ordernoArr: ['301', '302', '303'], shopkey: 'cc_other' }) });
  expect(row).toMatchObject({ orderno: '#301~(+2)', ordertype: 'Table.12', detail: 'Burger(+1)', amount: 24.98, mixpaid: 3, status: -1 });
  expect(row).toMatchObject({ paidtype: ['Cash', 'Card', 'GiftCard'], hasDiscount: false, hasSurcharge: false });
  expect([passesFilters(row, 'Cash', false), passesFilters(row, 'Card', false), passesFilters(row, 'Cash', true)]).toEqual([
    true,
    false,
    false,
  ]);
  expect(historyRow({ id: 'b', data: { shopkey: 'cafe1' } as Bill })).toMatchObject({ orderno: '####', detail: '', amount: 0 });
});

it('shows what was taken, also twice, or in part', () => {
  const taken = { orders: ['o1'], takenAt: stamp(march(7, 12)), till: 'sam', bill: null };
  const left = billOfTender({ ...taken, id: 't', entries: [{ type: 'Cash', received: 25, change: 3.3, rounding: 0.02 }] });
  const both = part({
    total: 21.68,
    rounding: 0.02,
    paid: [
      { type: 'Cash', received: 21.7 },
      { type: 'Card', received: 21.68 },
    ],
  });
  const halfPaid = part({ total: 39, paydone: false, paid: [{ type: 'Cash', received: 0.05 }] });
  const amounts = [left, both, halfPaid].map(one => historyRow({ id: 'a', data: bill('1', march(7, 12), { data: [one] }) }).amount);
  expect(amounts).toEqual([21.7, 43.38, 0.05]);
  expect(grandTotalOf(left)).toBe(0);
});

it('lists business days, passes over empty ones and what is no bill, and stays live', async () => {
  const bills = {
    'bill/night': bill('1', march(8, 2)),
    'bill/nonsense': bill('9', march(7, 15), { data: [null as never] }),
    'bill/noon': bill('2', march(7, 12)),
    'bill/old': bill('3', march(3, 12)),
  };
  const { page, lists, project, person } = await historyOf({}, bills);
  page.listing.dateSelected('2023-03-07');
  await lists('night', 'noon');
  page.listing.yesterday();
  await lists('night', 'noon', 'old');
  await project.db.set('bill/new', bill('4', march(7, 20)));
  await lists('night', 'new', 'noon', 'old');
  expect(page.listing.shown.map(({ number }) => number)).toEqual([3, 2, 1, 1]);

  page.listing.yesterday();
  await expect.poll(() => person.toasts).toEqual(['Searched by Sat Feb 25 2023']);
  page.listing.search('2');
  await lists('noon');
  page.listing.search('');
  await lists('night', 'new', 'noon', 'old');
});

it.each([
  { who: 'staff', profile: { shopowner: 'staff' }, day: ['valid'], found: [] },
  { who: 'an owner with the right', profile: owner, day: ['void', 'valid'], found: [] },
  { who: 'an administrator', profile: { admin: true }, day: ['void', 'valid'], found: ['void'] },
] as const)('shows a void bill to $who as far as allowed', async ({ profile, day, found }) => {
  const bills = { 'bill/valid': bill('1', march(7, 12)), 'bill/void': bill('2', march(7, 13), { shopkey: 'cc_cafe1' }) };
  const { page, lists } = await historyOf(profile, bills);
  page.listing.dateSelected('2023-03-07');
  await lists(...day);
  page.listing.search('2');
  await lists(...found);
});

it('voids a bill of the night with its own day’s report, keeps the cash-up, and then deletes it for good', async () => {
  const { page, lists, project, person } = await historyOf(owner, {
    'bill/a': bill('1', march(1, 2), { orderkeyArr: ['o1', 'gone'] }),
    'order/o1': order({ tableno: 12 }),
    'report/cafe1/daily/own': { startdate: march(0, 4), total: 10, startmoney: 200 },
    'report/cafe1/daily/next': { startdate: march(1, 4), total: 99 },
    'report/cafe1/monthly/feb': { monthkey: '2/2023' },
  });
  page.listing.dateSelected('2023-02-28');
  await lists('a');
  await Promise.all([page.removal.removeBill(page.listing.data[0]), person.tap('Remove')]);
  expect(await project.db.get('order/o1')).toMatchObject({ detail: { shopkey: 'cc_cafe1', tableno: null, tablenowas: 12 } });
  await expect.poll(() => project.db.get('report/cafe1/daily/own')).toEqual({ startdate: expect.anything(), startmoney: 200 });
  expect(await project.db.get('report/cafe1/monthly/feb')).toBeUndefined();
  expect(await project.db.get('report/cafe1/daily/next')).toMatchObject({ total: 99 });

  await Promise.all([page.removal.removeondb(page.listing.data[0]), person.tap('Yes, remove')]);
  expect([await project.db.get('order/o1'), person.toasts]).toEqual([undefined, ['Removed bill and order(s)', 'Deleted.']]);
  await lists();
});

it('asks an owner too for the password of a shop that has locked voiding', async () => {
  const { page, lists, person } = await historyOf(owner, {
    'list/cafe1': shop({ members: ['sam'], lockClearRemoveBill: true }),
    'list/cafe1/private/codes': { password_manage: '1234' },
    'bill/a': bill('1', march(7, 12)),
  });
  page.listing.dateSelected('2023-03-07');
  await lists('a');
  for (const typed of ['1', '1234']) {
    const removing = page.removal.removeBill(page.listing.data[0]);
    await person.fill(typed);
    await person.tap('Confirm');
    if (typed === '1234') await person.tap('Remove');
    await removing;
  }
  expect(person.toasts).toEqual(['Wrong password', 'Removed bill. Could not find related orders']);
});

it('voids only the orders on its docket, neither one that it holds money for nor one that was paid again on another bill', async () => {
  const { page, lists, project } = await historyOf(owner, {
    'bill/a': bill('1', march(7, 12), {
      orderkeyArr: ['o1', 'later', 'again'],
      tbldata: [{ ...order({ tableno: 12 }), orderkeyArr: ['o1', 'again'] }],
    }),
    'order/o1': order({ tableno: 12 }),
    'order/later': order({ tableno: 12 }),
    'order/again': order({ tableno: 12, paid: 'paid', orderinfo: { billKey: 'b' } }),
  });
  page.listing.dateSelected('2023-03-07');
  await lists('a');
  await page.removal.clear(page.listing.data[0]);
  const orders = await Promise.all(['o1', 'later', 'again'].map(id => project.db.get(`order/${id}`)));
  const isLeft = { detail: { shopkey: 'cafe1', tableno: 12 } };
  expect(orders).toMatchObject([{ detail: { shopkey: 'cc_cafe1' } }, isLeft, isLeft]);
});

it.each([
  { state: 2, given: false, voided: false },
  { state: 2, given: true, voided: true },
  { state: 0, given: false, voided: true },
] as const)('voids an online payment unless its customer still waits for food or money ($state, refunded: $given)', async given => {
  const paid: PaidEntry[] = [{ type: 'AppPaid', received: 10, fullRefunded: given.given }];
  const { page, lists, project, person } = await historyOf(owner, {
    'bill/a': bill('1', march(7, 12), { onlinepay: true, data: [part({ paid })] }),
    'order/o1': order({ state: given.state, paid: 'app-paid' }),
  });
  page.listing.dateSelected('2023-03-07');
  await lists('a');
  await page.removal.clear(page.listing.data[0]);
  const shopkey = given.voided ? 'cc_cafe1' : 'cafe1';
  expect([await project.db.get('order/o1'), await project.db.get('bill/a')]).toMatchObject([{ detail: { shopkey } }, { shopkey }]);
  expect(person.toasts).toEqual([given.voided ? 'Removed bill and order(s)' : 'Please refund all payments first.']);
});
