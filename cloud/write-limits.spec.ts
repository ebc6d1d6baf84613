import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { DAY_MS, HOUR_MS, type Order, type OrderLine, uuid } from '#records';
import { line, menuItem, order, shop } from '#testing/records';
import { openDisk } from './disk';
import { toWrite, type WriteKind } from './firestore/plain';
import { increment, serverTime } from './functions/documents';
import { Limits } from './limits';
import { Workplaces } from './sender';
import { projectWith, send } from './services.fixture';
import { WriteLimits } from './write-limits';

const bookby = { uid: null, name: null, shopmember: false };
const tomorrow = Date.now() + DAY_MS;
const bookingdate = { text: 'Tomorrow', value: tomorrow, endvalue: tomorrow + HOUR_MS };
const guest = { name: 'Ann', contact: '0412', email: '', note: '', adults: 2, children: 0 };

type Draft = (number: number, shopkey: string) => [path: string, data: object];

const call: Draft = (number, shopkey) => [`list/${shopkey}/tablecall/${number}`, { call: true, createdDate: serverTime() }];
const share: Draft = (number, shopkey) => [`list/${shopkey}/tableOrder/1/item/${number}`, { orderitem: [], createdDate: serverTime() }];
const log: Draft = number => [`errorOrder/${number}`, { error: 'offline' }];
const scan: Draft = (_, shopkey) => [`ananlytics/${shopkey}/performance/door`, { count: increment(1) }];
const checkin: Draft = (_, shopkey) => [`checkin/${uuid()}`, { shopkey, customer: [{ name: 'Ann' }], checkin: serverTime() }];
const booking: Draft = (number, shopkey) => [
  `booking/${shopkey}${number}`,
  { ...guest, shopkey, state: 1, bookby, bookingdate, createdDate: serverTime() },
];
const crowd: Draft = (number, shopkey) => [booking(number, shopkey)[0], { ...booking(number, shopkey)[1], adults: 60 }];
const orderOf =
  (item: OrderLine[]): Draft =>
  (number, shopkey) => {
    const { orderinfo, ...rest } = order({ shopkey, item });
    return [`order/${shopkey}${number}`, { ...rest, orderinfo: { ...orderinfo, unchecked: true, orderdate: serverTime() } }];
  };
const ownOrder = orderOf([line()]);
const enquiry: Draft = number => [`enquiry/${number}`, { uid: null, title: 'Hello', createdDate: serverTime() }];
const tv: Draft = number => [`androidtv/${number}`, { uuid: `${number}`, pincode: `${number}` }];
const vote: Draft = (number, shopkey) => [`list/${shopkey}/wannaOrderHere/${number}`, { vote: 1 }];
const newShop: Draft = number => [`list/new${number}`, { uid: 'ann', members: ['ann'], status: 0 }];

const eaten = order({ shopkey: 'cafe', state: 0, paid: 'paid', orderinfo: { uid: 'ann' } });
/** By turns the review and its order's mark, which come together. */
const review: Draft = number => {
  const [id, orderkey] = [`new${number >> 1}`, `eaten${number >> 1}`];
  if (number % 2) return [`order/${orderkey}`, { orderinfo: { shopreviewkey: id, shoptip: { amount: 2 } } }];
  return [`review/${id}`, { uid: 'ann', shopkey: 'cafe', orderkey, shopRating: 5, shopFeedbackDate: serverTime() }];
};

const longReview = { shopkey: 'cafe', shopReview: 'x'.repeat(19_900) };

async function town() {
  const open = shop({ uid: 'owner', members: ['staff'], POS_options: { QRcallattendant: true } });
  const { cloud, project, documents, headersOf, post } = await projectWith({
    'list/cafe': open,
    'list/bar': open,
    ...Object.fromEntries(['a', 'b', 'c', 'd'].map(key => [`list/${key}`, open])),
    'list/cafe/menu/latte': menuItem(),
    'qrlink/door': { shopkey: 'cafe' },
    'booking/ann': { ...guest, shopkey: 'cafe', state: 1, bookby, bookingdate },
    'bill/mine': { shopkey: 'mine' },
    'waitinglist/party': { shopkey: 'mine', status: 'wait' },
    'list/mine': { uid: 'ann', members: ['ann'], status: 0 },
    'list/-': { uid: 'ann', members: ['ann'], status: 0 },
    ...Object.fromEntries(Array.from({ length: 30 }, (_, at) => [`review/${at}`, { shopkey: 'cafe' }])),
    'review/long': longReview,
    ...Object.fromEntries(Array.from({ length: 31 }, (_, at) => [`order/eaten${at}`, eaten])),
    'user/staff': { shopkey: 'cafe' },
    'user/dev': { developer: true },
  });
  await cloud.accounts.create(project, { uid: 'cleo', phone: '+61400000001' });
  const root = `projects/${project}/databases/(default)`;
  let next = 0;
  const commit = (writes: [path: string, data: object][], who: string, address: string, kind: WriteKind) =>
    send(cloud.port, `/v1/${root}/documents:commit`, {
      headers: { ...headersOf(who), 'x-forwarded-for': address },
      body: { writes: writes.map(([path, data]) => toWrite(kind, `${root}/documents/${path}`, data)) },
    });
  return {
    post,
    cloud,
    documents,
    async upload(uid: string) {
      const description = JSON.stringify({ contentType: 'image/png', metadata: { uid, shopkey: 'cafe' } });
      const body = `--B\r\n\r\n${description}\r\n--B\r\n\r\ntea\r\n--B--`;
      const headers = { ...headersOf(uid), 'content-type': 'multipart/related; boundary=B' };
      return (await send(cloud.port, `/v0/b/${project}/o?name=menu%2Ftea${next++}`, { headers, body })).status;
    },
    /** In commits as large as a stranger's may be. Gives the status of the last. */
    async write(draft: Draft, { times = 1, who = 'ann', shopkey = 'cafe', address = '203.0.113.9', kind = 'set' as WriteKind } = {}) {
      const writes = Array.from({ length: times }, () => draft(next++, shopkey));
      // For each share, the rules look whether it was ordered.
      const most = draft(0, shopkey)[0].includes('/item/') ? 10 : 400;
      while (writes.length > most) await commit(writes.splice(0, most), who, address, kind);
      return (await commit(writes, who, address, kind)).status;
    },
  };
}

function limitsWhere(everybodyWorks: boolean, hasRoom = () => true) {
  const may = () => everybodyWorks;
  const workplaces = new Workplaces({ mayGet: may, mayList: may, mayWrite: may });
  return new WriteLimits(workplaces, new Limits(openDisk(undefined, 'limits')), hasRoom, () => undefined);
}

describe('what people write who do not work for a shop', () => {
  it.each([
    { what: 'booking requests', draft: booking, most: 32, elsewhere: 200 },
    { what: 'booking requests for sixty people', draft: crowd, most: 2, elsewhere: 200 },
    { what: 'orders that no function has seen', draft: ownOrder, most: 30, elsewhere: 200 },
    {
      what: 'such orders of hundreds of lines',
      draft: orderOf(Array(300).fill({ menukey: 'latte', quantity: 1, total: 4.5 })),
      most: 4,
      elsewhere: 200,
    },
    { what: 'table calls', draft: call, most: 40, elsewhere: 200 },
    { what: "shares in a table's cart", draft: share, most: 60, elsewhere: 200 },
    { what: 'check-ins', draft: checkin, most: 200, elsewhere: 200 },
    { what: 'votes for a shop', draft: vote, most: 60, elsewhere: 200 },
    { what: 'TVs', draft: tv, most: 30, elsewhere: 403 },
    { what: 'logs', draft: log, most: 1000, elsewhere: 403 },
    { what: 'enquiries', draft: enquiry, most: 30, elsewhere: 403 },
    { what: 'new shops', draft: newShop, most: 10, elsewhere: 403 },
  ])('is limited for each address and shop: $what', async ({ draft, most, elsewhere }) => {
    const { write } = await town();
    const statuses = [await write(draft, { times: most }), await write(draft), await write(draft, { address: '203.0.113.10' })];
    expect([...statuses, await write(draft, { shopkey: 'bar' })]).toEqual([200, 403, 200, elsewhere]);
    if (draft !== newShop) expect([await write(draft, { who: 'staff' }), await write(draft, { who: 'dev' })]).toEqual([200, 200]);
  });

  it.each([enquiry, tv])("is limited for a shop's waiter too, where it is no shop's", async draft => {
    const { write } = await town();
    expect([await write(draft, { times: 30, who: 'staff' }), await write(draft, { who: 'staff' })]).toEqual([200, 403]);
  });

  it('is thirty reviews a day: a campus has one address, and each brings a tip', async () => {
    const { write } = await town();
    const statuses = [];
    for (let at = 0; at < 31; at++) statuses.push(await write(review, { times: 2, kind: 'merge' }));
    expect(statuses).toEqual([...Array(30).fill(200), 403]);
  });

  it('hides no more than a few reviews a day, however many accounts report them', async () => {
    const { write } = await town();
    const report: Draft = number => [`review/${number}`, { shopkey: 'cafe', report: ['cleo'] }];
    const by = { who: 'cleo' };
    const statuses = [
      await write(report, { ...by, times: 20 }),
      await write(report, by),
      await write(report, { ...by, address: '203.0.113.10' }),
    ];
    expect(statuses).toEqual([200, 403, 200]);
  });

  it('can be reported however long it is', async () => {
    const { write } = await town();
    expect(await write(() => ['review/long', { ...longReview, report: ['cleo'] }], { who: 'cleo' })).toBe(200);
  });

  it.each([
    { what: 'requests', draft: booking, most: 60, id: 'bookings' },
    { what: 'requests for sixty people', draft: crowd, most: 4, id: 'bookings' },
    { what: 'requests for sixty people, at a hall of 200 seats', draft: crowd, most: 10, id: 'bookings', totalPeople: 200 },
    { what: 'orders that no function has seen', draft: ownOrder, most: 100, id: 'orders' },
  ])(
    'is limited for each shop, from however many addresses, but for guests who are signed in by phone: $what',
    async ({ draft, most, id, totalPeople = 0 }) => {
      const { write, cloud, documents } = await town();
      documents.update('list/cafe', { bookingOption: { totalPeople } });
      let phones = 0;
      const fromAnywhere = (more = {}) => write(draft, { address: `198.51.100.${phones++}`, ...more });
      const statuses = [];
      for (let count = 0; count < most; count++) statuses.push(await fromAnywhere());
      expect(new Set(statuses)).toEqual(new Set([200]));
      const others = [{ who: 'cleo' }, { who: 'staff' }, { shopkey: 'bar' }];
      expect([await fromAnywhere(), ...(await Promise.all(others.map(fromAnywhere)))]).toEqual([403, 200, 200, 200]);
      await cloud.runner.idle();
      expect(documents.get(`list/cafe/checks/${id}`)).toMatchObject({ message: expect.stringContaining('making them up') });
    },
  );

  it('is limited at all shops together', async () => {
    const { write } = await town();
    const statuses = [];
    for (const shopkey of ['cafe', 'bar', 'a', 'b', 'c', 'd']) statuses.push(await write(booking, { times: 32, shopkey }));
    expect(statuses).toEqual([200, 200, 200, 200, 200, 403]);
  });

  it('leaves the guests on the same Wi-Fi their calls and the carts of other tables', async () => {
    const { write } = await town();
    const atNextTable: Draft = (number, shopkey) => [`list/${shopkey}/tableOrder/2/item/${number}`, share(number, shopkey)[1]];
    const statuses = [await write(call, { times: 30, kind: 'delete' }), await write(call), await write(share, { times: 60 })];
    expect([...statuses, await write(atNextTable)]).toEqual([200, 200, 200, 200]);
  });

  it('has room for a Saturday night at sixty tables on one Wi-Fi', async () => {
    const { write, documents } = await town();
    documents.update('list/cafe', { gridSet: Array.from({ length: 60 }, (_, at) => ({ tblno: at + 1 })) });
    const atTables: Draft = (number, shopkey) => [
      `list/${shopkey}/tableOrder/${Math.ceil(number / 40)}/item/${number}`,
      share(number, shopkey)[1],
    ];
    expect([await write(atTables, { times: 400 }), await write(call, { times: 120 }), await write(call)]).toEqual([200, 200, 403]);
  });

  it('counts by its size too, and in a shop of their own that nobody has approved', async () => {
    const { write } = await town();
    const largeDish: Draft = number => [`list/mine/menu/${number}`, { note: 'x'.repeat(39_000) }];
    const statuses = [];
    for (let dishes = 0; dishes < 505; dishes += 5) statuses.push(await write(largeDish, { times: 5 }));
    expect([statuses[0], statuses.at(-1)]).toEqual([200, 403]);

    const swollenBill: Draft = number => ['bill/mine', { shopkey: 'mine', note: `${number}`.padEnd(19_000) }];
    const changes = [];
    for (let change = 0; change < 301; change++) changes.push(await write(swollenBill, { address: '203.0.113.10' }));
    expect([changes[0], changes.at(-1)]).toEqual([200, 403]);

    for (const path of ['waitinglist/party', 'list/mine/Roster/ann', 'list/mine/tenders/cash', 'booking/own']) {
      const entry = (size: number) => ({
        shopkey: 'mine',
        status: 'wait',
        ...(path.includes('tenders') && { entries: [] }),
        cancelby: 'x'.repeat(size),
      });
      const sized = (size: number) => write(() => [path, entry(size)], { address: '203.0.113.11' });
      expect([await sized(100), await sized(5000)], path).toEqual([200, 403]);
    }
  });

  it('includes a set menu with the options of eighty dishes, also before the shop is approved', async () => {
    const { write } = await town();
    const feast =
      (size: number): Draft =>
      () => ['list/mine/menu/feast', { options: [{ name: 'x'.repeat(size) }] }];
    expect([await write(feast(110_000)), await write(feast(130_000))]).toEqual([200, 403]);
  });

  it('cannot swell what the screens of a shop fetch', async () => {
    const { write, documents } = await town();
    documents.set('server/bookings/links/ann', { openUntil: new Date(tomorrow) });
    const cart: Draft = (number, shopkey) => [
      `list/${shopkey}/tableOrder/7/item/${number}`,
      { orderitem: [{ menuname: 'x'.repeat(250_000) }], createdDate: serverTime() },
    ];
    const tablelist = [{ name: 'x'.repeat(250_000) }];
    const amended: Draft = () => ['booking/ann', { ...guest, shopkey: 'cafe', state: 2, bookby, bookingdate, tablelist }];
    const requested: Draft = (number, shopkey) => [booking(number, shopkey)[0], { ...booking(number, shopkey)[1], tablelist }];
    const statuses: unknown[] = [];
    for (const draft of [cart, cart, amended, requested, booking]) statuses.push(await write(draft));
    expect(statuses).toEqual([200, 403, 403, 403, 200]);
  });

  it('counts the people whom a booking gains like those of a new one', async () => {
    const { write, documents } = await town();
    documents.set('server/bookings/links/ann', { openUntil: new Date(tomorrow) });
    const grown: Draft = () => ['booking/ann', { ...guest, shopkey: 'cafe', state: 2, bookby, bookingdate, adults: 100 }];
    const statuses = [await write(grown), await write(crowd), await write(booking), await write(crowd, { address: '203.0.113.10' })];
    expect(statuses).toEqual([200, 403, 200, 200]);
  });

  it('counts together what they name themselves in a shop of their own', async () => {
    const { write } = await town();
    const junk: Draft = number => [`list/mine/junk${number}/a`, { n: 1 }];
    const builtIn: Draft = () => ['list/mine/constructor/a', { n: 1 }];
    const statuses = [await write(junk, { times: 1000 }), await write(junk), await write(builtIn)];
    expect([...statuses, await write(junk, { address: '203.0.113.10' })]).toEqual([200, 403, 403, 200]);
  });

  it("includes a hundred new codes in the administrators' report of scans, also by a shop of their own", async () => {
    const { write } = await town();
    const madeUp: Draft = number => [`list/mine/performance/${number}`, { count: 1 }];
    expect([await write(madeUp, { times: 100 }), await write(madeUp), await write(madeUp, { address: '203.0.113.10' })]).toEqual([
      200, 403, 200,
    ]);
  });

  it('counts by what it takes on the disk', () => {
    const limits = limitsWhere(false);
    const visit = { project: 'p', address: 'here', caller: { kind: 'guest' }, now: new Date(), stored: () => undefined } as const;
    const nulls = { error: { arrayValue: { values: Array(5500).fill({ nullValue: 'NULL_VALUE' }) } } };
    const log = (at: number) => () => limits.countWrite(visit, `errorOrder/${at}`, nulls);
    for (let at = 0; at < 333; at++) log(at)();
    expect(log(333)).toThrow('Too much was written');
  });

  it('swells no document by small changes, unless an approved shop has them', async () => {
    const { write } = await town();
    const note: Draft = (number, shopkey) => [`list/${shopkey}/kitchennotes/a`, { [`note${number}`]: 'x'.repeat(30_000) }];
    const grow = (who: string, shopkey: string) => write(note, { who, shopkey, kind: 'merge' });
    expect([await grow('ann', 'mine'), await grow('ann', 'mine')]).toEqual([200, 403]);
    expect([await grow('staff', 'cafe'), await grow('staff', 'cafe')]).toEqual([200, 200]);
    const nothing = (count: number) => write(() => ['list/cafe', { junk: Array(count).fill(null) }], { who: 'staff', kind: 'merge' });
    expect([await nothing(30_000), await nothing(100_000)]).toEqual([200, 403]);
    // Before it is approved, its owner sets it up.
    expect(await write(() => ['list/mine', { notice: 'x'.repeat(90_000) }], { shopkey: 'mine', kind: 'merge' })).toBe(200);
  });

  it('is limited by its megabytes, whatever it is and wherever it goes', () => {
    const limits = limitsWhere(false);
    const visit = { project: 'p', caller: { kind: 'guest' }, now: new Date(), stored: () => ({ status: { integerValue: '6' } }) } as const;
    const upload = (address: string, shopkey: string) => () => limits.countPicture({ ...visit, address }, shopkey, 10 * 2 ** 20);
    for (let picture = 0; picture < 30; picture++) upload('here', picture % 2 ? 'cafe' : 'bar')();
    expect(upload('here', 'other')).toThrow('Too much was written');
    expect(upload('elsewhere', 'other')).not.toThrow();
    // Or one guest's pictures would keep the others there from calling staff.
    expect(() => limits.countWrite({ ...visit, address: 'here' }, 'list/cafe/tablecall/1', {})).not.toThrow();
  });

  it('leaves the last of the disk to tills and to people who sign in', () => {
    const write = (works: boolean, path: string) => () =>
      limitsWhere(works, () => false).countWrite(
        { project: 'p', address: 'here', caller: { kind: 'guest' }, now: new Date(), stored: () => undefined },
        path,
        { name: { stringValue: 'Ann' } },
      );
    expect(write(false, 'order/a')).toThrow('no room');
    for (const may of [write(true, 'order/a'), write(false, 'user/ann')]) expect(may).not.toThrow();
  });

  it('comes to fifty megabytes a day where nobody has approved a shop, however slowly', async () => {
    const limits = limitsWhere(false);
    const visit = { project: 'p', address: 'here', caller: { kind: 'guest' }, now: new Date(), stored: () => undefined } as const;
    const order = { note: { stringValue: 'x'.repeat(45_000) } };
    onTestFinished(() => void vi.useRealTimers());
    const writeThriceAMinute = () => {
      for (let at = 0; at < 4300; at++) {
        vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 20_000 });
        limits.countWrite(visit, `order/${at}`, order);
      }
    };
    expect(writeThriceAMinute).toThrow('Too much was written');
    expect(() => limits.countWrite(visit, 'user/new', {})).not.toThrow();
  });

  it('is counted for each person also where they work, but only by what it adds to the disk', () => {
    const limits = limitsWhere(true);
    const stored = { note: { stringValue: 'x'.repeat(900_000) }, status: { integerValue: '6' } };
    const caller = { kind: 'user', uid: 'sam', claims: {} } as const;
    const visit = { project: 'p', address: 'cafe', caller, now: new Date(), stored: () => stored };
    const change = () => limits.countWrite(visit, 'list/cafe', stored);
    const upload = (uid = 'sam', shopkey = 'cafe') => limits.countPicture({ ...visit, caller: { ...caller, uid } }, shopkey, 10 * 2 ** 20);
    for (let picture = 0; picture < 500; picture++) upload();
    expect(() => upload()).toThrow('Too much was written');
    expect(change).not.toThrow();
    expect(() => upload('the till')).not.toThrow();
    for (let picture = 0; picture < 999; picture++) upload(`friend ${picture % 9}`);
    expect(() => upload('new friend')).toThrow('Too much was written');
    expect(() => upload('new friend', 'bar')).not.toThrow();
  });

  it('is never so large that a day of it could end the cloud, also where they work', async () => {
    const { write } = await town();
    const noted =
      (length: number): Draft =>
      (...about) => {
        const [path, data] = booking(...about);
        return [path, { ...data, note: 'x'.repeat(length) }];
      };
    expect([await write(noted(8000), { who: 'staff' }), await write(noted(11_000), { who: 'staff' })]).toEqual([200, 403]);
  });

  it('keeps nobody waiting who only looks at it, also where they work', async () => {
    const { write } = await town();
    const drafts: Draft[] = [
      () => ['user/staff', { name: 'Sam', email: 'x'.repeat(250_000) }],
      () => ['list/cafe/menu/latte', { options: Array(300_000).fill(null) }],
      () => ['report/cafe/daily/one', { cashupnote: 'x'.repeat(950_000) }],
      () => ['list/cafe/menu/latte', { info: 'x'.repeat(190_000) }],
      // The next party's code would find no room in it.
      () => ['list/cafe/tableOrder/7', { pwd: '4711', note: 'x'.repeat(6000) }],
      () => ['bill/feast', { shopkey: 'cafe', data: Array(20).fill({ item: Array(60).fill(line({ comment: 'x'.repeat(600) })) }) }],
    ];
    expect(await Promise.all(drafts.map(draft => write(draft, { who: 'staff' })))).toEqual([403, 403, 403, 200, 403, 200]);
  });

  it('is limited for pictures too', async () => {
    const { upload } = await town();
    const statuses = await Promise.all(Array.from({ length: 601 }, () => upload('ann')));
    expect(statuses.filter(status => status !== 200)).toEqual([403]);
    expect(await upload('staff')).toBe(200);
  });

  it('is never refused in a busy café, whose phones share an address', async () => {
    const { write, post } = await town();
    const phones = Array.from({ length: 100 }, () => write(scan, { kind: 'merge' }));
    const carts = Array.from({ length: 20 }, (_, at) =>
      post('guest', 'newOrderSupport', { id: `o${at}`, orderdata: order({ shopkey: 'cafe', item: Array(15).fill(line()) }) }),
    );
    const atLargeShop: Draft = (number, shopkey) => {
      const shopcatelist = Array(60).fill({ name: 'x'.repeat(1500) });
      const [path, data] = ownOrder(number, shopkey) as [string, Order];
      return [path, { ...data, detail: { ...data.detail, shopcatelist } }];
    };
    const others = Array.from({ length: 20 }, () => Promise.all([write(atLargeShop), write(call), write(log)]));
    expect(new Set([await Promise.all(phones), await Promise.all(others)].flat(2))).toEqual(new Set([200]));
    expect(new Set((await Promise.all(carts)).map(({ status }) => status))).toEqual(new Set([200]));
  });
});
