/*
 * Checks deliveries from the driver's acceptance to the tip, against a project that is filled with
 * documents for each test. A test either calls an endpoint as some user, or writes to a document
 * as an app or a till would and lets the triggers answer. After such a write it has to wait for
 * the runner to be idle, or it would read the state before the triggers have run. Scheduled work
 * is reached by advancing the runner's clock, or by running the job directly with a chosen time.
 * The expected values are then read back from the same documents.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { type DeliveryJob, type Order, type OrderRefund, type PaymentCheck, toDate } from '#records';
import { authorised } from '../../runner/bank';
import { projectWith, twoShops } from '../../services.fixture';
import { GeoPoint } from '../documents';
import { decodePath } from '../maps/remote';
import { endOverdue } from './ends';
import { endTip } from './tipconfirm';

/**
 * A delivery that is still running, with Dan as its driver and Cleo as its customer. Several tests
 * share it, so they spread it into a new object where they need another status.
 */
const taken = { status: 6, customer: { uid: 'cleo', contact: '0400' }, delivery: { uid: 'dan' } };

it('serves only the driver and the customer of a delivery, and brings no cancelled order back', async () => {
  const order = { orderinfo: { uid: 'cleo' }, detail: { shopkey: 'cafe', state: -1 } };
  const { get, post, documents } = await projectWith({ ...twoShops, 'order/first': order, 'delivery/first': taken });
  const tip = { orderkey: 'first', amountforshop: 500, amountfordriver: 0 };
  // The calls run one after the other, and the statuses keep that order: accept, notice, tip.
  const statusesOf = async (uid: string) =>
    [
      await get(uid, 'newOrderwithAccept', { ok: 'first' }),
      await get(uid, 'arrivesoon', { uid: 'cleo' }),
      await post(uid, 'tipconfirm', tip),
    ].map(({ status }) => status);
  // Nobody signed in gets 401 and a stranger 403. Dan may accept and send the notice, but the tip
  // is refused even to him, as it is the customer's to give.
  expect([await statusesOf('guest'), await statusesOf('rita'), await statusesOf('dan')]).toEqual([
    [401, 401, 401],
    [403, 403, 403],
    [200, 200, 403],
  ]);
  // Dan's acceptance was answered with 200, and still the state has to be -1 as before.
  expect(documents.get('order/first')).toEqual(order);
});

it('tells a driver with an older app which deliveries were his, however many others were made since', async () => {
  // Months count from zero, so this is 5 June 2030, some minutes after 02:00 UTC, which lies
  // inside the day asked for below.
  const job = (uid: string, minute: number) => ({ status: 0, delivery: { uid }, createdDate: new Date(Date.UTC(2030, 5, 5, 2, minute)) });
  // Jo's ten deliveries fall on minutes 1 to 10 and Dan's on minute 0. His is the oldest of
  // eleven, so a search that took the newest ten and looked for the driver afterwards would miss
  // it.
  const later = Array.from({ length: 10 }, (_, at) => [`delivery/later${at}`, job('jo', 1 + at)]);
  const { post } = await projectWith({ 'user/dan': { driver: true }, 'delivery/lunch': job('dan', 0), ...Object.fromEntries(later) });
  const day = { start: Date.UTC(2030, 5, 5), end: Date.UTC(2030, 5, 6) };
  expect((await post('dan', 'latestDeliveries', { data: day })).json()).toEqual({ result: ['lunch'] });
});

it("takes no tip from somebody's gift card payment, under whose id an order was placed", async () => {
  // The charge has the same id as the order, but the order's piid is null: this card has not paid
  // for it.
  const { post, documents } = await projectWith({
    ...twoShops,
    'order/first': { orderinfo: { uid: 'cleo', piid: null, shoptip: { amount: 5000 } }, detail: { shopkey: 'cafe', state: 0 } },
    'server/payments/charges/first': {
      reference: 'first',
      status: 'authorised',
      pspReference: 'P',
      purchase: { card: { token: 'authorised' } },
    },
  });
  expect((await post('cleo', 'tipconfirm', { orderkey: 'first', amountforshop: 1, amountfordriver: 0 })).status).toBe(400);
  // The tip is marked as unpaid, not left without an answer.
  expect(documents.get('order/first')).toMatchObject({ orderinfo: { shoptip: { paid: false } } });
});

// With byStaff the tips keep no paid field at all, which differs from the false of a refused tip.
it.each([
  { byStaff: false, paid: true },
  { byStaff: true, paid: undefined },
])(
  "takes shop's and driver's tips from the card that paid the order, unless staff have typed it in: $byStaff",
  async ({ byStaff, paid }) => {
    const tip = { amount: 50 };
    const { post, documents } = await projectWith({
      ...twoShops,
      'order/first': { orderinfo: { uid: 'cleo', piid: 'P', shoptip: tip }, detail: { shopkey: 'cafe', state: 0 } },
      'delivery/first': { status: 0, delivery: { uid: 'dan' }, drivertip: tip },
      'server/payments/charges/first': {
        reference: 'first',
        status: 'authorised',
        pspReference: 'P',
        purchase: { card: { token: 'authorised' }, byStaff },
      },
    });
    // Each request leaves one of the two amounts at zero, so the shop's tip and the driver's are
    // confirmed separately, the first on the order and the second on the delivery.
    await post('cleo', 'tipconfirm', { orderkey: 'first', amountforshop: 50, amountfordriver: 0 });
    await post('cleo', 'tipconfirm', { orderkey: 'first', amountforshop: 0, amountfordriver: 50 });
    const tips = [documents.get<Order>('order/first')?.orderinfo.shoptip, documents.get<DeliveryJob>('delivery/first')?.drivertip];
    expect(tips.map(each => each?.paid)).toEqual([paid, paid]);
  },
);

it('waits for a bank that takes its time over a tip, and books its word on that sum', async () => {
  const { post, documents, cloud, project } = await projectWith({
    ...twoShops,
    'order/first': { orderinfo: { uid: 'cleo', piid: 'P', shoptip: { amount: 50 } }, detail: { shopkey: 'cafe', state: 0 } },
    'server/payments/charges/first': {
      reference: 'first',
      status: 'authorised',
      pspReference: 'P',
      purchase: { card: { token: 'pending' } },
    },
  });
  const tip = () => documents.get<Order>('order/first')?.orderinfo.shoptip?.paid;
  // The customer is told 503 while the bank has not decided, and the tip stays without a paid
  // field, neither true nor false.
  expect((await post('cleo', 'tipconfirm', { orderkey: 'first', amountforshop: 50, amountfordriver: 0 })).status).toBe(503);
  expect(tip()).toBeUndefined();
  // The attempt is already on record although the request has failed. Its id is what ties the
  // bank's later answer to this tip.
  const [{ id }] = documents.list({ collection: 'server/payments/tips' });
  // Plays the bank's late answer, with a sum that the test chooses.
  const tell = (cents: number) => endTip({ attempt: id, cents, answer: authorised(id) }, cloud.runner.resources(project));
  // An approval of 1 cent does not fit the tip of 50 dollars and must change nothing. The 5000
  // cents below are that sum, and settle it.
  await tell(1);
  expect(tip()).toBeUndefined();
  await tell(5000);
  expect(tip()).toBe(true);
});

it('lets a driver send notices to a customer only from when he has been let through until the delivery is over', async () => {
  // Dan has finished Rita's delivery (status 0) and has merely accepted Olga's (status 1), so
  // neither customer may hear from him now.
  const past = { ...taken, status: 0, customer: { uid: 'rita', contact: '0401' } };
  const snapped = { ...taken, status: 1, customer: { uid: 'olga' } };
  const { get } = await projectWith({ ...twoShops, 'delivery/first': taken, 'delivery/past': past, 'delivery/snapped': snapped });
  const ask = (name: string) => Promise.all(['cleo', 'rita', 'olga'].map(uid => get('dan', name, { uid, title: 'Driver has arrived' })));
  const answers = [...(await ask('sendNoti')), ...(await ask('arrivesoon'))];
  // Three answers for each of the two endpoints, in the order Cleo, Rita, Olga. Promise.all keeps
  // that order whichever request ends first.
  expect(answers.map(({ status }) => status)).toEqual([200, 403, 403, 200, 403, 403]);
});

// A cancelled order ends any job that is not delivered yet, even one under way. A voided one,
// whose shopkey is cc_cafe here, spares the driver who has the food: status 5 stays 5, while
// status 1 becomes -1. An order that is merely done ends the search for a driver, but not a job
// that one has accepted.
it.each([
  { order: { state: -1 }, job: 'offered', status: 9, becomes: -1 },
  { order: { state: -1 }, job: 'under way', status: 5, becomes: -1, told: /^The driver has picked up #123456, which is cancelled/ },
  { order: { state: -1 }, job: 'delivered', status: 0, becomes: 0 },
  { order: { state: -1, shopkey: 'cc_cafe' }, job: 'accepted', status: 1, becomes: -1 },
  { order: { state: 0, shopkey: 'cc_cafe' }, job: 'accepted', status: 1, becomes: -1 },
  { order: { state: 0, shopkey: 'cc_cafe' }, job: 'under way', status: 5, becomes: 5 },
  {
    order: { state: 0 },
    job: 'offered',
    status: 9,
    becomes: -1,
    told: /^#123456 was handed over without a driver\. .* fee of \$5\.00\. If nobody has brought it/,
  },
  { order: { state: 0 }, job: 'accepted', status: 1, becomes: 1 },
])('ends a job that is $job as $becomes with its order, now $order', async ({ order, status, becomes, told }) => {
  const placed = { orderinfo: { pickup: 'delivery' }, detail: { shopkey: 'cafe', state: 3 } };
  const delivery = { uid: 'dan' };
  const job = { status, delivery, shop: { shopkey: 'cafe' }, order: { orderno: '123456', deliveryfee: 5 } };
  const { cloud, documents } = await projectWith({ ...twoShops, 'order/a': placed, 'delivery/a': job });
  // Writing detail replaces it as a whole, so the old one is spread in first: a row without a
  // shopkey keeps cafe. State and shopkey change in one write, and the trigger sees them together.
  documents.update('order/a', { detail: { ...placed.detail, ...order } });
  await cloud.runner.idle();
  // Besides status and driver nothing in the job may change. A job that is called off loses its
  // driver, any other keeps him.
  expect(documents.get('delivery/a')).toEqual({ ...job, status: becomes, delivery: becomes < 0 ? null : delivery });
  // The message goes to the shop that the job names, also where the order itself has moved to
  // cc_cafe.
  const messages = documents.list<PaymentCheck>({ collection: 'list/cafe/checks' }).map(({ data }) => data.message);
  expect(messages).toEqual(told ? [expect.stringMatching(told)] : []);
});

it.each([
  { back: 2, isAnswered: false, becomes: 9 },
  { back: 3, isAnswered: false, becomes: 9 },
  { back: 3, isAnswered: true, becomes: -1 },
])('looks for a driver again when a served order goes back to $back, unless staff have said who brought it: $isAnswered', async each => {
  const { back, isAnswered, becomes } = each;
  const placed = { orderinfo: { pickup: 'delivery' }, detail: { shopkey: 'cafe', state: 3 } };
  // It has to be fresh: the search is not taken up again for a job that has waited two hours or
  // more.
  const job = { status: 9, createdDate: new Date(), shop: { shopkey: 'cafe' }, order: { orderno: '123456' } };
  const { cloud, documents } = await projectWith({ ...twoShops, 'order/a': placed, 'delivery/a': job });
  const standing: unknown[] = [];
  // Going from 3 to 0 hands the order over, which calls the job off and asks the shop who brought
  // it. The second round takes that back.
  for (const state of [0, back]) {
    documents.update('order/a', { 'detail.state': state });
    await cloud.runner.idle();
    standing.push([documents.get<DeliveryJob>('delivery/a')?.status, documents.list({ collection: 'list/cafe/checks' }).length]);
    // Staff answer by removing the question. Without it the trigger leaves the job at -1 when the
    // order goes back.
    if (isAnswered) documents.delete('list/cafe/checks/refund-a');
  }
  expect(standing).toEqual([
    [-1, 1],
    [becomes, 0],
  ]);
  // The system comment that the handover wrote on the order has to be gone again too.
  if (!isAnswered) expect(documents.get<Order>('order/a')?.orderinfo).toEqual(placed.orderinfo);
});

// The shop hears of it where the driver has reported the pick-up, or where its order is done and
// he may have been given the food unreported. At state 2 with status 1 the food is still in the
// kitchen, so there is no message.
it.each([
  { when: 'before the pick-up', status: 1, state: 2, told: undefined },
  { when: 'after the pick-up', status: 4, state: 0, told: expect.stringMatching(/\(Dan, \+61400000009.* picked up #123456 /) },
  { when: 'when the shop has handed it over', status: 1, state: 0, told: expect.stringMatching(/\(Dan, \+61400000009.* #123456, /) },
  { when: 'what is voided', status: 4, state: 0, shopkey: 'cc_cafe', becomes: -1, told: expect.stringMatching(/ which is cancelled/) },
])('offers it again without its customer, and tells the shop who has its food, when a driver gives up $when', async each => {
  const { status, state, shopkey = 'cafe', becomes = 9, told } = each;
  const customer = { address: '1 Main St', name: 'Cleo', contact: '0400' };
  // The name in the job differs from the one in Dan's user document, and the message has to use
  // the latter. Its line break and the part in brackets must not get into the text either.
  const job = { status, customer, delivery: { uid: 'dan', name: 'Somebody' }, shop: { shopkey: 'cafe' }, order: { orderno: '123456' } };
  const { cloud, documents } = await projectWith({
    ...twoShops,
    'user/dan': { name: 'Dan\n(#1)', contact: '+61400000009' },
    'delivery/a': job,
    'order/a': { orderinfo: { pickup: 'delivery' }, detail: { shopkey, state } },
  });
  // This is how a driver gives up: he reopens the job and takes himself out of it in one write.
  // The trigger then knows him only from the state before.
  documents.update('delivery/a', { status: 9, delivery: null });
  await cloud.runner.idle();
  expect(documents.get<{ message: string }>('list/cafe/checks/given-up-a')?.message).toEqual(told);
  expect(documents.get('delivery/a')).toMatchObject({ status: becomes, customer: { address: '1 Main St' } });
  // toMatchObject ignores fields that it is not given, so the missing name needs a check of its
  // own.
  expect(documents.get<DeliveryJob>('delivery/a')?.customer).not.toHaveProperty('name');
});

it('calls off a delivery for which no driver comes, and tells its shop once of that and of a driver who does not report', async () => {
  const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000);
  // Takes ages in minutes. A job that is not open gets Dan as its driver, and promised sets the
  // time for which he announced the food, also as minutes ago.
  const jobFrom = (minutesAgo: number, status = 9, promised?: number) => ({
    status,
    createdDate: ago(minutesAgo),
    shop: { shopkey: 'cafe' },
    order: { orderno: '123456', deliveryfee: 5 },
    ...(status !== 9 && { delivery: { uid: 'dan' } }),
    ...(promised && { estimatetime: ago(promised) }),
  });
  const orderIn = (state: number) => ({ orderinfo: { pickup: 'delivery' }, detail: { shopkey: 'cafe', state } });
  // The limits are 120 minutes for finding a driver, 180 for the whole way and 60 after the
  // promised time, the last only for a driver who has the food. So 125 open minutes are too many
  // and 90 are not. Taken is past its promise by 65, but has no food yet. VanishedWithFood is past
  // it by 65 too, and counts as missed. OnTheWay, at 150 and 30, is within both limits.
  const { cloud, project, documents } = await projectWith({
    ...twoShops,
    'user/dan': { name: 'Dan', contact: '+61400000009' },
    'delivery/late': jobFrom(125),
    'order/late': orderIn(9),
    'delivery/done': jobFrom(125),
    'order/done': orderIn(0),
    'delivery/cancelled': jobFrom(125),
    'order/cancelled': orderIn(-1),
    'delivery/new': jobFrom(90),
    'delivery/taken': jobFrom(125, 1, 65),
    'delivery/vanished': jobFrom(185, 1),
    'delivery/vanishedWithFood': jobFrom(95, 4, 65),
    'delivery/onTheWay': jobFrom(150, 5, 30),
  });
  const told = () => documents.list<PaymentCheck>({ collection: 'list/cafe/checks' }).map(({ id, data }) => [id, data.message]);
  await cloud.runner.advance(project, 10 * 60_000);
  const ids = ['late', 'done', 'cancelled', 'new', 'taken', 'vanished', 'vanishedWithFood', 'onTheWay'];
  expect(ids.map(id => documents.get<DeliveryJob>(`delivery/${id}`)?.status)).toEqual([-1, -1, -1, 9, 1, 1, 4, 5]);
  // The cancelled order gets no message, as nobody waits for its food. The one that is done may
  // have been fetched by its guest, so its text also offers to refund the fee alone.
  expect(told()).toEqual([
    ['refund-done', expect.stringMatching(/^No driver .* If its guest has fetched it, please refund only the delivery fee of \$5\.00\./)],
    ['refund-late', expect.stringMatching(/^No driver has taken the delivery of #123456\. If nobody has brought it/)],
    ['refund-vanished', expect.stringMatching(/^The driver \(Dan, \+61400000009\) has not reported the pick-up of #123456\./)],
    ['refund-vanishedWithFood', expect.stringMatching(/has not reported the delivery of #123456\./)],
  ]);
  // The driver reports after all, which withdraws the question about him.
  documents.update('delivery/vanishedWithFood', { status: 0 });
  await cloud.runner.idle();
  expect(told().map(([id]) => id)).toEqual(['refund-done', 'refund-late', 'refund-vanished']);
  for (const [id] of told()) documents.delete(`list/cafe/checks/${id}`);
  // A second run must not ask again: the jobs called off are no longer searched, and the one still
  // waiting for a report is marked as missed. The others stay within their limits, the open one at
  // 110 minutes of 120.
  await cloud.runner.advance(project, 10 * 60_000);
  expect(told()).toEqual([]);
  // The job's query filters by status and sorts by date, which needs a composite index.
  expect(cloud.firestore.missingIndexes.take()).toEqual([]);
});

// The shop has to have been closed for half an hour. At 22:20 it was still open 30 minutes before,
// at 21:50, and at 22:40 it was not, at 22:10. In Perth the same moment is 20:40, and without a
// time zone nobody can tell. A shop with status 1 counts as closed whatever its hours. An order of
// 22:05 is accepted as placed in time, because the shop was open at 21:35.
it.each([
  { at: '22:20', timeZoneId: 'Australia/Brisbane', becomes: 9 },
  { at: '22:40', timeZoneId: 'Australia/Brisbane', becomes: -1 },
  { at: '22:40', timeZoneId: 'Australia/Perth', becomes: 9 },
  { at: '22:40', timeZoneId: undefined, becomes: 9 },
  { at: '22:20', timeZoneId: undefined, status: 1, becomes: -1 },
  { placed: '22:05', at: '22:40', timeZoneId: 'Australia/Brisbane', becomes: -1 },
])(
  'sends no driver to a shop that closed at ten, at $at in Brisbane, with the time zone $timeZoneId and the status $status',
  async each => {
    // The orders are 35 to 60 minutes old: enough for the job to look at them, and too few for the
    // limit of two hours to end them.
    const { placed = '21:40', at, timeZoneId, status = 6, becomes } = each;
    const time = (clock: string) => new Date(`2030-06-05T${clock}+10:00`);
    const { cloud, project, documents } = await projectWith({
      ...twoShops,
      'list/dark': { openhours: Array(7).fill({ text: 'AM 11:00~PM 10:00' }), timeZoneId, status },
      'delivery/a': { status: 9, createdDate: time(placed), shop: { shopkey: 'dark' }, order: { orderno: '123456' } },
    });
    // Run directly, since the time has to be a given moment in 2030.
    await endOverdue.run({ ...cloud.runner.resources(project), now: time(at) });
    expect(documents.get<DeliveryJob>('delivery/a')?.status).toBe(becomes);
  },
);

// The driver's app writes the amount itself. 8.70 is brought down to 6.49, but 6.60, which is 11
// cents more than that, is left as it is.
it.each([
  { written: 8.7, earning: 6.49 },
  { written: 6.6, earning: 6.6 },
])('pays a driver who has written $written for 1.7 km $earning', async ({ written, earning }) => {
  const at = (latitude: number, longitude: number) => ({ geopoint: new GeoPoint(latitude, longitude) });
  const job = { status: 9, shop_position: at(-27.456, 153.0485), customer_position: at(-27.4634, 153.0424) };
  const { cloud, documents } = await projectWith({ ...twoShops, 'delivery/a': job });
  documents.update('delivery/a', { status: 1, delivery: { uid: 'dan', earning: written } });
  await cloud.runner.idle();
  expect(documents.get<DeliveryJob>('delivery/a')?.delivery?.earning).toBe(earning);
});

it('takes a sixth delivery from a driver who has five, before its shop begins to cook, and he is not told whose it was', async () => {
  // Five copies of the running delivery, all with Dan as their driver.
  const running = Array.from({ length: 5 }, (_, at) => [`delivery/running${at}`, taken]);
  const waiting = { orderinfo: { pickup: 'delivery', name: 'Cleo', contact: '0400' }, detail: { shopkey: 'cafe', state: 9 } };
  const job = { status: 9, order: { orderno: '123456' } };
  const prepared = { ...twoShops, 'order/a': waiting, 'order/b': waiting, 'delivery/a': job, 'delivery/b': job };
  const { cloud, documents } = await projectWith({ ...prepared, ...Object.fromEntries(running) });
  documents.update('delivery/a', { status: 1, delivery: { uid: 'dan' } });
  // The same step by a driver without other deliveries, for comparison: his order goes to the
  // kitchen, and only then does the job learn the customer's name and number.
  documents.update('delivery/b', { status: 1, delivery: { uid: 'somebody' } });
  await cloud.runner.idle();
  const standing = ['a', 'b'].map(id => [
    documents.get<DeliveryJob>(`delivery/${id}`)?.status,
    documents.get<Order>(`order/${id}`)?.detail.state,
    documents.get<DeliveryJob>(`delivery/${id}`)?.customer,
  ]);
  expect(standing).toEqual([
    [9, 9, undefined],
    [1, 1, { name: 'Cleo', contact: '0400' }],
  ]);
});

// It is 12:00 in Brisbane, so 20 hours ago was 16:00 yesterday and 30 hours ago 06:00 on that same
// day. What separates the last two rows is thus the age and not the date.
it.each([
  { placed: 'today', hoursAgo: 0, moves: false },
  { placed: 'before the day ended', hoursAgo: 20, moves: true },
  { placed: 'so long ago that it may be paid out', hoursAgo: 30, moves: false },
])("moves an order that was placed $placed to today's board once it has a driver: $moves", async ({ hoursAgo, moves }) => {
  // Only Date is replaced. Real timers go on, so whatever waits for one while the triggers run can
  // still finish.
  vi.useFakeTimers({ now: new Date('2026-12-27T12:00+10:00'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const orderdate = new Date(Date.now() - hoursAgo * 3_600_000);
  const { cloud, documents } = await projectWith({
    ...twoShops,
    'order/a': { orderinfo: { pickup: 'delivery', orderdate }, detail: { shopkey: 'cafe', state: 9 } },
    'orderRefund/a': { orderkey: 'a', createdDate: orderdate, order: { orderinfo: { orderdate }, detail: { shopkey: 'cafe' } } },
    'delivery/a': { status: 9, order: { orderno: '123456' } },
  });
  documents.update('delivery/a', { status: 1, delivery: { uid: 'dan' } });
  await cloud.runner.idle();
  const { orderinfo, detail } = documents.get<Order>('order/a')!;
  // The date stands in the order and again in the copy inside orderRefund. Both have to move
  // together, or both stay.
  const dates = [orderinfo, documents.get<OrderRefund>('orderRefund/a')!.order.orderinfo].map(info => Number(toDate(info.orderdate)));
  // The kitchen gets the order in all three cases, whether its date moves or not.
  expect(detail.state).toBe(1);
  expect(dates.map(date => date > Number(orderdate))).toEqual([moves, moves]);
  if (moves) expect(Date.now() - dates[0]).toBeLessThan(60_000);
});

it('has no more shops cook for a driver who gives each delivery up at once', async () => {
  const ids = Array.from({ length: 16 }, (_, at) => `a${at}`);
  const waiting = { orderinfo: { pickup: 'delivery' }, detail: { shopkey: 'cafe', state: 9 } };
  const prepared = ids.flatMap(id => [
    [`order/${id}`, waiting],
    [`delivery/${id}`, { status: 9, order: { orderno: '123456' } }],
  ]);
  const { cloud, documents } = await projectWith({ ...twoShops, ...Object.fromEntries(prepared) });
  const states = () => ids.map(id => documents.get<Order>(`order/${id}`)?.detail.state);
  const handed: (number | undefined)[] = [];
  for (const [at, id] of ids.entries()) {
    documents.update(`delivery/${id}`, { status: 1, delivery: { uid: 'dan' } });
    await cloud.runner.idle();
    // Read between acceptance and giving up, because afterwards the order waits for a driver again
    // and would show 9 in any case.
    handed.push(states()[at]);
    documents.update(`delivery/${id}`, { status: 9, delivery: null });
    await cloud.runner.idle();
  }
  // The first fifteen orders reach the kitchen, and the sixteenth stays at 9 although Dan has no
  // other delivery at that moment.
  expect(handed).toEqual([...Array<number>(15).fill(1), 9]);
  // They wait for the next driver.
  expect(new Set(states())).toEqual(new Set([9]));
  // The job keeps count of who has taken it, even after its driver has been removed.
  expect(documents.get('delivery/a0')).toMatchObject({ takenBy: { dan: 1 } });
});

it("reads the maps service's lines", () =>
  expect(decodePath('_p~iF~ps|U_ulLnnqC')).toEqual([
    { lat: 38.5, lng: -120.2 },
    { lat: 40.7, lng: -120.95 },
  ]));
