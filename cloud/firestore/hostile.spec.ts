import { describe, expect, it } from 'vitest';
import { Journal } from './journal';
import { newProject, plainCloud } from './sdk.fixture';

const project = newProject();
const database = `projects/${project}/databases/(default)`;
const root = `${database}/documents`;

async function post(path: string, body: string | object, headers: Record<string, string> = {}) {
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  return fetch((await plainCloud()).origin + path, { method: 'POST', body: text, headers: { Authorization: 'Bearer owner', ...headers } });
}

const named = (name: string, more = {}) => ({ writes: [{ update: { name }, ...more }] });
const holding = (value: unknown) => ({ writes: [{ update: { name: `${root}/a/b`, fields: { value } } }] });
const nested = (open: string, inner: string, close: string) => open.repeat(50_000) + inner + close.repeat(50_000);
const asking = (more: object) => ({ structuredQuery: { from: [{ collectionId: 'a' }], ...more } });
const among = (length: number, op = 'IN') => ({
  fieldFilter: {
    field: { fieldPath: 'a' },
    op,
    value: { arrayValue: { values: Array.from({ length }, () => ({ nullValue: null })) } },
  },
});

describe('a call is refused as invalid', () => {
  it.each<[string, string, string | object]>([
    ['no JSON', 'commit', '{"writes":'],
    ['12 MB', 'commit', `{"padding":"${'x'.repeat(12_000_000)}"}`],
    ['writes that are no list', 'commit', { writes: { length: 1e9 } }],
    ['a write of no kind', 'commit', { writes: [{}] }],
    ["another project's document", 'commit', named('projects/other/databases/(default)/documents/a/b')],
    ['a collection for a document', 'commit', named(`${root}/a`)],
    ['a path that climbs', 'commit', named(`${root}/a/../../b`)],
    ['a NUL in a name', 'commit', named(`${root}/a/b\0c`)],
    ['half a character in a name', 'commit', named(`${root}/a/\ud800`)],
    ['a broken field path', 'commit', named(`${root}/a/b`, { updateMask: { fieldPaths: ['a..`b'] } })],
    ['an increment by a text', 'commit', named(`${root}/a/b`, { updateTransforms: [{ fieldPath: 'n', increment: { stringValue: '1' } }] })],
    ['a value of two types', 'commit', holding({ stringValue: 'a', booleanValue: true })],
    ['a value of no known type', 'commit', holding({ constructor: 1 })],
    ['an integer beyond 64 bits', 'commit', holding({ integerValue: '9223372036854775808' })],
    ['a time that is none', 'commit', holding({ timestampValue: '2026-13-45T00:00:00Z' })],
    ['a place off the earth', 'commit', holding({ geoPointValue: { latitude: 91 } })],
    ['endless maps', 'commit', JSON.stringify(holding('X')).replace('"X"', nested('{"mapValue":{"fields":{"a":', '{}', '}}}'))],
    [
      'endless filters',
      'runQuery',
      JSON.stringify(asking({ where: 'X' })).replace('"X"', nested('{"compositeFilter":{"op":"OR","filters":[', '{}', ']}}')),
    ],
    [
      'endless writes to one large document',
      'commit',
      {
        writes: [
          ...holding({ stringValue: 'x'.repeat(900_000) }).writes,
          ...Array(5000).fill(named(`${root}/a/b`, { updateMask: {} }).writes[0]),
        ],
      },
    ],
    [
      'more field names than a document may have',
      'commit',
      holding({ mapValue: { fields: Object.fromEntries(Array.from({ length: 10_000 }, (_, at) => [`f${at}`, { nullValue: null }])) } }),
    ],
    ['31 alternatives', 'runQuery', asking({ where: among(31) })],
    ['6 times 6 alternatives', 'runQuery', asking({ where: { compositeFilter: { op: 'AND', filters: [among(6), among(6)] } } })],
    [
      'more elements to look for than one list may hold',
      'runQuery',
      asking({ where: { compositeFilter: { op: 'AND', filters: [30, 1].map(length => among(length, 'ARRAY_CONTAINS_ANY')) } } }),
    ],
    ['a negative limit', 'runQuery', asking({ limit: -1 })],
    ['a cursor longer than the order', 'runQuery', asking({ startAt: { values: [{ nullValue: null }, { nullValue: null }] } })],
    ['no collection', 'runQuery', { structuredQuery: {} }],
    ['a number for a name', 'batchGet', { documents: [7] }],
    [
      'an unknown aggregation',
      'runAggregationQuery',
      { structuredAggregationQuery: { ...asking({}), aggregations: [{ alias: 'a', max: {} }] } },
    ],
  ])('with %s', async (_, call, body) => {
    const response = await post(`/v1/${root}:${call}`, body);
    expect(await response.json()).toEqual({ error: { code: 400, status: 'INVALID_ARGUMENT', message: expect.not.stringContaining('\n') } });
  });
});

it('refuses to go through many large documents in one call', async () => {
  const documents = (await plainCloud()).firestore.project(project);
  const paths = Array.from({ length: 35 }, (_, at) => `large/${at}`);
  for (const path of paths) documents.set(path, { text: 'x'.repeat(1_000_000) });
  const names = paths.map(path => `${root}/${path}`);
  const read = await post(`/v1/${root}:batchGet`, { documents: names });
  const verified = await post(`/v1/${root}:commit`, { writes: names.map(verify => ({ verify })) });
  expect([read.status, verified.status]).toEqual([400, 400]);
});

it("has no database beside a project's own, in which a stranger could be any shop", async () => {
  const other = `projects/${project}/databases/other`;
  const response = await post(`/v1/${other}/documents:commit`, named(`${other}/documents/a/b`));
  expect(response.status).toBe(400);
});

it('takes no field named __proto__, which devices would read as fields beside it', async () => {
  const [one, fields] = [{ integerValue: '1' }, { ['__proto__']: { mapValue: { fields: { depositamount: { integerValue: '1' } } } } }];
  const writes = [
    { updateTransforms: [{ fieldPath: '__proto__.depositamount', increment: one }] },
    { update: { name: `${root}/a/proto`, fields } },
    { update: { name: `${root}/a/proto`, fields: { detail: { mapValue: { fields } } } }, updateMask: { fieldPaths: ['detail'] } },
  ];
  const answers = await Promise.all(writes.map(write => post(`/v1/${root}:commit`, named(`${root}/a/proto`, write))));
  expect(answers.map(({ status }) => status)).toEqual([400, 400, 400]);
  expect({}).not.toHaveProperty('depositamount');
});

it.each([
  { origin: 'https://evil.example', status: 403 },
  { origin: 'http://127.0.0.1:1', status: 403 },
  { origin: 'null', status: 403 },
  { origin: 'own', status: 200 },
])('answers a page of the origin $origin with $status', async ({ origin, status }) => {
  const from = origin === 'own' ? (await plainCloud()).origin : origin;
  const response = await post(`/v1/${root}:commit`, {}, { Origin: from });
  expect([response.status, response.headers.get('Access-Control-Allow-Origin')]).toEqual([status, status === 200 ? from : null]);
});

describe('a channel', () => {
  const address = `/google.firestore.v1.Firestore/Write/channel?VER=8&database=${database}`;
  const form = (offset: number, message: object | string) =>
    new URLSearchParams({
      headers: 'Authorization:Bearer owner',
      count: '1',
      ofs: String(offset),
      req0___data__: typeof message === 'string' ? message : JSON.stringify(message),
    }).toString();

  async function openChannel() {
    const session = `${address}&SID=${(await post(address, form(0, { database }))).headers.get('X-HTTP-Session-Id')}`;
    return {
      send: (offset: number, message: object | string) => post(session, form(offset, message)),
      poll: async (seen: number) => (await fetch(`${(await plainCloud()).origin}${session}&CI=1&AID=${seen}`)).text(),
    };
  }

  it.each([
    ['an endless count', address, 'count=1e12&ofs=0', 'count'],
    ['a session that is not known', `${address}&SID=gone`, 'count=0', ' Unknown SID'],
  ])('refuses %s', async (_, path, body, words) => {
    const response = await post(path, body);
    expect([response.status, await response.text()]).toEqual([400, expect.stringContaining(words)]);
  });

  it('takes each message once and in order, however its requests are repeated or overtaken', async () => {
    const { send, poll } = await openChannel();
    const set = { writes: [{ update: { name: `${root}/stock/a`, fields: { n: { integerValue: '10' } } } }] };
    const add = named(`${root}/stock/a`, { updateMask: {}, updateTransforms: [{ fieldPath: 'n', increment: { integerValue: '1' } }] });
    for (const offset of [2, 2, 1, 2, 1]) await send(offset, offset === 1 ? set : add);
    const documents = (await plainCloud()).firestore.project(project);
    await expect.poll(() => documents.get('stock/a')).toEqual({ n: 11 });
    // What was sent but not acknowledged comes again.
    expect(await poll(2)).toMatch(/^\d+\n\[\[3,.*"11"/);
    expect(await poll(2)).toMatch(/^\d+\n\[\[3,.*"11"/);
  });

  it.each<[string, string | object]>([
    ['no JSON', '{'],
    ['no value', holding(null)],
    ['12 MB', { padding: 'x'.repeat(12_000_000) }],
  ])('tells a write that it cannot read as invalid, and takes none after it: %s', async (_, write) => {
    const { send, poll } = await openChannel();
    await send(1, write);
    await send(2, named(`${root}/stock/late`));
    expect(await poll(1)).toContain('INVALID_ARGUMENT');
    expect((await plainCloud()).firestore.project(project).get('stock/late')).toBeUndefined();
  });
});

it('the journal keeps no names that are longer than any of the app', () => {
  const journal = new Journal();
  const origin = { project, client: 'till' };
  journal.noteWrite({
    ...origin,
    time: new Date(),
    paths: ['order/a', `order/${'a'.repeat(1400)}`],
    fields: ['b'.repeat(1400)],
    refused: true,
  });
  expect(journal.writes(project)).toMatchObject([{ paths: ['order/a'], fields: [] }]);
});
