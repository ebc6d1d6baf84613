/*
 * Sends broken, oversized and misleading requests to a running test cloud and checks that it
 * refuses them rather than fails. The first test goes through the endpoints with each kind of bad
 * body, then through the functions with bad query values. The other two look at reserved field
 * names and deep nesting, and at paths, file names and metadata of uploads. Each also has a case
 * that must be accepted or a status that must be exact, or stays below 500 where either answer
 * will do.
 */
import { expect, it } from 'vitest';
import { backend } from './functions';
import { holdsTrap } from './input';
import { projectWith, send, twoShops } from './services.fixture';

const fields = `email password phoneNumber sessionInfo code idToken token topic subscribed shopkey kind orderkey from dest subject content
  activity target id uid title body fcmToken legalEntityId contentType metadata`.split(/\s+/);
const oddValues = [null, true, -1, [], { toString: 1 }, '__proto__', '../..', 'a/b', 'a\0b', '\ud800', 'x'.repeat(400)];
const everyField = (value: unknown) => Object.fromEntries(fields.map(name => [name, value]));

it('answers malformed and huge requests to every endpoint with a clear refusal', async () => {
  const { cloud, project, headersOf, functionPath } = await projectWith(twoShops);
  // Every plain object inherits "constructor", so looking a call up by name without asking for an
  // own property would find something to run.
  const signInCalls = ['signUp', 'signInWithPassword', 'sendVerificationCode', 'signInWithPhoneNumber', 'lookup', 'constructor'];
  const endpoints = [
    ...signInCalls.map(call => `/identitytoolkit.googleapis.com/v1/accounts:${call}?key=${project}`),
    `/securetoken.googleapis.com/v1/token?key=${project}`,
    `/v0/b/${project}/o?name=a.png`,
    `/push/${project}/topics`,
    ...['switches/add', 'switches/remove', 'switches/constructor', '__proto__/x'].map(path => `/control/api/${project}/${path}`),
    ...[...Object.keys(backend.functions), 'constructor'].map(functionPath),
  ];
  // Broken JSON, JSON that is no object, nesting that could exhaust a recursive parser, and one
  // byte more than the 2 ** 20 that `readJson` takes by default.
  const malformed = ['{', '[]', '['.repeat(15_000), Buffer.alloc(2 ** 20 + 1, '{')];
  // The fields stand both at the top and under `data`, since `post` functions read the body itself
  // and `call` functions read its `data`.
  const odd = oddValues.map(value => ({ ...everyField(value), data: everyField(value) }));

  // An open connection, as a browser's: one that is to be closed would be gone before a huge body is sent.
  const headers = { ...headersOf('ada'), connection: 'keep-alive' };
  for (const path of endpoints) {
    const port = path.startsWith('/control') ? cloud.controlPort : cloud.port;
    for (const body of malformed) expect([400, 404], path).toContain((await send(port, path, { headers, body })).status);
    // Some functions may rightly accept an odd value or ignore it, so anything but a server error
    // will do.
    for (const body of odd) expect((await send(port, path, { headers, body })).status, path).toBeLessThan(500);
  }
  for (const name of Object.keys(backend.functions)) {
    // As ids, the empty text, a slash, a NUL and `__x__` are all refused by `isId`. "%ff" is no
    // valid UTF-8 and is read as a replacement character.
    for (const value of ['', '..%2F..', '%00', '%ff', '__x__']) {
      const path = `${functionPath(name)}?${fields.map(field => `${field}=${value}`).join('&')}`;
      expect((await send(cloud.port, path, { headers })).status, path).toBeLessThan(500);
    }
  }
});

it('hands functions no map on which every page that shows it would stop', async () => {
  const { cloud, functionPath } = await projectWith();
  const ask = async (data: unknown) => (await send(cloud.port, functionPath('getServerTime'), { body: { data } })).status;
  // 20,000 lists with a map in each make 40,000 levels without one reserved name. `holdsTrap`
  // gives true once it is deeper than 100, where following them all could overflow the stack.
  const nested = JSON.parse(`${'[{"a":'.repeat(20_000)}1${'}]'.repeat(20_000)}`) as unknown;
  // The second request hides `valueOf` inside a map in a list, so it is refused just if the search
  // goes into both.
  expect([await ask({ item: [{ menuname: 'Tea' }] }), await ask({ item: [{ menuname: { valueOf: 1 } }] }), holdsTrap(nested)]).toEqual([
    200,
    400,
    true,
  ]);
});

it('refuses hostile paths, names and metadata', async () => {
  const { cloud, project } = await projectWith();
  const headers = { authorization: 'Bearer owner', 'content-type': 'multipart/related; boundary=B' };
  const upload = (name: string, metadata: object = {}) =>
    send(cloud.port, `/v0/b/${project}/o?name=${name}`, {
      headers,
      body: `--B\r\n\r\n${JSON.stringify(metadata)}\r\n--B\r\n\r\ntea\r\n--B--`,
    });
  // The line break in the content type would begin a header of its own when the file is served,
  // and "%E0%A4%A" breaks off within an escape, on which `decodeURIComponent` throws.
  const answers = await Promise.all([
    ...['..%2Fservices.sqlite', '%2Fetc%2Fpasswd', 'a%00b', ''].map(name => upload(name)),
    upload('a.png', { contentType: 'image/png\r\nSet-Cookie: a=b' }),
    upload('a.png', { metadata: { uid: {} } }),
    send(cloud.port, `/v0/b/${project}/o/..%2F..%2Fservices.sqlite?alt=media`),
    send(cloud.port, `/v0/b/${project}/o/%E0%A4%A`),
    send(cloud.port, '/v0/b/..%2F/o/a.png'),
    send(cloud.port, '/identitytoolkit.googleapis.com/v1/accounts:lookup', { body: {} }),
  ]);
  expect(answers.map(answer => answer.status)).toEqual(answers.map(() => 400));
  expect((await send(cloud.controlPort, '/control/..%2Fservice.ts')).status).toBe(404);
  // The same form of upload succeeds with an ordinary name and no metadata, so the refusals above
  // are not due to how the body is put together.
  expect((await upload('a.png')).status).toBe(200);
});
