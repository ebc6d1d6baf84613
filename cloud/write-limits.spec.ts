import { describe, expect, it } from 'vitest';
import { DAY_MS, HOUR_MS, type OrderLine, uuid } from '#records';
import { line, menuItem, order, shop } from '#testing/records';
import { toWrite, type WriteKind } from './firestore/plain';
import { serverTime } from './functions/documents';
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
const checkin: Draft = (_, shopkey) => [`checkin/${uuid()}`, { shopkey, customer: [{ name: 'Ann' }], checkin: serverTime() }];
const booking: Draft = (number, shopkey) => [
  `booking/${shopkey}${number}`,
  { ...guest, shopkey, state: 1, bookby, bookingdate, createdDate: serverTime() },
];
const party: Draft = (number, shopkey) => [booking(number, shopkey)[0], { ...booking(number, shopkey)[1], adults: 60 }];
const orderOf =
  (item: OrderLine[]): Draft =>
  (number, shopkey) => {
    const { orderinfo, ...rest } = order({ shopkey, item });
    return [`order/${shopkey}${number}`, { ...rest, orderinfo: { ...orderinfo, unchecked: true, orderdate: serverTime() } }];
  };
const enquiry: Draft = number => [`enquiry/${number}`, { uid: null, title: 'Hello', createdDate: serverTime() }];
const tv: Draft = number => [`androidtv/${number}`, { uuid: `${number}`, pincode: `${number}` }];
const vote: Draft = (number, shopkey) => [`list/${shopkey}/wannaOrderHere/${number}`, { vote: 1 }];
const report: Draft = number => [`review/${number}`, { shopkey: 'cafe', report: ['cleo'] }];
const newShop: Draft = number => [`list/new${number}`, { uid: 'ann', members: ['ann'], status: 0 }];

async function town() {
  const open = shop({ uid: 'owner', members: ['staff'], POS_options: { QRcallattendant: true } });
  const { cloud, project, documents, headersOf } = await projectWith({
    'list/cafe': open,
    'list/bar': open,
    'list/cafe/menu/latte': menuItem(),
    'list/mine': { uid: 'ann', members: ['ann'], status: 0 },
    ...Object.fromEntries(Array.from({ length: 40 }, (_, at) => [`review/${at}`, { shopkey: 'cafe' }])),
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
    documents,
    limits: cloud.runner.resources(project).limits,
    async upload(uid: string) {
      const description = JSON.stringify({ contentType: 'image/png', metadata: { uid, shopkey: 'cafe' } });
      const body = `--B\r\n\r\n${description}\r\n--B\r\n\r\ntea\r\n--B--`;
      const headers = { ...headersOf(uid), 'x-forwarded-for': '203.0.113.9', 'content-type': 'multipart/related; boundary=B' };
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

describe('what people write who do not work for a shop', () => {
  it.each([
    { what: 'booking requests', draft: booking, most: 100 },
    { what: 'booking requests for sixty people', draft: party, most: 6 },
    { what: 'orders that no function has seen', draft: orderOf([line()]), most: 100 },
    { what: 'such orders of eighty dishes', draft: orderOf(Array(8).fill(line({ quantity: 10 }))), most: 33 },
    { what: 'table calls', draft: call, most: 100 },
    { what: "shares in a table's cart", draft: share, most: 60 },
    { what: 'registered visits', draft: checkin, most: 200 },
    { what: 'votes for a shop', draft: vote, most: 30, elsewhere: 403 },
    { what: 'reports of reviews, however many accounts they come from', draft: report, most: 30, elsewhere: 403 },
    { what: 'enquiries', draft: enquiry, most: 30, elsewhere: 403 },
    { what: 'TVs', draft: tv, most: 30, elsewhere: 403 },
    { what: 'new shops', draft: newShop, most: 10, elsewhere: 403 },
  ])('is counted for each address, and often for each shop: $what', async ({ draft, most, elsewhere = 200 }) => {
    const { write } = await town();
    const by = { who: draft === report ? 'cleo' : 'ann' };
    const statuses = [
      await write(draft, { ...by, times: most }),
      await write(draft, by),
      await write(draft, { ...by, address: '203.0.113.10' }),
    ];
    expect([...statuses, await write(draft, { ...by, shopkey: 'bar' })]).toEqual([200, 403, 200, elsewhere]);
    if (draft === newShop || draft === report) return;
    // Enquiries and TVs are no shop's.
    const ofStaff = await write(draft, { who: 'staff', times: most + 1 });
    expect([await write(draft, { who: 'dev', times: most + 1 }), ofStaff]).toEqual([200, [enquiry, tv].includes(draft) ? 403 : 200]);
  });

  it('leaves the guests on the same Wi-Fi their calls and the carts of other tables', async () => {
    const { write, limits } = await town();
    const atNextTable: Draft = (number, shopkey) => [`list/${shopkey}/tableOrder/2/item/${number}`, share(number, shopkey)[1]];
    expect([await write(share, { times: 60 }), await write(share), await write(atNextTable)]).toEqual([200, 403, 200]);
    await limits.spend('writes', undefined, '203.0.113.9', 2999);
    expect([await write(log), await write(log), await write(call)]).toEqual([200, 403, 200]);
  });

  it('has no count in a shop of their own that waits for approval, but by its megabytes, pictures apart', async () => {
    const { write, upload, limits } = await town();
    const dish: Draft = number => [`list/mine/menu/${number}`, { note: 'x'.repeat(200) }];
    await limits.spend('writes', undefined, '203.0.113.9', 3000);
    expect([await write(dish, { times: 400 }), await write(log)]).toEqual([200, 403]);
    await limits.spend('megabytes of all else', undefined, '203.0.113.9', 290);
    const large: Draft = number => [`list/mine/menu/${number}`, { note: 'x'.repeat(190_000) }];
    for (let written = 0; written < 100; written++) await write(large);
    expect([await write(dish), await write(call), await upload('ann'), await write(dish, { who: 'dev' })]).toEqual([403, 403, 200, 200]);
    await limits.spend('megabytes of pictures', undefined, '203.0.113.9', 1000);
    expect([await upload('ann'), await upload('staff')]).toEqual([403, 200]);
  });

  it('leaves the last of the disk to tills and to people who sign in', () => {
    const write = (works: boolean, path: string) => () => {
      const may = () => works;
      const workplaces = new Workplaces({ mayGet: may, mayList: may, mayWrite: may });
      const limits = { spend: () => undefined } as never;
      const visit = { project: 'p', address: 'here', caller: { kind: 'guest' }, now: new Date(), stored: () => undefined } as const;
      new WriteLimits(
        workplaces,
        () => limits,
        () => false,
      ).countWrite(visit, path, { name: { stringValue: 'Ann' } });
    };
    expect(write(false, 'order/a')).toThrow('no room');
    for (const may of [write(true, 'order/a'), write(false, 'user/ann')]) expect(may).not.toThrow();
  });
});

it('keeps nobody waiting who only looks at it, whoever has written it', async () => {
  const { write } = await town();
  const noted =
    (length: number): Draft =>
    (...about) => [booking(...about)[0], { ...booking(...about)[1], note: 'x'.repeat(length) }];
  const drafts: [Draft, number][] = [
    [() => ['user/staff', { name: 'Sam', email: 'x'.repeat(250_000) }], 403],
    [() => ['list/cafe/menu/latte', { options: Array(300_000).fill(null) }], 403],
    [() => ['report/cafe/daily/one', { cashupnote: 'x'.repeat(950_000) }], 403],
    [() => ['list/cafe/menu/latte', { info: 'x'.repeat(190_000) }], 200],
    // The next party's code would find no room in it.
    [() => ['list/cafe/tableOrder/7', { pwd: '4711', note: 'x'.repeat(6000) }], 403],
    [() => ['bill/feast', { shopkey: 'cafe', data: Array(20).fill({ item: Array(60).fill(line({ comment: 'x'.repeat(600) })) }) }], 200],
    [noted(8000), 200],
    [noted(11_000), 403],
  ];
  expect(await Promise.all(drafts.map(([draft]) => write(draft, { who: 'staff' })))).toEqual(drafts.map(([, status]) => status));
});

it('has room for what answers it, however long it is', async () => {
  const { write, documents } = await town();
  const review = { shopkey: 'cafe', shopReview: 'x'.repeat(19_900) };
  documents.set('review/long', review);
  expect(await write(() => ['review/long', { ...review, report: ['cleo'] }], { who: 'cleo' })).toBe(200);
});
