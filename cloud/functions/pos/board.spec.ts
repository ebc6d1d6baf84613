/*
 * Sends requests to the cloud and runs its jobs on a project from the fixture, then reads what was
 * stored. Most tests follow one order whose card is still to be charged: a member's request or the
 * runner's job finds the card kept under the order's id, asks the bank, and marks the order by the
 * answer. Documents have to be in place before the request or job, and where a trigger has to
 * follow a change, the test waits for its effect. The rest covers messages to drivers and
 * customers, surcharges by weekday and marketplace orders.
 */
import { describe, expect, it, vi } from 'vitest';
import { DAY_MS, type Order, type Shop } from '#records';
import { line, menuItem, order } from '#testing/records';
import { panels } from '../../control/panels';
import { Input } from '../../input';
import { projectWith, twoShops } from '../../services.fixture';
import { applyWeekdaySurcharges } from './weekday-surcharges';

/**
 * The date is set last, so an orderdate among the fields is overwritten. A test that needs an
 * older order updates the document afterwards.
 */
const orderAtCafe = (fields: Parameters<typeof order>[0]) => {
  const { orderinfo, ...rest } = order({ shopkey: 'cafe', ...fields });
  return { ...rest, orderinfo: { ...orderinfo, orderdate: new Date() } };
};

describe('payconfirm', () => {
  async function requested(token: string | null, fields: Parameters<typeof order>[0] = {}) {
    // The line that is out of stock does not count: 12.50 + 7.25 = 19.75, and the surcharge of 10
    // percent makes it 21.725, rounded to 21.73. That is where the 2173 cents in these tests come
    // from.
    const item = [line({ menuprice: 12.5 }), line({ menuprice: 7.25 }), line({ canceled: 'outstock' })];
    // A token of null spreads nothing in, so the order then waits for its payment without a card.
    // Otherwise the token decides the bank's answer: 'authorised', 'refused' or 'pending'.
    const { cloud, project, get, post } = await projectWith({
      ...twoShops,
      'order/a': orderAtCafe({ paid: 'payrequested', item, orderinfo: { surcharge: 10, uid: 'sam' }, ...fields }),
      ...(token && { 'server/payments/intents/a': { card: { type: 'scheme', token, lastFour: '1111' } } }),
    });
    const documents = cloud.firestore.project(project);
    return {
      documents,
      post,
      cards: cloud.runner.resources(project).cards,
      // One minute on the runner's clock, for the tests in which no till asks.
      runJob: () => cloud.runner.advance(project, 60_000),
      limits: cloud.runner.resources(project).limits,
      ask: (who = 'sam') => get(who, 'payconfirm', { ok: 'a' }),
      paid: () => documents.get<Order>('order/a')?.orderinfo.paid,
      charges: () => documents.list({ collection: 'server/payments/charges' }).map(({ data }) => data),
    };
  }

  it("charges the order's own amount once, for its shop's people only", async () => {
    const { ask, paid, charges } = await requested('authorised');
    expect([(await ask('guest')).status, (await ask('rita')).status, paid()]).toEqual([401, 403, 'payrequested']);
    // Two members ask at the same moment and one of them again later. All three hear true, but a
    // single charge may be stored: an array in toMatchObject must also agree in length.
    const answers = [...(await Promise.all([ask(), ask('olive')])), await ask()];
    expect([answers.map(answer => answer.json()), paid()]).toEqual([[true, true, true], 'app-paid']);
    expect(charges()).toMatchObject([{ status: 'authorised', purchase: { cents: 2173, byStaff: true } }]);
  });

  // The announced amount is a ceiling, not the price. The order comes to 21.73, so 30 still
  // charges 2173 cents, while 21.72 is a cent short and the card is not charged at all.
  it.each([
    ['the total agreed to', 21.73, 'app-paid', [2173]],
    ['less, where the order has become cheaper', 30, 'app-paid', [2173]],
    ['nothing, where it has become dearer', 21.72, 'pay-failed', []],
  ])('charges an announced card %s', async (_, amount, mark, cents) => {
    const { documents, post, ask, paid, charges } = await requested(null);
    const card = { orderkey: 'a', token: 'src_authorised_1', last4: '1111', expired: '04/2040' };
    const placed = documents.get<Order>('order/a') as Order;
    // The guest announces the card before the order exists, so the order is taken away for that
    // request and put back afterwards.
    documents.batch(batch => batch.delete('order/a'));
    await post('guest', 'pintent', { ...card, amount });
    documents.batch(batch => batch.set('order/a', placed));
    // The shop knows the order's id by now.
    await post('sam', 'pintent', { ...card, amount: 500 });
    // Had the shop's announcement of 500 replaced the guest's amount, the case of 21.72 would be
    // charged here.
    await ask();
    expect([paid(), charges()]).toMatchObject([mark, cents.map(cents => ({ purchase: { cents } }))]);
  });

  it('tries no new card from an address that had ninety refused, and still books what the bank was asked before', async () => {
    const { documents, ask, paid, charges } = await requested(null);
    const placed = documents.get<Order>('order/a') as Order;
    async function pay(token: string, question = {}) {
      const card = { type: 'scheme', token, lastFour: '1111' };
      // Each round starts afresh: the order waits for payment again and a new card lies under its
      // id, with the same address. Without the reset, the mark of the round before would stay on
      // the order.
      documents.batch(batch => {
        batch.set('order/a', placed);
        batch.set('server/payments/intents/a', { card, address: 'laptop', ...question });
      });
      await ask();
      return paid();
    }
    for (let at = 0; at < 90; at++) await pay('refused');
    // The card is good, yet it fails, and the count of charges stays at 90: the bank was not asked
    // a 91st time.
    expect([await pay('authorised'), charges().length]).toEqual(['pay-failed', 90]);
    const amounts = { ordertotal: 19.75, platetotal: 0, surcharge: 10 };
    // An intent that already names an attempt, its cents and its amounts stands for a question put
    // to the bank earlier. The limit must not stop it, or money that was taken would be missing
    // from the books.
    expect(await pay('authorised', { attempt: 'earlier', cents: 2173, amounts })).toBe('app-paid');
  });

  // The last two columns are the answer's text and the mark left on the order. An undecided bank
  // leaves 'payrequested', so the order can be asked about again, whereas a refusal ends in
  // 'pay-failed'. What was paid at the counter is answered with true and keeps its mark.
  it.each([
    ['a refused card', 'refused', {}, 'false', 'pay-failed'],
    ['no card', null, {}, 'false', 'pay-failed'],
    ['an order that was paid at the counter', 'refused', { paid: 'paid' }, 'true', 'paid'],
    ['a bank that has not decided', 'pending', {}, 'UNAVAILABLE', 'payrequested'],
    ['a cancelled order', 'authorised', { state: -1 }, 'cancelled', 'payrequested'],
  ] as const)('takes no money for %s', async (_, token, fields, answer, mark) => {
    const { ask, paid } = await requested(token, fields);
    expect([(await ask()).text, paid()]).toEqual([expect.stringContaining(answer), mark]);
  });

  it('takes no money for an order that staff take after all once they have cancelled it', async () => {
    const { ask, documents, paid } = await requested('authorised');
    for (const state of [-1, 2]) {
      documents.update('order/a', { 'detail.state': state });
      // Cancelling deletes the stored card by a trigger, hence the wait. In the second round, with
      // the order taken again, the card has to be still gone, and the request then finds none to
      // charge.
      await vi.waitFor(() => expect(documents.get('server/payments/intents/a')).toBeUndefined());
    }
    expect([(await ask()).text, paid()]).toEqual(['false', 'pay-failed']);
  });

  it('charges a guest who has made other payments under names that follow from the order', async () => {
    const { ask, documents, paid } = await requested('authorised');
    const other = { reference: 'b', status: 'authorised', purchase: { cents: 100 } };
    // Both names could be taken for attempts of order a, but these charges belong to reference b.
    // Going by the name alone would count their 100 cents as the payment of this order.
    documents.batch(batch => ['a', 'a-confirmed'].forEach(attempt => batch.set(`server/payments/charges/${attempt}`, other)));
    expect([(await ask()).json(), paid()]).toEqual([true, 'app-paid']);
  });

  it('leaves the shop no claim to more than was charged', async () => {
    const { ask, documents } = await requested('authorised');
    // The totals on the order are changed after the card was given. The charge goes by the lines,
    // and the order gets the amounts that were charged written back: 19.75 and 0 in place of 4500
    // and 100.
    documents.update('order/a', { 'orderinfo.ordertotal': 4500, 'orderinfo.platetotal': 100 });
    await ask();
    expect(documents.get<Order>('order/a')?.orderinfo).toMatchObject({ paid: 'app-paid', ordertotal: 19.75, platetotal: 0, surcharge: 10 });
  });

  it('charges none for a shop that nobody has approved', async () => {
    const { ask, documents, runJob, charges } = await requested('authorised', { shopkey: 'rival', state: 2 });
    // The job has to hold back as well as the request. Once the shop has status 6, the same order
    // can be charged, so waiting has cost it nothing.
    await runJob();
    expect([(await ask('rita')).status, charges()]).toEqual([403, []]);
    documents.update('list/rival', { status: 6 });
    expect((await ask('rita')).json()).toBe(true);
  });

  it("does not charge a guest's own prices", async () => {
    const { ask, documents, charges } = await requested('authorised');
    documents.update('order/a', { 'orderinfo.unchecked': true });
    expect([(await ask()).text, charges()]).toEqual([expect.stringContaining('still being checked'), []]);
  });

  it('gives the money back when the order was paid at the counter while the bank was asked', async ({ onTestFinished }) => {
    const { ask, cards, documents, paid } = await requested('authorised');
    onTestFinished(() => void vi.restoreAllMocks());
    const release = vi.spyOn(cards, 'release');
    // The order is paid at the counter inside the bank's call, which is the moment between reading
    // the order and booking the answer. The answer is still true, since the order is paid, but the
    // card payment P1 has to be released.
    vi.spyOn(cards, 'charge').mockImplementation(async () => {
      documents.update('order/a', { 'orderinfo.paid': 'paid' });
      return { status: 'authorised', pspReference: 'P1' };
    });
    expect([(await ask()).json(), paid(), release.mock.calls.map(([payment]) => payment)]).toEqual([true, 'paid', ['P1']]);
  });

  const servedAndGone = { state: 0, detail: { processdone: true, tablenowas: 7 } } as const;
  const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);

  // State and age decide what the job does without a till. An order taken two days ago is charged,
  // one in state 1 is left waiting, and one of seven days ago fails although its card is good.
  // After a refusal the order that had left table 7 is back there, to be paid by other means.
  it.each<[string, string, Parameters<typeof order>[0], Date, object]>([
    ['charges what a till has taken that got no answer', 'authorised', { state: 2 }, daysAgo(2), { paid: 'app-paid' }],
    ['brings back what was served, when its card is refused', 'refused', servedAndGone, daysAgo(0), { paid: 'pay-failed', table: 7 }],
    ['leaves what nobody has taken yet', 'authorised', { state: 1 }, daysAgo(0), { paid: 'payrequested' }],
    ['surprises nobody with a charge after a week', 'authorised', servedAndGone, daysAgo(7), { paid: 'pay-failed' }],
  ])('without a till %s', async (_, token, fields, orderdate, expected) => {
    const { documents, runJob } = await requested(token, fields);
    documents.update('order/a', { 'orderinfo.orderdate': orderdate });
    await runJob();
    const { orderinfo, detail } = documents.get<Order>('order/a')!;
    // The table is compared only if the order is back on it: tableno is set and processdone is
    // not.
    expect({ paid: orderinfo.paid, ...(detail.tableno && !detail.processdone && { table: detail.tableno }) }).toEqual(expected);
  });

  it('asks less and less often while the bank does not decide, so that no order holds up the others', async ({ onTestFinished }) => {
    const { cards, paid, runJob } = await requested('authorised', { state: 2 });
    onTestFinished(() => void vi.restoreAllMocks());
    vi.spyOn(console, 'warn').mockReturnValue();
    const charge = vi.spyOn(cards, 'charge').mockResolvedValue({ status: 'pending', result: { resultCode: 'Pending' } });
    for (let minute = 1; minute <= 30; minute++) await runJob();
    // Thirty runs, one a minute, must lead to fewer than ten questions, so the pauses between the
    // tries have to grow.
    expect(charge.mock.calls.length).toBeLessThan(10);
    // From here the real method of the fixture's bank answers again, and the token 'authorised'
    // lets the next try succeed.
    charge.mockRestore();
    // After a try at the last moment, the next is due in half an hour, and what the test itself has taken.
    for (let minute = 1; minute <= 31; minute++) await runJob();
    expect(paid()).toBe('app-paid');
  });

  it('gives back what the bank has taken for an order that was cancelled before its answer was booked', async ({ onTestFinished }) => {
    const { ask, cards, documents, charges, runJob } = await requested('authorised');
    onTestFinished(() => void vi.restoreAllMocks());
    const release = vi.spyOn(cards, 'release').mockRejectedValueOnce(new Error('The bank is away again.'));
    // The run breaks off while the bank is asked, so nobody knows whether the money was taken.
    // Both rejections hold for one call each: the first release fails too, and the second has to
    // settle the charge as cancelled.
    vi.spyOn(cards, 'charge').mockRejectedValueOnce(new Error('The run has ended.'));
    for (const told of ['error', 'warn'] as const) vi.spyOn(console, told).mockReturnValue();
    await ask();
    documents.update('order/a', { 'detail.state': -1 });
    // What is owed is tried every five minutes, and the first time may just have passed.
    for (let minute = 1; minute <= 6; minute++) await runJob();
    expect([charges(), release.mock.calls.length]).toMatchObject([[{ status: 'cancelled' }], 2]);
  });
});

// The sender must belong to a shop, and the receiver must have to do with it. Dana drives and has
// a recent job for the cafe; dave's job there is 20 days old, which no longer counts.
it.each([
  ['sam', 'cleo', 200],
  ['sam', 'dana', 200],
  ['sam', 'dave', 403],
  ['guest', 'cleo', 401],
  ['rita', 'cleo', 403],
  ['rita', 'dana', 403],
  ['sam', 'rita', 403],
  ['sam', 'cafe', 403],
])('a state change from %s to %s is answered with %i', async (who, uid, status) => {
  const jobOf = (driver: string, shopkey = 'cafe', createdDate = new Date()) => ({
    shop: { shopkey },
    delivery: { uid: driver },
    createdDate,
  });
  // Rita is not marked as a driver here, so the forged job that names her does not let sam write
  // to her.
  const drivers = { 'user/dana': { driver: true }, 'user/dave': { driver: true } };
  const jobs = {
    'delivery/real': jobOf('dana'),
    'delivery/forged': jobOf('rita'),
    'delivery/strangers': jobOf('dana', 'rival'),
    'delivery/last': jobOf('dave', 'cafe', new Date(Date.now() - 20 * DAY_MS)),
  };
  const { get } = await projectWith({ ...twoShops, ...drivers, ...jobs });
  expect((await get(who, 'stateChange', { uid, title: 'Cafe', body: 'Ready' })).status).toBe(status);
});

it("gives each shop its weekday's surcharge after its own midnight, and leaves what staff set later, of which it tells them once", async ({
  onTestFinished,
}) => {
  // The list starts with Sunday: 15 on Sunday, 5 on Saturday, and null for the days between, which
  // comes out as a rate of 0. The fourth of May 2024 is a Saturday.
  const week = { status: 6, surcharge: 5, surchargeByDay: [15, null, null, null, null, null, 5] } as const;
  const { cloud, project } = await projectWith({
    'list/east': { ...week, timeZoneId: 'Australia/Brisbane' },
    'list/west': { ...week, timeZoneId: 'Australia/Perth' },
    'list/byHand': { ...week, surcharge: 20, surchargeHistory: [{ date: new Date('2024-05-04T14:00+10:00') }] },
    'list/broken': { status: 6, surchargeByDay: Array(7).fill({ toString: 1 }) },
    'list/cleared': { status: 1, surcharge: 7, surchargeByDay: null },
  });
  const documents = cloud.firestore.project(project);
  const complaints = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => complaints.mockRestore());
  const ratesAt = async (time: string) => {
    // The times are given at +10:00, Brisbane's own. Perth is two hours behind, so its Sunday
    // starts at 02:00 here.
    await applyWeekdaySurcharges.run({ ...cloud.runner.resources(project), now: new Date(`${time}+10:00`) });
    return ['east', 'west', 'byHand', 'cleared'].map(key => documents.get<Shop>(`list/${key}`)?.surcharge);
  };
  // The shop byHand keeps its 20, as staff set it at 14:00 that Saturday, after the day's change.
  // The shop 'broken' has entries that are no numbers, and must not keep the others from theirs.
  expect(await ratesAt('2024-05-04T23:00')).toEqual([5, 5, 20, 7]);
  expect(await ratesAt('2024-05-05T00:00')).toEqual([15, 5, 15, 7]);
  documents.update('list/east', { surcharge: 0 });
  // East stays at the 0 that staff have set since its midnight, while west has just reached Sunday
  // and goes from 5 to 15.
  expect(await ratesAt('2024-05-05T02:00')).toEqual([0, 15, 15, 7]);
  const told = () => documents.list({ collection: 'list/cleared/checks' }).map(({ id }) => id);
  expect(told()).toEqual([]);
  expect(await ratesAt('2024-05-06T08:00')).toEqual([0, 0, 0, 7]);
  expect(told()).toEqual(['closed', 'surcharge']);
  // The notes are deleted as if they had been read. On the next day they must not come back,
  // although the shop still has its 7 and no weekday rates.
  for (const id of told()) documents.delete(`list/cleared/checks/${id}`);
  expect(await ratesAt('2024-05-07T08:00')).toEqual([0, 0, 0, 7]);
  expect(told()).toEqual([]);
  expect(cloud.firestore.missingIndexes.take()).toEqual([]);
});

it("sends a marketplace order from the control page that the board's query finds, and hears when it is ready", async () => {
  const { cloud, project, post } = await projectWith({ ...twoShops, 'list/cafe/menu/latte': menuItem() });
  await panels['marketplace'].actions?.['send'](cloud, project, new Input({ shopkey: 'cafe', pickup: 'delivery' }));
  const [{ id, data }] = cloud.firestore.project(project).list({ collection: 'order', where: [['detail.tableName', '==', 'Uber']] });
  // Firestore finds a null only where the field is stored. Therefore processdone has to be there
  // as null; an order without the field would not appear in a query for it.
  expect(data).toMatchObject({ detail: { shopkey: 'cafe', state: 1, processdone: null }, deliveryinfo: { distance: 2.4 } });
  await post('sam', 'uberReadyOrder', { orderkey: id });
  expect(cloud.outbox.marketplace.list(project)).toMatchObject([{ action: 'ready', orderkey: id }]);
});
