/*
 * Places orders, asks for table codes and reads back what a table has ordered, all in a simulated
 * cloud. Each test calls `cafe` for a project under a random name, so documents and spent limits
 * do not carry over from one test to the next. Bodies go through `request` into a function, or
 * straight into `acceptOrder` and `writeOrder`; then the test compares the answer, the stored
 * documents or what `refusalOf` makes of an error. The caller's time is a fixed noon handed in by
 * the test, while triggers and the expiry of limits follow the runner. Tests of triggers must
 * therefore wait for `runner.idle()` before they read.
 */
import { randomUUID } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import {
  checksPath,
  dateAfter,
  dateIn,
  DAY_MS,
  type DeliveryJob,
  type GroupCategory,
  HOUR_MS,
  type MenuItem,
  type Order,
  type OrderLine,
  type PaymentCheck,
  type Shop,
  type TableCell,
  wallClock,
} from '#records';
import { line, menuItem, order, shop } from '#testing/records';
import { Input } from '../../../input';
import { testCloud } from '../../../testing';
import { GeoPoint } from '../../documents';
import { checkPasscode } from '../../app/check-passcode';
import type { Context } from '../../function';
import { acceptOrder } from './accept-order';
import { writeOrder } from './create-order';
import { newOrder } from './new-order';
import { newOrderSupport } from './new-order-support';
import { tableOrders } from './table-orders';

/**
 * The shop stands here, and so do deliveries unless a case moves them, which makes their distance
 * zero. It is a plain map on purpose: the test of the drivers' job expects a `GeoPoint` to be made
 * from it.
 */
const vultureStreet = { latitude: -27.48, longitude: 153.01 };
const BRISBANE = { timeZoneId: 'Australia/Brisbane' };
/**
 * A Monday: 02:00 UTC is 12:00 in Brisbane and 10:00 in Perth. Opening hours, code renewals and
 * order dates below are chosen around this moment, so moving it changes the outcome of many cases.
 */
const NOON_IN_BRISBANE = new Date('2026-03-02T02:00:00Z');

/**
 * Sets up one approved shop with four dishes and hands back the means to order there. `settings`
 * are spread last over the shop's defaults, so a case can also take something away, as `position:
 * null` does.
 */
async function cafe(settings: Shop = {}) {
  const [{ firestore, runner }, project] = [await testCloud(), `test-${randomUUID()}`];
  const documents = firestore.project(project);
  documents.set('list/cafe1', shop({ members: ['staff'], position: { geohash: '', geopoint: vultureStreet }, ...settings }));
  documents.set('list/cafe1/menu/latte', menuItem());
  // Off sale by `menustatus`. The refusal tests expect it back by name in `gone`.
  documents.set('list/cafe1/menu/mocha', menuItem({ name: 'Mocha', menustatus: false }));
  // Its price of 0 is not a price: with `requirePrice`, a line that sends 0 as well is still
  // refused.
  documents.set('list/cafe1/menu/fish', menuItem({ name: 'Fish', requirePrice: true, price_pickup: 0 }));
  // A line for the bowl that chooses no protein is refused, because `requireSelection` is set.
  const protein = { name: 'Protein', multiselect: 2, requireSelection: true, items: [{ name: 'Tofu', addtionalcost: 3 }] };
  documents.set('list/cafe1/menu/bowl', menuItem({ name: 'Bowl', options: [protein] }));
  // Whoever has no `uid` is a guest, and `staff` is the one member of the shop. Defaults also
  // stand in for fields that are passed as undefined, so `place('4821')` further down, which hands
  // on `{ address: undefined }`, still comes from the address `cafe`.
  const context = ({ now = NOON_IN_BRISBANE, uid = '', phone = '', address = 'cafe' } = {}) => {
    const caller = uid ? { kind: 'user', uid, claims: phone && { phone_number: phone } } : { kind: 'guest' };
    return { ...runner.resources(project), now, address, caller } as Context;
  };
  return {
    documents,
    context,
    // Moves the runner's clock, by which limits expire. The `now` in a context stays where it was,
    // so a test can let an hour's allowance run out without changing the time at which its order
    // is judged.
    later: (minutes: number) => runner.advance(project, minutes * 60_000),
    stored: (id: string) => documents.get<Order>(`order/${id}`),
    post: (body: object, who?: Parameters<typeof context>[0]) => newOrderSupport.post?.(request(body), context(who)),
  };
}

/**
 * The trip through JSON gives a function what a device could really send: undefined fields vanish,
 * dates become strings, and one line that fills an array 300 times becomes 300 separate objects.
 * All requests get the id `a` unless the body names another, so a second one without a new id is a
 * repetition if the first was stored.
 */
const request = (body: object) => new Input(JSON.parse(JSON.stringify({ id: 'a', orderdata: order(), ...body })));

/**
 * One table that guests can order at, and two entries that look like tables but are refused: 20
 * for its type and 21 for its name.
 */
const gridSet = [
  { tblno: 12, name: 'Patio', ordertype: 'takeaway' },
  { tblno: 20, name: '', type: 'brick' },
  { tblno: 21, name: 'Uber' },
] as TableCell[];

/**
 * Indexed by weekday from Sunday, so `with(2, …)` changes Tuesday. `with` copies the array, which
 * matters because all tests share this one.
 */
const DAILY = Array<{ text: string }>(7).fill({ text: 'AM 7:00~PM 3:00' });
const strictlyUntil = (time: string): Shop => ({ strictopenhour: true, openhours: Array(7).fill({ text: `AM 7:00~${time}` }) });

/**
 * Undefined means that the attempt went through. An `OrderRefused` keeps its `refusal` in JSON; a
 * plain `Error` turns into `{}` there, so its message is returned instead. That is why some
 * expectations below are objects and others are strings. The trip through JSON also drops
 * undefined fields, so `toEqual` can compare whole refusals.
 */
async function refusalOf(attempt: () => unknown) {
  try {
    await attempt();
    return undefined;
  } catch (error) {
    return JSON.parse(JSON.stringify(error)).refusal ?? (error as Error).message;
  }
}

describe('newOrderSupport', () => {
  it('takes no payment, state, identity, name of an item or date from the request', async () => {
    const { post, stored } = await cafe();
    // Each field here is one that the function must replace or drop. The total of 0.01 becomes 4.5
    // from the menu, and the line breaks in the name become one space, so that it cannot pass for
    // a line of the order.
    const orderinfo = { uid: 'somebody', piid: 'x', pspRef: 'y', ordertotal: 0.01, customerorder: false, name: 'Bo\n\n1 x Latte' };
    await post({ orderdata: order({ paid: 'app-paid', state: 3, item: [line({ menukey: 'latte', menuname: 'Lobster' })], orderinfo }) });

    expect(stored('a')).toMatchObject({
      orderinfo: {
        paid: null,
        piid: null,
        uid: null,
        ordertotal: 4.5,
        customerorder: true,
        orderdate: expect.any(Date),
        name: 'Bo 1 x Latte',
      },
      detail: { state: 1, processdone: null, item: [{ menuname: 'Latte' }] },
    });
    // Checked apart from the others because it must be absent altogether, where `paid`, `piid` and
    // `uid` are stored as null.
    expect(stored('a')?.orderinfo).not.toHaveProperty('pspRef');
  });

  it('checks so many lines of one address at all shops together, whether they are right or not, and any number for staff', async () => {
    const { post, context } = await cafe();
    const large = (shopkey: string) => order({ shopkey, item: Array<OrderLine>(300).fill(line({ menuprice: 1 })) });
    // Spent without a shop, so that it counts for the address at all shops. What is left covers
    // the first two orders of 300 lines but not the third. Neither of the two is placed, one for
    // its price and one for its shop, yet both use up the allowance: `countOrder` runs before
    // `acceptOrder`.
    await context().limits.spend('writes', undefined, 'cafe', 2980);
    const refusals = [];
    for (const shopkey of ['cafe1', 'b', 'c']) refusals.push(await refusalOf(() => post({ id: randomUUID(), orderdata: large(shopkey) })));
    expect(refusals).toMatchObject([{ reason: 'changed' }, expect.stringContaining('no such shop'), expect.stringContaining('Too many')]);
    // The shop's tablets share the café's network with whoever has done that.
    expect(await refusalOf(() => post({ orderdata: large('cafe1') }, { uid: 'staff' }))).toBeUndefined();
  });

  it('has a hundred unpaid orders of one address cooked in ten minutes, large ones as several, while staff and all others order on', async () => {
    const { post } = await cafe();
    // A new id for each order is essential. With the same one, the second call would be answered
    // as a repetition before anything is counted, and the limit would not be reached.
    const place = (who?: { uid?: string; address?: string }, fields = {}) =>
      refusalOf(() => post({ id: randomUUID(), orderdata: order(fields) }, who));
    for (let count = 0; count < 100; count++) expect(await place()).toBeUndefined();
    expect([await place(), await place({ uid: 'staff' }), await place({ address: 'office' })]).toEqual([
      expect.stringContaining('Too many'),
      undefined,
      undefined,
    ]);
    // Ten lines of 30 make 300 dishes, with a note of 9000 characters. Four such orders pass and
    // the fifth does not, so against an allowance of 100 each must weigh more than 20 and at most
    // 25.
    const feast = { item: Array<OrderLine>(10).fill(line({ quantity: 30 })), orderinfo: { comment: 'No nuts. '.repeat(1000) } };
    for (let count = 0; count < 4; count++) expect(await place({ address: 'hall' }, feast)).toBeUndefined();
    expect(await place({ address: 'hall' }, feast)).toContain('Too many');
  });

  it('leaves the last of the disk to staff, and tells them', async () => {
    const { context, documents } = await cafe();
    // Both use the id `a`. Ann is refused and leaves nothing behind, so the staff order is a first
    // request and not a repetition of hers.
    const place = (uid: string) =>
      refusalOf(() => newOrderSupport.post?.(request({ id: 'a' }), { ...context({ uid }), hasRoom: () => false }));
    expect([await place('ann'), await place('staff')]).toEqual([{ reason: 'closed' }, undefined]);
    expect(documents.get('list/cafe1/checks/disk')).toMatchObject({ message: expect.stringContaining('nearly full') });
  });

  it('is written at once with half an emoji in it', async () => {
    const { post, stored } = await cafe();
    await post({ orderdata: order({ orderinfo: { name: 'Bo\ud83d' } }) });
    // The pattern accepts any single code unit after "Bo". It holds the function to storing the
    // order, not to what it makes of the unpaired half.
    expect(stored('a')?.orderinfo.name).toMatch(/^Bo.$/);
  });

  it('sells from a menu and layout that have gaps', async () => {
    const gap = null as never;
    // The gap comes before table 12, so finding the name "Patio" proves that the search goes on
    // past it.
    const { post, stored, documents } = await cafe({ gridSet: [gap, ...gridSet], newOrderedCate: [gap] });
    documents.update('list/cafe1/menu/latte', { options: [null] });
    await post({ orderdata: order({ tableno: 12, item: [line({ menukey: 'latte' })] }) });
    expect(stored('a')?.detail.tableName).toBe('Patio');
  });

  it.each([
    { what: 'a request', id: 'a', others: [] },
    { what: 'one whose id was taken at another shop', id: 'axx', others: ['a', 'ax'] },
  ])('answers a repetition of $what with the first result, whatever has changed since', async ({ id, others }) => {
    // With `a` and `ax` taken elsewhere, the first request moves on to `axx`, and the repetition
    // has to walk the same way to find it. The changes in between would show a second placing: the
    // state would fall back from 2, and an order for the deleted latte would be refused.
    const { post, stored, documents } = await cafe();
    for (const other of others) documents.set(`order/${other}`, order({ shopkey: 'elsewhere' }));
    await post({ useshortno: true });
    documents.update(`order/${id}`, { 'detail.state': 2 });
    documents.delete('list/cafe1/menu/latte');

    expect(await post({ useshortno: true })).toEqual({ id, shortno: 1 });
    expect(stored(id)?.detail.state).toBe(2);
  });

  // Traced through `drawShortNumber`: at 22:00 on 2 March an order for the 3rd draws 1 from that
  // day's count, kept in `ahead`. At 23:00 the 2nd has drawn nothing yet, so its first number is 1
  // too. With a reset at 4, 03:59 still belongs to the 2nd and gets 2. At 04:00 the 3rd begins,
  // finds the 1 drawn ahead, and gives 2.
  it("counts short numbers below 300, anew on each of the shop's business days, to which its orders belong", async () => {
    const { post, documents } = await cafe({ timeZoneId: 'Australia/Perth', resettime: 4 });
    const numberAt = async (time: string, orderdata = order()) =>
      ((await post({ id: randomUUID(), useshortno: true, orderdata }, { now: new Date(`${time}+08:00`) })) as Order['orderinfo']).shortno;
    const wanted = order({ orderinfo: { wantedAt: '2026-03-03T12:00' } });
    expect([await numberAt('2026-03-02T22:00', wanted), await numberAt('2026-03-02T23:00')]).toEqual([1, 1]);
    expect([await numberAt('2026-03-03T03:59'), await numberAt('2026-03-03T04:00')]).toEqual([2, 2]);

    // The counter stands for 3 March by now, so this replaces that day's last number. The next is
    // 299 % 299 + 1 = 1: the count wraps round and 300 is not reached.
    documents.update('server/shortNumbers/shops/cafe1', { last: 299 });
    expect(await numberAt('2026-03-03T12:00')).toBe(1);
  });

  it.each([
    { shop: { gridSet }, tableName: 'Patio', tableType: 'takeaway' },
    { shop: {}, tableName: null, tableType: undefined },
  ])(
    "takes a table's name, $tableName, and type from the layout, if there is one, and never from its guests",
    async ({ shop, ...table }) => {
      // The guest claims another name and type in both cases. Without a layout the name is stored
      // as null and the type is left out, so the claim does not slip through where there is
      // nothing to check it against.
      const { post, stored } = await cafe(shop);
      await post({ orderdata: order({ tableno: 12, detail: { tableName: ' Uber', tableType: 'delivery' } }) });
      const { tableno, tableName, tableType } = stored('a')!.detail;
      expect({ tableno, tableName, tableType }).toEqual({ tableno: 12, ...table });
    },
  );

  // The limit belongs to an address at a shop, and not to a table. The 59 wrong codes are
  // therefore spread over 19 tables, while another address can still order at table 12.
  it('judges sixty wrong table codes an hour from one address, asked about or sent with an order, and shuts out nobody elsewhere', async () => {
    const { post, context, documents, later } = await cafe({ setTableorderPassword: true });
    for (let table = 1; table < 20; table++) documents.set(`list/cafe1/tableOrder/${table}`, { pwd: '4821', earlier: ['1111'] });
    const ask = async (code: string, tableno = 12) =>
      (await checkPasscode.call?.(new Input({ shopkey: 'cafe1', tableno, code }), context())) as { ok: boolean };
    const place = (tblpwd: string, address?: string) =>
      refusalOf(() => post({ id: randomUUID(), orderdata: order({ tableno: 12 }), tblpwd }, { address }));
    // The earlier code and the empty one after this loop are answered with no, but do not count.
    // If they did, the tries would stand at 61 and the order with the right code below would be
    // turned away. As it is, `place('2')` is the sixtieth wrong try, and from then on even the
    // right code is refused.
    for (let wrong = 0; wrong < 59; wrong++) expect((await ask('1', 1 + (wrong % 19))).ok).toBe(false);
    // Phones still send an earlier code, and ask without one.
    for (const code of ['1111', '']) expect((await ask(code)).ok).toBe(false);
    expect([await place('4821'), await place('2'), await place('4821')]).toEqual([
      undefined,
      { reason: 'orderCode' },
      { reason: 'tooManyTries' },
    ]);
    expect(await place('4821', 'phone')).toBeUndefined();
    await later(60);
    expect(await place('4821')).toBeUndefined();
  });

  it('lets guests who have entered their code order on while somebody on their Wi-Fi guesses codes, but not guess those of the next party', async () => {
    const { post, context, documents } = await cafe({ setTableorderPassword: true });
    const sinceNoon = (minutes: number) => new Date(Number(NOON_IN_BRISBANE) + minutes * 60_000);
    documents.set('list/cafe1/tableOrder/12', { pwd: '4821', renewedDate: sinceNoon(-30) });
    const ask = async (code: string, pass = '') =>
      (await checkPasscode.call?.(new Input({ shopkey: 'cafe1', tableno: 12, code, pass }), context())) as { ok: boolean; pass: string };
    // Entering the right code gives a pass, which later stands for having known it. The next line
    // uses up the address's wrong tries, so from there on whatever gets through does so by the
    // pass.
    const { pass } = await ask('4821');
    await context().limits.spend('wrong table codes', 'cafe1', 'cafe', 60);
    // No pass, an invented one, and a real one short of its last character. None of them lifts the
    // limit, although the code sent along is right.
    for (const other of ['', '9e15.1', pass.replace(/.$/, '')]) await expect(ask('4821', other)).rejects.toThrow('Too many');
    const place = () => refusalOf(() => post({ id: randomUUID(), orderdata: order({ tableno: 12 }), tblpwd: '4821', pass }));
    expect(await place()).toBeUndefined();
    // Once the table has been served, passes from up to that moment no longer lift the limit, even
    // one given at the very same time. The order then meets the used-up tries like a stranger's.
    documents.update('list/cafe1/tableOrder/12', { servedDate: sinceNoon(0) });
    expect(await place()).toEqual({ reason: 'tooManyTries' });
  });

  // Table 12 accepts its own code, that of table 13, which is merged into it, and the one listed
  // in `movedHere`. Merging works in one direction: 12's code does not open 13. Table 14 stands
  // alone, so its code is wrong at 12.
  it('takes the codes of all tables that are put together, and those of guests who have moved there', async () => {
    const { context, documents } = await cafe({ setTableorderPassword: true });
    documents.set('list/cafe1/tableOrder/12', { pwd: '1112', movedHere: ['1111'] });
    documents.set('list/cafe1/tableOrder/13', { pwd: '1113' });
    documents.set('list/cafe1/tableOrder/14', { pwd: '1114' });
    documents.set('qrlink/t13', { shopkey: 'cafe1', do: '13', mergeTableNo: '12' });
    documents.set('qrlink/t14', { shopkey: 'cafe1', do: '14' });
    const ask = (tableno: number, code: string) => checkPasscode.call?.(new Input({ shopkey: 'cafe1', tableno, code }), context());
    for (let guest = 0; guest < 6; guest++)
      expect(await Promise.all(['1111', '1112', '1113'].map(code => ask(12, code)))).toMatchObject(Array(3).fill({ ok: true }));
    expect([await ask(12, '1114'), await ask(13, '1112')]).toEqual([{ ok: false }, { ok: false }]);
  });

  it('counts unpaid orders by the table where it has a code, so that a full restaurant behind one address orders on', async () => {
    const { post, context, documents } = await cafe({ setTableorderPassword: true });
    for (const table of [12, 13]) documents.set(`list/cafe1/tableOrder/${table}`, { pwd: '4821' });
    // Spent under the table's name and not the address's. Both orders come from the same address,
    // so only a count by table lets table 13 through.
    await context().limits.spend('unpaid orders', 'cafe1', 'table 12', 100);
    const place = (tableno: number) => refusalOf(() => post({ id: randomUUID(), orderdata: order({ tableno }), tblpwd: '4821' }));
    expect([await place(12), await place(13)]).toEqual([expect.stringContaining('Too many'), undefined]);
  });

  // `qrkey` is the code that the request names and `ofLine` the one on its dish; either can open
  // the table. The code `ended` is not among the stored links, and shows that a dish with an
  // outdated code does no harm when the request itself names a valid one.
  it.each([
    ['a code', 't12', undefined, true],
    ['a new code, with dishes from under the old one', 't12', 'ended', true],
    ["its device's own order, whose lines name the code", undefined, 't12', true],
    ['the code of a table that is merged into it', 't7', undefined, true],
    ['the code of the table from which staff have moved its guests', 't5', undefined, true],
    ["its neighbours' code", 't13', undefined, false],
    ["another shop's code", 'bar12', undefined, false],
    ['no code', undefined, undefined, false],
  ])('where only a code opens a table, takes an order by %s: %s, %s, %s', async (_, qrkey, ofLine, isTaken) => {
    const { post, documents } = await cafe({ POS_options: { blockTableOrderUrl: true } });
    const links = {
      t12: { do: '12' },
      t13: { do: '13' },
      t5: { do: '5' },
      t7: { do: '7', mergeTableNo: '12' },
      bar12: { shopkey: 'bar', do: '12' },
    };
    for (const [id, link] of Object.entries(links)) documents.set(`qrlink/${id}`, { shopkey: 'cafe1', ...link });
    // Both stored orders stand at table 12 with a code from elsewhere. The one with t5 has been
    // moved, by `tableMoveCount`, and so vouches for that code. The one with t13 has not, so a
    // neighbour's code gains nothing from an order that merely carries it.
    const ordered = (qrkey: string, tableMoveCount = 0) =>
      order({ tableno: 12, orderdate: NOON_IN_BRISBANE as never, item: [line({ qrkey })], detail: { tableMoveCount } });
    documents.set('order/moved', ordered('t5', 1));
    documents.set('order/present', ordered('t13'));
    const orderdata = order({ tableno: 12, item: [line({ menukey: 'latte', qrkey: ofLine })] });
    expect(await refusalOf(() => post({ orderdata, qrkey }))).toEqual(isTaken ? undefined : { reason: 'table' });
  });

  // `lastMove` is the latest move that the phone knows of. With 0, the move at noon is news to it,
  // and its order follows the party to 12. A phone that already knows of the noon move belongs to
  // new guests at 5. A phone that sends no `lastMove` stays at 5, and so does the order after a
  // move of the day before.
  it.each([
    { phone: 'has not heard that its party was moved', lastMove: 0, tableno: 12 },
    { phone: 'came after the move', lastMove: Number(NOON_IN_BRISBANE), tableno: 5 },
    { phone: 'has heard nothing of its table', lastMove: undefined, tableno: 5 },
    { phone: 'was there yesterday', lastMove: 0, movedDate: new Date(Number(NOON_IN_BRISBANE) - DAY_MS), tableno: 5 },
  ])('of a guest whose phone $phone goes to table $tableno', async ({ lastMove, movedDate = NOON_IN_BRISBANE, tableno }) => {
    const { post, stored, documents } = await cafe({ POS_options: { blockTableOrderUrl: true } });
    documents.set('qrlink/t5', { shopkey: 'cafe1', do: '5' });
    documents.set('list/cafe1/tableMoves/5', { from: 5, to: 12, movedDate });
    await post({ orderdata: order({ tableno: 5 }), qrkey: 't5', lastMove });
    expect(stored('a')?.detail.tableno).toBe(tableno);
  });

  const latte = { menuname: 'Latte', total: 4.5 };
  // With the reason `changed`, `entry` holds the cart as the shop would sell it now: a latte sent
  // at 1 comes back with a total of 4.5. Items that cannot be sold are left out of it and named in
  // `gone`, so a latte and a mocha come back as one latte and `['Mocha']`.
  it.each<[string, Shop, object, unknown]>([
    ['a price that is not the menu’s', {}, { item: [line({ menuprice: 1 })] }, { reason: 'changed', entry: { item: [latte] }, gone: [] }],
    ['an item that is off sale', {}, { item: [line(), line({ menuname: 'Mocha' })] }, { entry: { item: [latte] }, gone: ['Mocha'] }],
    ['an item that never was', {}, { item: [line({ menuname: 'Refund', menuprice: -4 })] }, { entry: { item: [] }, gone: ['Refund'] }],
    ['an item that has no price yet', {}, { item: [line({ menuname: 'Fish', menuprice: 0 })] }, { gone: ['Fish'] }],
    ['a surcharge that was not shown', { surcharge: 10 }, {}, { reason: 'changed', entry: { surcharge: 10 } }],
    ['an order type that the shop does not take', { takeawayable: false }, {}, { reason: 'orderType' }],
    ['a wrong table code', { setTableorderPassword: true }, { tableno: 12 }, { reason: 'orderCode' }],
    ['a table without a code', { setTableorderPassword: true }, { tableno: 13 }, { reason: 'orderCode' }],
    ['a table that is not in the layout', { gridSet }, { tableno: 1.5e6 }, { reason: 'table' }],
    ['a wall for a table', { gridSet }, { tableno: 20 }, { reason: 'table' }],
    ['the marketplace’s table', { gridSet }, { tableno: 21 }, { reason: 'table' }],
    ['a delivery to nowhere', {}, { pickup: 'delivery' }, { reason: 'address' }],
    ['a shop that is not approved', { status: 0 }, {}, { reason: 'closed' }],
    ['a table of a shop that is not approved', { status: 0 }, { tableno: 12 }, { reason: 'closed' }],
    ['a table of a shop that is closed for now', { status: 1 }, { tableno: 12 }, { reason: 'closed' }],
    ['a shop outside its strict hours', strictlyUntil('AM 11:30'), {}, { reason: 'closed' }],
    ['dining in from outside, where that is not allowed', { dineinOnlyInShop: true }, { pickup: 'dinein' }, { reason: 'orderType' }],
    ['paying later at a card-only shop', { shopPayable: false }, {}, { reason: 'cardOnly' }],
    [
      'paying later at a card-only table',
      { gridSet: [{ tblno: 0, apppayRequired: true } as TableCell] },
      { tableno: 0 },
      { reason: 'cardOnly' },
    ],
    ['an item without its required choice', {}, { item: [line({ menuname: 'Bowl' })] }, { gone: ['Bowl'] }],
    ['a negative quantity', {}, { item: [line(), line({ quantity: -1 })] }, expect.stringContaining('quantity')],
    ['a part of one', {}, { item: [line({ quantity: 1.5 })] }, expect.stringContaining('quantity')],
  ])('refuses %s', async (_, settings, fields, refusal) => {
    const { post, stored, documents } = await cafe(settings);
    // All cases send the code 1111, which is wrong for table 12, while table 13 has no code
    // stored. It matters only to the cases that switch table codes on; the rest must be refused
    // for their own reason.
    documents.set('list/cafe1/tableOrder/12', { pwd: '4821' });
    // Wrapped in arrays because some refusals are strings, which `toMatchObject` does not accept
    // by themselves.
    expect([await refusalOf(() => post({ orderdata: order(fields), tblpwd: '1111' }))]).toMatchObject([refusal]);
    expect(stored('a')).toBeUndefined();
  });

  // At noon, a wanted time 15 minutes ago is still taken and one an hour ago is not. Hours that
  // end at 2:00 in the morning run on into the next date, so 01:30 on the 3rd belongs to Monday's
  // opening and 02:30 falls outside.
  it.each([
    ['PM 1:00', '2026-03-02T14:00', 'pickupTime'],
    ['PM 1:00', '2026-03-02T12:30', undefined],
    ['PM 1:00', '2026-03-02T11:00', 'timePassed'],
    // The guest had to look for his card.
    ['PM 1:00', '2026-03-02T11:45', undefined],
    ['AM 2:00', '2026-03-03T01:30', undefined],
    ['AM 2:00', '2026-03-03T02:30', 'pickupTime'],
  ])('open until %s, takes an order for %s unless %s', async (closing, wantedAt, reason) => {
    // Switched off to show that the wanted time is held to the opening hours even where they are
    // not strict.
    const { post } = await cafe({ ...strictlyUntil(closing), strictopenhour: false });
    expect((await refusalOf(() => post({ orderdata: order({ orderinfo: { wantedAt } }) })))?.reason).toBe(reason);
  });

  it('is told in one message whom it has closed for, first of what is paid', async () => {
    const [{ post, documents }, { runner }] = await Promise.all([cafe(), testCloud()]);
    // Reckoned from today's real date and not from the fixed noon, since the runner, not the test,
    // gives the trigger its time. Tomorrow makes it a later day, which is what the trigger looks
    // for.
    const wantedAt = `${dateAfter(dateIn(BRISBANE, new Date()), 1)}T12:00`;
    const wanted = (orderno: number, pickup?: 'dinein') => order({ orderno: `${orderno}`, pickup, orderinfo: { wantedAt } });
    for (let count = 0; count < 29; count++) await post({ id: `${count}`, orderdata: wanted(700_000 + count) });
    // Staff have keyed it in.
    documents.set('order/staff', wanted(700_029, 'dinein'));
    // Thirty orders are waiting and two of them are charged. Those two are named first; of the 28
    // unpaid ones 20 are named, which leaves the "and 8 more" of the expected wording.
    for (const id of [8, 9]) documents.update(`order/${id}`, { 'orderinfo.charged': { amount: 4.5, refunded: 0 } });
    // State 0 is `done`. The order must still be named, with a remark, as a shop may mark orders
    // as done when they come in.
    documents.update('order/9', { 'detail.state': 0 });
    documents.update('list/cafe1', { status: 1 });
    await runner.idle();
    const told = documents.list<PaymentCheck>({ collection: checksPath('cafe1') }).map(({ data }) => data.message);
    const wording =
      /: #700008 on \w+ \d+ \w+, 12:00 pm \(ordered on \w+\), #700009 .* \(ordered on \w+, marked as done\), .* and 8 more\. /;
    expect(told).toEqual([expect.stringMatching(wording)]);
  });

  // Both pick-ups are at noon, 700001 on a Tuesday and 700002 on a Wednesday. Closing at 1:00 pm
  // on Tuesday changes the hours, and so gets past the trigger's first check, but misses neither
  // of them.
  it.each([
    { closes: 'for now', changes: { status: 1 }, told: ['700001', '700002'] },
    { closes: 'on Tuesdays', changes: { openhours: DAILY.with(2, { text: 'Closed' }) }, told: ['700001'] },
    { closes: 'on all days', changes: { openhours: DAILY.map(() => ({ text: 'Closed' })) }, told: ['700001', '700002'] },
    { closes: 'earlier, but after them', changes: { openhours: DAILY.with(2, { text: 'AM 7:00~PM 1:00' }) }, told: [] },
  ])('is told at once which pick-ups it misses when it closes $closes', async ({ changes, told }) => {
    const [{ documents }, { runner }] = await Promise.all([cafe({ openhours: DAILY }), testCloud()]);
    // The coming Tuesday and Wednesday.
    const today = dateIn(BRISBANE, new Date());
    for (const day of [1, 2]) {
      // Gives 1 to 7 days, so that no pick-up falls on today. On a Monday, day 1 gives (1 + 7 - 1)
      // % 7 + 1 = 1, which is tomorrow. On a Tuesday it gives (1 + 7 - 2) % 7 + 1 = 7, the Tuesday
      // after.
      const ahead = ((day + 7 - wallClock(`${today}T00:00`).weekday) % 7) + 1;
      // Stored directly and with the real time as its order date: the trigger compares the day of
      // ordering with the day wanted, so the two must come from the same calendar.
      const { orderinfo, ...placed } = order({ orderno: `70000${day}`, orderinfo: { wantedAt: `${dateAfter(today, ahead)}T12:00` } });
      documents.set(`order/${day}`, { ...placed, orderinfo: { ...orderinfo, orderdate: new Date() } });
    }
    documents.update('list/cafe1', changes);
    await runner.idle();
    const messages = documents.list<PaymentCheck>({ collection: checksPath('cafe1') }).map(({ data }) => data.message);
    expect(new Set(messages.flatMap(text => text.match(/7\d{5}/g)))).toEqual(new Set(told));
  });

  // Two lattes come to 9.00 and fall short of the minimum, while three at 13.50 pass it and let
  // the later checks speak. The far address lies 0.07 degrees south, nearly 8 km. All four are
  // sent by staff, whose other orders may be paid later, but not a delivery.
  it.each([
    ['a small one, also for staff', {}, {}, 2, 'minimum'],
    ['one to the next town', {}, { latitude: -27.55 }, 3, 'distance'],
    ['one from nobody knows where', { position: null as never }, {}, 3, 'distance'],
    ['one that no card pays, also for staff', {}, {}, 3, 'cardOnly'],
  ])('refuses a delivery: %s', async (_, settings, elsewhere, quantity, reason) => {
    const { post } = await cafe(settings);
    const orderdata = order({ pickup: 'delivery', item: [line({ quantity })] });
    const delivery = { address: '1 Vulture St', ...vultureStreet, ...elsewhere };
    expect(await refusalOf(() => post({ orderdata, delivery }, { uid: 'staff' }))).toEqual({ reason });
  });

  // The counterparts of the refusals above. Strict closing at 11:55 is five minutes past and still
  // accepted, where 11:30 was not. A shop with status 5 sells to its tables, and staff may order
  // even while it is closed for now.
  it.each<[string, Shop, object, string?]>([
    ['a table of a shop that takes no orders online', { status: 5 }, { tableno: 12 }],
    ['an order just after strict closing time', strictlyUntil('AM 11:55'), {}],
    ['an order at a shop with neither way to pay', { appPayable: false, shopPayable: false }, {}],
    ['whatever the shop’s own people order', { status: 1, shopPayable: false }, {}, 'staff'],
  ])('takes %s', async (_, settings, fields, uid) => {
    const { post } = await cafe(settings);
    expect(await post({ orderdata: order(fields) }, { uid })).toMatchObject({ id: 'a' });
  });

  it.each([
    ['within the window on the shop’s clock', '15:30', undefined],
    ['a moment after its end', '16:05', undefined],
    ['long after its end', '16:30', 'changed'],
    ['when only the cloud’s own clock is within it', '13:30', 'changed'],
  ])('judges a happy-hour price %s', async (_, timeInPerth, reason) => {
    // A rate of 20 takes a fifth off 4.50, which gives the 3.60 that is sent. Outside the window
    // the same price counts as changed. For the last case, 13:30 in Perth is 15:30 in Brisbane, so
    // the wrong time zone would let the price through.
    const { post } = await cafe({
      timeZoneId: 'Australia/Perth',
      newOrderedCate: [{ name: 'Hot Drinks', slug: 'hotdrinks', limit: 'Happy' }],
      limittime: [{ label: 'Happy', text: 'PM 3:00~PM 4:00', rate: 20 }],
    });
    const orderdata = order({ item: [line({ menuprice: 3.6 })] });
    expect((await refusalOf(() => post({ orderdata }, { now: new Date(`2026-03-02T${timeInPerth}+08:00`) })))?.reason).toBe(reason);
  });
});

describe('what a customer sends', () => {
  it('is not looked up, however dear that would be, in a menu that somebody has made for it', async () => {
    const { documents, post } = await cafe();
    // With 300 lines, looking through 5000 choices for each would take 1.5 million steps. The
    // order has to be refused for its size before that work is done.
    const items = Array.from({ length: 5000 }, (_, at) => ({ name: `Choice ${at}` }));
    documents.set('list/cafe1/menu/latte', menuItem({ options: [{ name: 'Endless', items }] }));
    const orderdata = order({ tableno: 12, item: Array(300).fill(line()) });
    expect(await refusalOf(() => post({ orderdata }))).toBe('The order is too large.');
  });

  it('may be sixty set menus, each with copies of the options of eighty dishes', async () => {
    const { documents, post } = await cafe();
    const choices = (count: number, options?: object[]) =>
      Array.from({ length: count }, (_, at) => ({ name: `Choice number ${at}`, options }));
    // Big, but a real menu can be like this: 60 lines × 80 dishes × 60 side choices are 288,000.
    // Together with the test above, it keeps the limit from being set so low that honest orders
    // fail.
    const items = choices(80, [{ name: 'Side', items: choices(60) }]);
    documents.set('list/cafe1/menu/latte', menuItem({ options: [{ name: 'Main', existingmenu: true, items }] } as Partial<MenuItem>));
    expect(await post({ orderdata: order({ tableno: 12, item: Array(60).fill(line()) }) })).toMatchObject({ id: 'a' });
  });

  it('is never so much that staff could not confirm, pay or cancel the order', async () => {
    const { post, documents } = await cafe();
    // The request itself is small. The long name comes from the menu, at three bytes a character
    // in UTF-8: 300 lines × 300 characters are 270,000 bytes. So the size must be judged on the
    // order as it would be stored, and not as it was sent.
    documents.set('list/cafe1/menu/latte', menuItem({ name_kitchen: '라'.repeat(300) }));
    expect(await refusalOf(() => post({ orderdata: order({ item: Array(300).fill(line()) }) }))).toBe('The order is too large.');
  });

  // Characters alone do not decide. The large orders in the test of unpaid orders carry 9000
  // characters of ordinary text and are accepted, while 9000 line breaks are refused here. The
  // notes of all lines count together too: 20 of 2000 characters each are too much.
  it.each([
    { comment: '\n'.repeat(9000) },
    { name: '\n'.repeat(999), contact: '\n'.repeat(99) },
    { item: Array(20).fill(line({ comment: 'x'.repeat(2000) })) },
    { comment: '㍇'.repeat(9000) },
  ])('does not empty the roll of paper (%#)', async ({ item, ...info }) => {
    const { post } = await cafe();
    expect(await refusalOf(() => post({ orderdata: order({ item, orderinfo: info }) }))).toBe('The notes are too long.');
  });

  it('words nothing that a till asks its card terminal', async () => {
    const { post } = await cafe();
    // In a query string, this id would end at the `&` and bring in a parameter of its own.
    expect(await refusalOf(() => post({ id: 'a&store=b' }))).toContain('letters');
  });

  it('is not trusted for being signed in', async () => {
    const { post } = await cafe();
    const orderdata = order({ item: [line({ menuprice: 1 })] });
    expect((await refusalOf(() => post({ orderdata }, { uid: 'casey' })))?.reason).toBe('changed');
  });

  it('is not trusted because staff order it, out of the cart that the table shares', async () => {
    const { post } = await cafe();
    const orderdata = order({ tableno: 12, item: [line({ menukey: 'latte', menuprice: 0.01 })] });
    // Naming a share is what costs staff their free hand with prices, even though no share `guest`
    // is stored. The refusal shows the menu's 4.5, so prices are checked before the cart is
    // compared. Without `handovers`, the same line at 0.01 stands.
    const refusal = await refusalOf(() => post({ orderdata, handovers: ['guest'] }, { uid: 'staff' }));
    expect(refusal).toMatchObject({ reason: 'changed', entry: { item: [{ menuprice: 4.5 }] } });
    expect(await refusalOf(() => post({ orderdata }, { uid: 'staff' }))).toBeUndefined();
  });

  it("takes the lines out of the table's shared cart, and has no other", async () => {
    const { post, documents } = await cafe();
    const [cart, item] = ['list/cafe1/tableOrder/12', [line({ menukey: 'latte', num: 2 })]];
    documents.set(`${cart}/item/a`, { orderitem: item });
    // Sends one copy of the line for each share. For `a` and `b` that makes two, while the cart
    // holds only `a`; the counts differ, and the refusal returns the one line that is left.
    const place = (id: string, ...handovers: string[]) =>
      refusalOf(() => post({ id, orderdata: order({ tableno: 12, item: handovers.flatMap(() => item) }), handovers }));
    // The second guest has taken his own back.
    expect(await place('1', 'a', 'b')).toMatchObject({ reason: 'changed', entry: { item: { length: 1 } } });
    expect(await place('2', 'a')).toBeUndefined();
    // The share has moved in the same transaction from `item` to `ordered`, where `lines` keeps
    // the `num` of each line. The third order then finds nothing to take, and gets an empty cart
    // back.
    expect([documents.get(`${cart}/item/a`), documents.get(`${cart}/ordered/a`)]).toEqual([undefined, { orderkey: '2', lines: [2] }]);
    expect(await place('3', 'a')).toMatchObject({ reason: 'changed', entry: { item: [] } });
  });

  it("is priced for the guests that the shop has counted at the table, not for the customer's own count", async () => {
    const { post, documents } = await cafe();
    documents.update('list/cafe1/menu/latte', { optionsByPax: [{ paxArr: [6], price: 10 }] });
    // The shop's count of 6 decides, and adds 10 to the latte's 4.50. The customer's two claims of
    // 1 would have kept the total at 4.50 and do not count.
    documents.set('list/cafe1/tableTimer/12', { pax: 6 });
    const orderdata = order({ tableno: 12, item: [line({ appliedPax: 1 })], orderinfo: { pax: 1 } });
    expect(await refusalOf(() => post({ orderdata }))).toMatchObject({ reason: 'changed', entry: { item: [{ total: 14.5 }] } });
  });

  it.each([
    { table: 'whose buffet is on', documents: { 'list/cafe1/flexgroupcat/12': { open: true } } },
    {
      table: 'whose buffet was for earlier guests',
      documents: { 'list/cafe1/flexgroupcat/12': { open: true, openedDate: new Date(Number(NOON_IN_BRISBANE) - 13 * HOUR_MS) } },
      gone: ['Latte'],
    },
    { table: 'whose buffet is off again', documents: { 'list/cafe1/flexgroupcat/13': { open: true } }, gone: ['Latte'] },
    { table: 'whose code shows it', documents: { 'qrlink/t': { shopkey: 'cafe1', do: '12', specificCategoryToDisplay: 'Hot Drinks' } } },
    {
      table: 'whose code shows only others',
      documents: { 'qrlink/t': { shopkey: 'cafe1', do: '12', specificCategoryToDisplay: 'Cakes' } },
      gone: ['Latte'],
    },
    {
      table: 'into which one whose code shows it is merged',
      documents: { 'qrlink/t': { shopkey: 'cafe1', do: '7', mergeTableNo: '12', specificCategoryToDisplay: 'Hot Drinks' } },
    },
  ])('holds a buffet dish for a table $table (gone: $gone)', async ({ documents: prepared, gone }) => {
    // `flexGroupCat` makes it a buffet group, whose dishes are held back unless something opens
    // them for the table: a running buffet, or a code that shows the category. Thirteen hours
    // before noon is late on the evening before, so that buffet belongs to earlier guests.
    const group = { name: 'Buffet', slug: 'buffet', flexGroupCat: true };
    const newOrderedCate = [{ name: 'Hot Drinks', slug: 'hotdrinks', groupCate: [group] }];
    const { post, documents } = await cafe({ groupfunc_client: true, groupCategories: [group], newOrderedCate });
    for (const [path, data] of Object.entries(prepared)) documents.set(path, data);
    expect((await refusalOf(() => post({ orderdata: order({ tableno: 12 }) })))?.gone).toEqual(gone);
  });

  it.each([
    { groups: 'one that customers see', groupCate: [{ slug: 'staff' }, { slug: 'drinks' }], gone: undefined },
    { groups: 'only hidden ones', groupCate: [{ slug: 'staff' }], gone: ['Latte'] },
    { groups: 'hidden ones and the buffet', groupCate: [{ slug: 'staff' }, { slug: 'buffet' }], gone: ['Latte'] },
  ])('is from a category in $groups (gone: $gone)', async ({ groupCate, gone }) => {
    // One visible group among a category's groups is enough to sell its dishes. A buffet group
    // does not count as visible here, since nothing has opened a buffet at table 12.
    const groupCategories = [
      { name: 'Staff', slug: 'staff', hide: true },
      { name: 'Drinks', slug: 'drinks' },
      { name: 'Buffet', slug: 'buffet', flexGroupCat: true },
    ];
    const newOrderedCate = [{ name: 'Hot Drinks', slug: 'hotdrinks', groupCate: groupCate as GroupCategory[] }];
    const { post } = await cafe({ groupfunc_client: true, groupCategories, newOrderedCate });
    expect((await refusalOf(() => post({ orderdata: order({ tableno: 12 }) })))?.gone).toEqual(gone);
  });

  it.each([
    {
      code: 'the scanned one does not show',
      link: { displayCategory: [{ category: 'Cold Drinks', slug: 'colddrinks' }] },
      gone: ['Latte'],
    },
    { code: 'the scanned one shows', link: { displayCategory: [{ category: 'Hot Drinks', slug: 'hotdrinks' }] } },
    { code: 'the scanned one shows alone', link: { specificCategoryToDisplay: 'Cakes, Hot Drinks' } },
    { code: 'only another one shows', scanned: 'other', link: { specificCategoryToDisplay: 'Hot Drinks' }, gone: ['Latte'] },
    { code: "the table's shows", scanned: undefined, tableno: 12, link: { do: '12', specificCategoryToDisplay: 'Hot Drinks' } },
  ])('is from a hidden category only by a code that shows it: $code (gone: $gone)', async ({ link, gone, tableno, ...guest }) => {
    const { post, documents } = await cafe({ newOrderedCate: [{ name: 'Hot Drinks', slug: 'hotdrinks', visible: false }] });
    documents.set('qrlink/t', { shopkey: 'cafe1', do: 'takeaway', ...link });
    // Asks whether the case has the field at all, because undefined has a meaning of its own: no
    // code was scanned, and the table's link must do. Cases without the field scan `t`.
    const qrkey = 'scanned' in guest ? guest.scanned : 't';
    const orderdata = order({ tableno, item: [line({ menukey: 'latte', qrkey })] });
    expect((await refusalOf(() => post({ orderdata })))?.gone).toEqual(gone);
    // Staff may order from the hidden category without a code. The new id keeps this from being
    // answered as a repetition of the guest's order.
    expect(await refusalOf(() => post({ id: 'b' }, { uid: 'staff' }))).toBeUndefined();
  });
});

describe('an order that a card pays', () => {
  it('is refused when the total is not the one shown', async () => {
    const { context } = await cafe({ customer_options: { addProcessingFee: true } });
    // Calls `acceptOrder` directly, since `newOrderSupport` passes `byCard: false`. The fee lifts
    // 4.50 to 4.73. What was shown is given in cents and the total in whole units, so 473 has to
    // match 4.73.
    const accept = (shownCents: number) => acceptOrder(request({}), context(), { byCard: true, shownCents });
    expect((await refusalOf(() => accept(450))).reason).toBe('changed');
    expect((await accept(473)).total).toBe(4.73);
  });

  it('is written together with a paid job that drivers can find', async () => {
    const { context, documents } = await cafe();
    const delivery = { address: '1 Vulture St', ...vultureStreet };
    const orderdata = order({ pickup: 'delivery', item: [line({ quantity: 3 })] });
    const accept = () => acceptOrder(request({ orderdata, delivery }), context({ uid: 'casey' }), { byCard: true });
    const at = (latitude: number) => ({ geohash: '', geopoint: new GeoPoint(latitude, vultureStreet.longitude) });
    // Each driver stored before the first attempt fails in one point: one is some 8 km away, one
    // was last heard of an hour ago, one bears a time an hour ahead, and four have no usable
    // position. The malformed ones must be passed over without an exception, which would show as a
    // message instead of the reason `driver`.
    const driver = { ondrive: true, position: at(vultureStreet.latitude), lastupdate: NOON_IN_BRISBANE };
    documents.set('driver/far', { ...driver, position: at(-27.555) });
    for (const hours of [-1, 1])
      documents.set(`driver/${hours}`, { ...driver, lastupdate: new Date(NOON_IN_BRISBANE.getTime() + hours * HOUR_MS) });
    for (const [id, position] of [null, 'x', { a: 1 }, { geopoint: {} }].entries())
      documents.set(`driver/odd${id}`, { ...driver, position });
    expect(await refusalOf(accept)).toEqual({ reason: 'driver' });
    documents.set('driver/near', driver);
    const accepted = await accept();
    // `paid` arrives in the `marks`, after the order was accepted. `writeOrder` copies it to the
    // job as well, so the two cannot disagree. The transaction is needed because the order and its
    // job have to be written together.
    await context().documents.transaction(transaction => writeOrder(transaction, accepted, NOON_IN_BRISBANE, { paid: 'app-paid' }));

    const job = documents.get<DeliveryJob>('delivery/a');
    expect(job?.customer).toEqual({ uid: 'casey', address: '1 Vulture St' });
    expect(job).toMatchObject({
      status: 9,
      paid: 'app-paid',
      customer_position: { geohash: expect.stringMatching(/^r7h.{6}$/), geopoint: { latitude: -27.48 } },
      // The shop has stored a map of numbers, and the access rules measure only from points.
      shop_position: { geopoint: expect.any(GeoPoint) },
      order: { orderkey: 'a', deliveryfee: 5 },
    });
  });
});

describe('newOrder', () => {
  const typed: OrderLine = line({ menukey: null, menuname: 'Corkage', menuprice: 8, quickmenu: true });
  // The claimed total of 1 must give way to 8, the price of the typed line. `autoshortno` draws
  // the number, as the request does not ask for one with `useshortno`.
  const paidAtCounter = order({ state: 0, paid: 'paid', item: [typed], orderinfo: { autoshortno: true, ordertotal: 1 } });
  // The mark for the server's time arrives as a plain map after JSON, and has to be stored as the
  // moment of the request.
  const sent = request({
    orderdata: { ...paidAtCounter, orderinfo: { ...paidAtCounter.orderinfo, paydate: { _methodName: 'serverTimestamp' } } },
  });

  it("keeps the staff's own lines and payment, and gives dates and number", async () => {
    const { context, stored } = await cafe();
    expect(await newOrder.call?.(sent, context({ uid: 'staff' }))).toEqual({ id: 'a', shortno: 1 });
    expect(stored('a')).toMatchObject({
      orderinfo: { paid: 'paid', ordertotal: 8, orderdate: expect.any(Date), paydate: NOON_IN_BRISBANE },
      detail: { state: 0, item: [typed] },
    });
  });

  // All of these start from an order that is accepted with `paid: 'paid'`, so the added field
  // alone causes the refusal. `storeSideFee: false` shows that the presence of such a mark counts
  // and not its value. The uid is refused for belonging to somebody other than the caller.
  it.each([
    { paid: 'app-paid' },
    { piid: 'x##y##BA1' },
    { pspRef: 'x' },
    { storeSideFee: false },
    { shoptip: { amount: 9, paid: true } },
    { uid: 'casey' },
  ])('refuses %j', async orderinfo => {
    const { context, stored } = await cafe();
    const claiming = request({ orderdata: { ...paidAtCounter, orderinfo: { ...paidAtCounter.orderinfo, ...orderinfo } } });
    await expect(newOrder.call?.(claiming, context({ uid: 'staff' }))).rejects.toThrow('marks');
    expect(stored('a')).toBeUndefined();
  });

  it.each([
    { item: [line({ menuprice: -5 })] },
    { item: [line({ selectedPlate: { key: 'a', name: 'A', price: -5, color: '' } })] },
    { orderinfo: { surcharge: -50 } },
  ])('takes nothing off the price by %j', async fields => {
    const { context, stored } = await cafe();
    await expect(newOrder.call?.(request({ orderdata: order(fields) }), context({ uid: 'staff' }))).rejects.toThrow('below zero');
    expect(stored('a')).toBeUndefined();
  });

  it('takes no order that is too large for the platform to read hundreds of', async () => {
    const { context } = await cafe();
    const large = (size: number) =>
      newOrder.call?.(request({ orderdata: order({ orderinfo: { comment: 'x'.repeat(size) } }) }), context({ uid: 'staff' }));
    await expect(large(250_000)).rejects.toThrow('too large');
    expect(await large(135_000)).toMatchObject({ id: 'a' });
  });

  it.each(['', 'casey'])('is not for "%s", who does not work there', async uid => {
    const { context, stored } = await cafe();
    await expect(newOrder.call?.(sent, context({ uid }))).rejects.toThrow(/sign in|members/);
    expect(stored('a')).toBeUndefined();
  });
});

it("tells a table's guests what was ordered there today, and neither names, numbers nor ids", async () => {
  const { documents, context } = await cafe();
  const ago = (hours: number) => new Date(NOON_IN_BRISBANE.getTime() - hours * 3_600_000) as never;
  const people = { name: 'Casey Nguyen', contact: '+61400000001', uid: 'casey', email: 'casey@example.com' };
  const placed = (orderno: string, hours: number, tableno = 5) =>
    documents.set(`order/${orderno}`, order({ orderno, tableno, orderdate: ago(hours), orderinfo: people, item }));
  // `placed` reads this when it is called, so no call may stand above this line. Of the comment,
  // the guests should see the part about the food and none of the digits.
  const item = [line({ qrkey: 'the-code-that-opens-it', comment: 'No onions. You were charged, ring 0400 666 666' })];
  placed('first', 4);
  placed('second', 1);
  placed('yesterday', 24);
  placed('neighbours', 1, 6);
  // Guests' devices can write such lines.
  documents.update('order/first', { 'detail.item': [...item, null] });
  placed('forged', 2);
  // Turning this comment into text throws, since its `toString` is not a function. The other
  // orders of the table must be told all the same.
  documents.update('order/forged', { 'detail.item': [{ comment: { toString: 1 } }] });
  // It has the id of the first share. The guest who asks has handed over the other one.
  documents.update('order/second', { handovers: ['second', 'share'] });
  const asked = new Input({ shopkey: 'cafe1', tableno: 5, since: 0, shares: ['share'] });
  const answer = JSON.stringify(await tableOrders.call?.(asked, context()));
  // The latest order comes first. Order number and document id are the same text here, and so is
  // the share that was not asked for; a single hit for "second" therefore shows that neither of
  // those is given away.
  expect(answer.match(/first|second|yesterday|neighbours|Latte|share/g)).toEqual(['second', 'Latte', 'share', 'first', 'Latte']);
  expect(answer).toContain('No onions');
  expect(answer).not.toMatch(/casey|nguyen|\+61|opens-it|666/i);
});

describe('where tables have codes, what a table has ordered', () => {
  it.each<[string, boolean, { pass?: number; own?: string[]; uid?: string; hours?: number; isNextParty?: boolean }]>([
    ['is not for somebody at home', false, {}],
    ['is for a guest who has entered the code, also when it was renewed since', true, { pass: 5 }],
    ["is not for the neighbours by their table's code", false, { pass: 6 }],
    ['is not for a guest of the day before', false, { pass: 5, hours: 6 }],
    ['is not for a guest who has gone, once others sit there', false, { pass: 5, own: ['served'], isNextParty: true }],
    ['is for a guest who has ordered there', true, { own: ['theirs'] }],
    ['is for a guest who was moved there with an order from before', true, { own: ['theirs'], isNextParty: true }],
    ['is for a guest whose order was paid and served', true, { own: ['served'] }],
    ['is not for who has ordered at another table', false, { own: ['neighbours', 'none'] }],
    ['is for the staff', true, { uid: 'staff' }],
  ])('%s', async (_who, isTold, { pass, own, uid, hours = 0, isNextParty }) => {
    const { documents, context } = await cafe({ setTableorderPassword: true });
    // `theirs` is still open at table 5, while `served` has left it and remembers it in
    // `tablenowas`. That decides what happens once the next party sits down: an open order still
    // lets its guest see the table, a served one no longer does.
    const at = (detail: object) => order({ orderdate: NOON_IN_BRISBANE as never, detail });
    documents.set('order/theirs', at({ tableno: 5 }));
    documents.set('order/served', at({ tableno: null, tablenowas: 5, processdone: true }));
    documents.set('order/neighbours', at({ tableno: 6 }));
    documents.set(`list/cafe1/tableOrder/${pass}`, { pwd: '4821' });
    const entered = pass && (await checkPasscode.call?.(new Input({ shopkey: 'cafe1', tableno: pass, code: '4821' }), context()));
    // Replaces the code after the guest has entered it, so what still lets him in is the pass he
    // was given and not the code. The same pass is refused when he asks six hours later.
    documents.set(`list/cafe1/tableOrder/${pass}`, { pwd: '1111' });
    if (isNextParty) documents.set('list/cafe1/tableOrder/5', { pwd: '2222', renewedDate: new Date(NOON_IN_BRISBANE.getTime() + 1) });
    const now = new Date(NOON_IN_BRISBANE.getTime() + hours * 3_600_000);
    // Without a pass, `entered` is undefined and spreads to nothing, so the guest has to rely on
    // `own` or on being staff.
    const asked = new Input({ ...(entered as object), shopkey: 'cafe1', tableno: 5, since: 0, own });
    const answer = Promise.resolve(tableOrders.call?.(asked, context({ uid, now })));
    await (isTold ? expect(answer).resolves.toBeInstanceOf(Array) : expect(answer).rejects.toThrow('ORDER CODE'));
  });

  it('is for a guest who has been served what he had paid for up to then, and whatever his dishes went into', async () => {
    const { documents, context } = await cafe({ setTableorderPassword: true });
    const after = (minutes: number) => new Date(NOON_IN_BRISBANE.getTime() + minutes * 60_000);
    const code = { pwd: '4821', renewedDate: after(-90) };
    const told = async (pass: unknown) => {
      const asked = new Input({ ...(pass as object), shopkey: 'cafe1', tableno: 5, since: 0, shares: ['share'] });
      const orders = (await tableOrders.call?.(asked, context({ now: after(20) }))) as Order[];
      return orders.map(({ orderinfo }) => orderinfo.orderno);
    };
    const enter = (minutes: number) =>
      checkPasscode.call?.(new Input({ shopkey: 'cafe1', tableno: 5, code: '4821' }), context({ now: after(minutes) }));
    for (const [orderno, minutes] of Object.entries({ his: 1, shared: 11, others: 12 }))
      documents.set(`order/${orderno}`, order({ orderno, tableno: 5, orderdate: after(minutes) as never }));
    documents.update('order/shared', { handovers: ['share'] });
    documents.set('list/cafe1/tableOrder/5', code);
    const pass = await enter(0);
    // Keeps the code and its renewal date and adds just the serving at minute 10, so the
    // difference between the two answers comes from that alone.
    documents.set('list/cafe1/tableOrder/5', { ...code, servedDate: after(10) });
    // The pass from minute 0 reaches as far as the serving, which covers the order of minute 1.
    // The one of minute 11 is told because the guest handed over a share in it, and that of minute
    // 12 is not. A pass from minute 15 is newer than the serving and shows all three.
    expect([await told(pass), await told(await enter(15))]).toEqual([
      ['shared', 'his'],
      ['others', 'shared', 'his'],
    ]);
  });
});

// Twelve orders stand at the table. With status 6 all of them are told; with status 0, that of a
// shop not approved, the answer stops at ten.
it.each([
  [6, 12],
  [0, 10],
] as const)('tells no more of a table than a shop with the status %i may have everybody wait for', async (status, told) => {
  const { documents, context } = await cafe({ status });
  for (let at = 0; at < 12; at++) {
    const { orderinfo, ...rest } = order({ tableno: 5 });
    documents.set(`order/${at}`, { ...rest, orderinfo: { ...orderinfo, orderdate: NOON_IN_BRISBANE } });
  }
  const asked = new Input({ shopkey: 'cafe1', tableno: 5, since: 0 });
  expect(await tableOrders.call?.(asked, context())).toHaveLength(told);
});
