/*
 * Seeds a shop whose party sits at table 5, changes its orders as tills and phones would, and
 * checks what is still stored for the table once the triggers have reacted. partyWith lays down
 * what a party can leave behind, and its left() reduces that to five flags. Tests write first and
 * read only when the runner is idle or has moved its clock on. Dates decide much: what began after
 * the party left belongs to the next guests and has to stay.
 */
import { expect, it } from 'vitest';
import { HOUR_MS, type Shop, type TableMove, type TableOrderCode, type TableTimer } from '#records';
import { order, shop } from '#testing/records';
import { projectWith } from '../../../services.fixture';

/**
 * link(6, 5) gives do '6', mergeTableNo '5' and mergeTableKey 't5', as strings because the merge
 * queries compare with String(table). Without a second number both merge fields are absent.
 */
function link(table: number, mergedInto?: number) {
  return { shopkey: 'cafe1', do: String(table), ...(mergedInto && { mergeTableNo: String(mergedInto), mergeTableKey: `t${mergedInto}` }) };
}

/** A party at table 5, to which table 6 is merged. */
async function partyWith(orders: Record<string, object>, settings: Shop = {}, more: Record<string, object> = {}) {
  // Later spreads replace whole documents, so a timer given in `more` keeps no field of the one
  // here. That one starts in 1970 and thus counts as the party's own. Table 7 is merged into 8 and
  // must stay so whatever happens at 5.
  const { cloud, project, documents } = await projectWith({
    'list/cafe1': shop({ setTableorderPassword: true, ...settings }),
    'list/cafe1/tableOrder/5': { pwd: 'old' },
    'list/cafe1/tableOrder/5/item/cake': { orderitem: [], createdDate: new Date() },
    'list/cafe1/tableTimer/5': { pax: 4, timerstart: 1, timerout: 60_001, timervalue: 1 },
    'list/cafe1/flexgroupcat/5': { open: true },
    'list/cafe1/tablecall/5': { call: true, checkout: false },
    'list/cafe1/tablecall/6': { call: false, checkout: true },
    'qrlink/t5': link(5),
    'qrlink/t6': link(6, 5),
    'qrlink/t7': link(7, 8),
    ...more,
    ...Object.fromEntries(Object.entries(orders).map(([id, data]) => [`order/${id}`, data])),
  });
  // Pax and buffet only ask whether the document exists. Call is true while either table has one,
  // so it shows whether merged tables are cleared too.
  const left = () => ({
    code: documents.get<{ pwd: string }>('list/cafe1/tableOrder/5')?.pwd === 'old',
    pax: !!documents.get('list/cafe1/tableTimer/5'),
    buffet: !!documents.get('list/cafe1/flexgroupcat/5'),
    call: [5, 6].some(table => documents.get(`list/cafe1/tablecall/${table}`)),
    merge: 'mergeTableKey' in documents.get<object>('qrlink/t6')!,
  });
  return { cloud, project, documents, left };
}

/**
 * The given fields come last, so a test may seat the order elsewhere. Its age matters: too old,
 * and it no longer counts for the party; placed after the party left, it belongs to others.
 */
const atFive = (fields: Parameters<typeof order>[0] = {}, hoursAgo = 0) =>
  order({ tableno: 5, orderdate: new Date(Date.now() - hoursAgo * HOUR_MS) as never, ...fields });
const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000);
const seated = atFive();
/**
 * State 0 is done, -1 is cancelled. Without a paydate this means guests who paid in advance and
 * may sit on; with one, guests who have left.
 */
const served = { 'detail.state': 0, 'detail.tableno': null, 'detail.processdone': true };
const nothing = { code: false, pax: false, buffet: false, call: false, merge: false };
const paid = atFive({ orderinfo: { paid: 'paid', paydate: new Date() } } as never);
/**
 * It has left its table already, so cancelling it is no departure. Only the check for a paid
 * buffet still runs, which is why the refund below closes the buffet and nothing else.
 */
const servedAtFive = atFive({ state: 0, paid: 'app-paid', detail: { tableno: null, tablenowas: 5, processdone: true } });
const everything = { code: true, pax: true, buffet: true, call: true, merge: true };

// `served` alone renews the codes and keeps the rest; on top of `paid` it clears the table. An
// order cancelled without a paydate counts as a mistake that is ordered anew. The voided order
// ends up under another shopkey, so the departure must take the one from before the change. With
// status 0 no merges are looked up: table 6 keeps its link and its call, hence both flags stay
// true.
it.each<{ why: string; changes: object; others?: Record<string, object>; settings?: Shop; left: typeof everything; before?: object }>([
  { why: 'its last order is paid and done', changes: { ...served, 'orderinfo.paydate': new Date() }, left: nothing },
  { why: 'it had paid before its last dish was served', before: paid, changes: served, left: nothing },
  { why: 'it is served what it has paid in advance', changes: served, left: { ...everything, code: false } },
  { why: 'it is cleared', changes: { 'detail.tableno': null, 'detail.tablenowas': 5 }, left: nothing },
  { why: 'its first order was a mistake', changes: { 'detail.state': -1 }, left: { ...everything, buffet: false } },
  { why: 'one of two orders is cancelled', changes: { 'detail.state': -1 }, others: { b: atFive() }, left: everything },
  {
    why: 'one of two paid orders is cancelled, and the other is served',
    before: paid,
    changes: { 'detail.state': -1 },
    others: { b: servedAtFive },
    left: everything,
  },
  {
    why: 'it has its money back once it was served',
    before: servedAtFive,
    changes: { 'detail.state': -1 },
    left: { ...everything, buffet: false },
  },
  { why: 'its last order is cancelled after it was paid', before: paid, changes: { 'detail.state': -1 }, left: nothing },
  { why: 'its last order is voided', changes: { 'detail.shopkey': 'cc_cafe1', 'detail.state': -1 }, left: nothing },
  { why: 'its last order is moved away', changes: { 'detail.tableno': 11 }, left: nothing },
  { why: 'it is paid, and food is still being cooked', changes: { 'orderinfo.paid': 'paid' }, left: everything },
  { why: 'one of two orders is paid', changes: { 'detail.tableno': null }, others: { b: atFive({ state: 0 }) }, left: everything },
  {
    why: 'only cancelled orders and those of another day are left',
    changes: { 'detail.tableno': null },
    others: { b: atFive({ state: -1 }), c: atFive({}, 30) },
    left: nothing,
  },
  {
    why: 'the shop waits for approval, where nobody goes through thousands of table links',
    changes: { 'detail.tableno': null },
    settings: { status: 0 },
    left: { ...nothing, merge: true, call: true },
  },
  {
    why: 'the shop keeps timers, and asks for no codes',
    changes: { 'detail.tableno': null },
    settings: { keepTableTimer: true, setTableorderPassword: false },
    left: { ...nothing, code: true, pax: true },
  },
  {
    why: 'a stranger has written an order that the shop does not take',
    before: atFive({ state: 2, orderinfo: { unchecked: true } }),
    changes: { 'detail.state': -1 },
    left: everything,
  },
])('a party leaves $left when $why', async ({ changes, others, settings, left: expected, before = seated }) => {
  const { cloud, documents, left } = await partyWith({ a: before, ...others }, settings);
  documents.update('order/a', changes);
  await cloud.runner.idle();
  expect(left()).toEqual(expected);
  // What the phones of guests who stay on still send.
  expect(documents.get<TableOrderCode>('list/cafe1/tableOrder/5')?.earlier).toEqual(expected.code ? undefined : ['old']);
  expect(documents.get('qrlink/t7')).toHaveProperty('mergeTableKey');
  expect(documents.get('list/cafe1/tableOrder/5/item/cake')).toBeDefined();
});

// The old code, the one moved here and that of merged table 6 go to `earlier`, in this order.
// renewedDate keeps its value, as the party has not ended.
it('leaves no code, nor a key to the shared cart, with guests who are served what they have paid in advance', async () => {
  const code = { pwd: 'old', movedHere: ['moved'], cartKey: 7, renewedDate: ago(30) };
  const codes = { 'list/cafe1/tableOrder/5': code, 'list/cafe1/tableOrder/6': { pwd: 'merged' } };
  const { cloud, documents } = await partyWith({ a: seated }, {}, codes);
  documents.update('order/a', served);
  await cloud.runner.idle();
  const [five, six] = [5, 6].map(table => documents.get<TableOrderCode>(`list/cafe1/tableOrder/${table}`)!);
  expect([five.cartKey === 7, five.renewedDate]).toEqual([false, code.renewedDate]);
  expect([five.movedHere, five.earlier, six.pwd === 'merged']).toEqual([[], ['old', 'moved', 'merged'], false]);
});

/**
 * This paydate is new to the order, so it becomes the time of leaving, half an hour before the
 * write arrives.
 */
const paidOffline = { 'detail.tableno': null, 'orderinfo.paydate': ago(30) };
const doneAtOnce = { state: 0 } as const;
const paidNow = { ...served, 'orderinfo.paid': 'paid', 'orderinfo.paydate': ago(0) };
/**
 * Known before the change, this date counts as the time of leaving only for what was left behind,
 * and only when the order becomes done. Other orders are compared with the time of the change.
 */
const paidEarlier = { orderinfo: { paid: 'paid', paydate: ago(30) } } as never;
const paidLongAgo = { orderinfo: { paid: 'paid', paydate: ago(90) } } as never;

// The party paid 30 minutes ago and others began 20 minutes ago. In the first row order b is later
// than the payment, so the table is cleared around the new guests, who keep the code. In the
// second nobody has ordered since, so the code goes too. In the third b is older than the change
// that marks the dish as served, so it counts as the party's and nothing ends.
it.each([
  { late: 'a payment without a connection arrives', changes: paidOffline, began: 'timerstart', hasNew: true, left: { code: true } },
  { late: 'the last dish is marked as served', before: paidEarlier, changes: served, began: 'paxstart', hasNew: false, left: {} },
  { late: 'one of two rounds is', before: paidEarlier, changes: served, began: 'timerstart', hasNew: true, left: everything },
])('when $late late, what has been begun at the table meanwhile goes on', async ({ before, changes, began, hasNew, left: expected }) => {
  const begun = {
    'list/cafe1/tableTimer/5': { pax: 2, [began]: Number(ago(20)) },
    'list/cafe1/flexgroupcat/5': { open: true, openedDate: ago(20) },
  };
  const { cloud, documents, left } = await partyWith({ a: atFive(before, 2), ...(hasNew && { b: atFive() }) }, {}, begun);
  documents.update('order/a', changes);
  await cloud.runner.idle();
  expect(left()).toEqual({ ...nothing, pax: true, buffet: true, ...expected });
  // This compares references: only the row that passes the constant itself expects no renewal.
  expect('renewedDate' in documents.get<object>('list/cafe1/tableOrder/5')!).toBe(expected !== everything);
});

// Number and time are judged apart: guests who were only counted keep their 2 and take on the
// timer that arrives, while those with a running timer keep both.
it.each([
  { others: undefined, pax: 4, timervalue: 1 },
  { others: { pax: 2 }, pax: 2, timervalue: 1 },
  { others: { pax: 2, timerstart: 5, timervalue: 9 }, pax: 2, timervalue: 9 },
])(
  'takes its number, its time and its buffet to another table, unless guests there have their own: $others',
  async ({ others, pax, timervalue }) => {
    const { cloud, documents } = await partyWith({ a: seated, b: seated }, {}, others && { 'list/cafe1/tableTimer/11': others });
    for (const id of ['a', 'b']) documents.update(`order/${id}`, { 'detail.tableno': 11 });
    await cloud.runner.idle();
    const timer = documents.get<{ pax: number; timervalue?: number }>('list/cafe1/tableTimer/11')!;
    expect([timer.pax, timer.timervalue]).toEqual([pax, timervalue]);
    expect(documents.get('list/cafe1/flexgroupcat/11')).toEqual({ open: true, cameFrom: 5 });
  },
);

// In the first row only the number is new: it stays, and the old timer goes to table 11. In the
// second the timer was started anew as well, so neither goes.
it.each([
  { since: { pax: 2 }, gone: { timervalue: 1 } },
  { since: { pax: 2, timerstart: 1, timervalue: 9 }, gone: undefined },
])('does not take along what guests have who sat down before the cloud saw to its move: $since', async ({ since, gone }) => {
  const { cloud, documents } = await partyWith({ a: seated });
  documents.update('order/a', { 'detail.tableno': 11 });
  const movedAt = Date.now();
  // Waits until the clock ticks, as marks from the same millisecond as the move could pass for the
  // old party's.
  while (Date.now() <= movedAt);
  const begun = { paxstart: Date.now(), ...(since.timerstart && { timerstart: Date.now() }) };
  documents.merge('list/cafe1/tableTimer/5', { ...since, ...begun });
  await cloud.runner.idle();
  const [left, moved] = [5, 11].map(table => documents.get<TableTimer>(`list/cafe1/tableTimer/${table}`));
  expect([left?.pax, moved?.pax, moved?.timervalue]).toEqual([2, undefined, gone?.timervalue]);
});

// Both marks lie up to a minute after the move, like those of next guests, and yet the whole timer
// has to go along.
it('takes along what a tablet whose clock is fast has written just before the move', async () => {
  const [paxstart, timerstart] = [Date.now() + 60_000, Date.now() + 50_000];
  const timer = { 'list/cafe1/tableTimer/5': { pax: 4, paxstart, timerstart, timervalue: 90 } };
  const { cloud, documents } = await partyWith({ a: seated }, {}, timer);
  documents.update('order/a', { 'detail.tableno': 11 });
  await cloud.runner.idle();
  const [left, moved] = [5, 11].map(table => documents.get(`list/cafe1/tableTimer/${table}`));
  expect([left, moved]).toEqual([undefined, { pax: 4, paxstart, timerstart, timervalue: 90, cameFrom: 5 }]);
});

// Nobody has ordered at table 11, so the way back is a plain departure from there. The party's 4
// was dropped on arrival, where 2 were counted, and that 2 must not follow it to table 5.
it('leaves the number that was counted at a table there when its move to it is undone', async () => {
  const { cloud, documents } = await partyWith({ a: seated }, {}, { 'list/cafe1/tableTimer/11': { pax: 2 } });
  for (const detail of [
    { tableno: 11, tablenowas: 5, partyMoved: true },
    { tableno: 5, tablenowas: null },
  ]) {
    documents.merge('order/a', { detail });
    await cloud.runner.idle();
  }
  const [own, present] = [5, 11].map(table => documents.get<TableTimer>(`list/cafe1/tableTimer/${table}`));
  expect([own?.timervalue, own?.pax, present]).toEqual([1, undefined, { pax: 2 }]);
});

// Order c keeps table 11 taken, so going back does not clear it. While b is still there with
// tablenowas 5, nothing is led back; once b follows, everything is. The 4 returns only where the
// others had no number of their own.
it.each([
  { others: { pax: 2 }, own: undefined, present: { pax: 2 } },
  { others: undefined, own: 4, present: undefined },
])('has all of it back when its move to a table of others, who had $others, is undone', async ({ others, own, present }) => {
  const strangers = atFive({ tableno: 11 });
  const { cloud, documents, left } = await partyWith(
    { a: seated, b: seated, c: strangers },
    {},
    { 'list/cafe1/tableOrder/11': { pwd: 'there', movedHere: ['theirs'] }, ...(others && { 'list/cafe1/tableTimer/11': others }) },
  );
  const seat = async (ids: string[], detail: object) => {
    for (const id of ids) documents.merge(`order/${id}`, { detail });
    await cloud.runner.idle();
  };
  await seat(['a', 'b'], { tableno: 11, tablenowas: 5, partyMoved: true });
  expect(left().buffet).toBe(false);
  await seat(['a'], { tableno: 5, tablenowas: null });
  expect(left().buffet).toBe(false);
  await seat(['b'], { tableno: 5, tablenowas: null });
  const timer = documents.get<TableTimer>('list/cafe1/tableTimer/5');
  expect([left().buffet, timer?.timervalue, timer?.pax]).toEqual([true, 1, own]);
  const codes = [5, 11].map(table => documents.get<TableOrderCode>(`list/cafe1/tableOrder/${table}`)!.movedHere);
  // Table 5 got a new code when the party left, so 'old' returns as one that was moved here.
  // 'theirs' belongs to table 11 and outlasts the visit.
  expect(codes).toEqual([['old'], ['theirs']]);
  expect([documents.get('list/cafe1/flexgroupcat/11'), documents.get('list/cafe1/tableTimer/11')]).toEqual([undefined, present]);
  const { movedDate } = documents.get<TableMove>('list/cafe1/tableMoves/5')!;
  // A move is stored under the table that was left, so the way back lies under 11.
  expect(documents.get('list/cafe1/tableMoves/11')).toMatchObject({ from: 11, to: 5, undoes: movedDate });
});

it('has one date for its move, however many dockets it has, and an undoing names it, so that guests who sit there stay', async () => {
  // Another docket of the same move.
  const movedDate = ago(0.1);
  const { cloud, documents } = await partyWith({ a: seated }, {}, { 'list/cafe1/tableMoves/5': { from: 5, to: 11, movedDate } });
  const moveFrom = async (table: number, detail: object) => {
    documents.merge('order/a', { detail });
    await cloud.runner.idle();
    return documents.get<TableMove>(`list/cafe1/tableMoves/${table}`)!;
  };
  const move = { tableno: 11, tablenowas: 5, partyMoved: true };
  expect((await moveFrom(5, move)).movedDate).toEqual(movedDate);
  expect(await moveFrom(11, { tableno: 5, tablenowas: null })).toMatchObject({ to: 5, undoes: movedDate });
  // The first move is undone by now, so going the same way again needs a date of its own.
  expect((await moveFrom(5, move)).movedDate).not.toEqual(movedDate);
});

it('takes the codes that its guests know to the table to which it moves, until it leaves that too', async () => {
  const codes = { 'list/cafe1/tableOrder/6': { pwd: 'merged' }, 'list/cafe1/tableOrder/11': { pwd: 'there' } };
  const { cloud, documents } = await partyWith({ a: seated, b: seated }, {}, codes);
  const move = async (tableno: number | null) => {
    for (const id of ['a', 'b']) documents.update(`order/${id}`, { 'detail.tableno': tableno });
    await cloud.runner.idle();
  };
  const known = (table: number) => documents.get<TableOrderCode>(`list/cafe1/tableOrder/${table}`)!.movedHere;
  await move(11);
  expect([known(5), known(11)]).toEqual([[], ['old', 'merged']]);
  // Only tableno changes, so this is a second move and no undoing: it also brings 'there', the
  // code learnt at table 11.
  await move(5);
  expect([known(5), known(11)]).toEqual([['there', 'old', 'merged'], []]);
  await move(null);
  expect(known(5)).toEqual([]);
});

// Order a is two hours old, but the business day began within this hour. Counted from then, a
// would be overlooked and the party would end with b.
it('lets a party go on that sits there when the next business day begins', async () => {
  const resettime = new Date(Date.now() + 10 * HOUR_MS).getUTCHours();
  const { cloud, documents, left } = await partyWith({ a: atFive({}, 2), b: seated }, { resettime });
  documents.update('order/b', { 'detail.tableno': null });
  await cloud.runner.idle();
  expect(left()).toEqual(everything);
});

it('ends the party of guests who had paid in advance three hours after they were served, unless somebody sits there', async () => {
  // The business day began within this hour, and does not end before the test.
  const resettime = new Date(Date.now() + 10 * HOUR_MS).getUTCHours();
  // Five hours ahead is after the last serving at four, so this merge is for the next guests,
  // though the table is cleared later still.
  const later = { 'qrlink/t7': { ...link(7, 5), mergedDate: new Date(Date.now() + 5 * HOUR_MS) } };
  const { cloud, project, documents, left } = await partyWith({ a: seated, b: atFive({ tableno: 9 }) }, { resettime }, later);
  const after = async (hours: number) => {
    await cloud.runner.advance(project, hours * HOUR_MS);
    return left();
  };
  // Order a is served at hour 0 and b arrives at 2, so the job finds somebody at 3 and ends
  // nothing. Serving b at 4 starts a new wait: all is still there at 6 and gone by 8.
  documents.update('order/a', served);
  expect(await after(2)).toEqual({ ...everything, code: false });
  documents.update('order/b', { 'detail.tableno': 5 });
  expect(await after(2)).toEqual({ ...everything, code: false });
  documents.update('order/b', served);
  expect(await after(2)).toEqual({ ...everything, code: false });
  expect(await after(2)).toEqual(nothing);
  expect(documents.get('qrlink/t7')).toHaveProperty('mergeTableKey');
});

// What counts is how long after the opening they paid, and how long ago. Paying 5 minutes in keeps
// the buffet, 25 or 60 minutes in does not. Opened 100 and paid 90 minutes ago, it ends as well,
// since they have eaten by now. A timer begun after the payment also keeps it.
it.each([
  { guests: 'paid as they came in', opened: 40, timed: 20, before: paidEarlier, changes: served, left: everything },
  { guests: 'paid before it was opened', opened: 20, before: paidEarlier, changes: served, left: everything },
  { guests: 'paid as they came in, once the seats were done', opened: 5, before: doneAtOnce, changes: paidNow, left: everything },
  { guests: 'paid as they came in, which cleared the table', opened: 5, before: {}, changes: paidNow, left: everything },
  { guests: 'had been served when they paid', opened: 25, before: doneAtOnce, changes: paidNow, left: nothing },
  { guests: 'paid when they had eaten', opened: 90, before: paidEarlier, changes: served, left: nothing },
  { guests: 'paid as they came in, and have eaten', opened: 100, before: paidLongAgo, changes: served, left: nothing },
  { guests: 'paid elsewhere, and have cancelled a drink', opened: 40, before: {}, changes: { 'detail.state': -1 }, left: everything },
  {
    guests: 'have cancelled what staff had keyed in for them',
    opened: 40,
    before: { customerorder: false },
    changes: { 'detail.state': -1 },
    left: { ...everything, buffet: false },
  },
])(
  'keeps a buffet open for guests who $guests: $left.buffet, and for three hours at most',
  async ({ opened, timed = opened, before, changes, left: expected }) => {
    const buffet = {
      'list/cafe1/flexgroupcat/5': { open: true, openedDate: ago(opened) },
      'list/cafe1/tableTimer/5': { pax: 4, timerstart: Number(ago(timed)) },
    };
    const { cloud, project, documents, left } = await partyWith({ a: atFive(before) }, {}, buffet);
    documents.update('order/a', changes);
    await cloud.runner.idle();
    expect(left()).toEqual(expected);
    await cloud.runner.advance(project, 2 * HOUR_MS);
    expect(left()).toEqual(expected);
    // Four hours in all, past the three after which guests who order nothing count as gone.
    await cloud.runner.advance(project, 2 * HOUR_MS);
    expect(left()).toEqual(nothing);
  },
);

// Both merges are 13 hours old, past the 12 after which they are looked at. Order a, two hours
// old, shows guests at table 5; b, eight hours old, is too old for a party.
it('parts tables the next day that were put together for guests who never came, or have left a docket behind', async () => {
  const resettime = new Date(Date.now() + 10 * HOUR_MS).getUTCHours();
  const mergedDate = ago(13 * 60);
  const merges = { 'qrlink/t6': { ...link(6, 5), mergedDate }, 'qrlink/t7': { ...link(7, 8), mergedDate } };
  const { cloud, project, documents } = await partyWith({ a: atFive({}, 2), b: atFive({ tableno: 8 }, 8) }, { resettime }, merges);
  await cloud.runner.advance(project, HOUR_MS / 2);
  const merged = ['t6', 't7'].map(id => 'mergeTableKey' in documents.get<object>(`qrlink/${id}`)!);
  expect(merged).toEqual([true, false]);
});
