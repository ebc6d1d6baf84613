import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync, brotliDecompressSync, gunzipSync } from 'node:zlib';
import { expect, it, onTestFinished } from 'vitest';
import { startCloud } from './server';
import { send, temporaryFolder } from './services.fixture';

const SCRIPT = Array.from({ length: 500 }, (_, line) => `export const total${line} = price(${line * 7919});`).join('\n');

function build() {
  const webRoot = join(temporaryFolder(), 'browser');
  mkdirSync(webRoot);
  const files = { 'index.html': 'first build', 'main-ABCD1234.js': SCRIPT, '.hidden': 'secret', '../outside': 'secret' };
  for (const [name, text] of Object.entries(files)) writeFileSync(join(webRoot, name), text);
  return webRoot;
}

async function serve(webRoot: string) {
  const cloud = await startCloud({ webRoot });
  onTestFinished(async () => {
    await cloud.web?.compressor.settled();
    await cloud.close();
  });
  return { web: cloud.web, get: (path: string, headers = {}) => send(cloud.port, path, { headers }) };
}

it.each([
  { accepted: 'gzip, deflate, br', encoding: 'br', unpack: brotliDecompressSync },
  { accepted: 'gzip, br;q=0', encoding: 'gzip', unpack: gunzipSync },
  { accepted: 'identity', encoding: undefined, unpack: (bytes: Buffer) => bytes },
])('serves a script to a browser that accepts $accepted', async ({ accepted, encoding, unpack }) => {
  const { headers, bytes } = await (await serve(build())).get('/main-ABCD1234.js', { 'accept-encoding': accepted });
  expect(headers['content-encoding']).toBe(encoding);
  expect(headers['cache-control']).toContain('immutable');
  expect(unpack(bytes).toString()).toBe(SCRIPT);
});

it('has the smallest form ready for the first visit after a restart', async () => {
  const webRoot = build();
  const size = async ({ get }: Awaited<ReturnType<typeof serve>>) =>
    (await get('/main-ABCD1234.js', { 'accept-encoding': 'br' })).bytes.length;
  const first = await serve(webRoot);
  const quick = await size(first);
  await first.web?.compressor.settled();
  expect(await size(await serve(webRoot))).toBeLessThan(quick);
});

it("warms the start page's scripts up before anybody asks for them", async () => {
  const webRoot = build();
  writeFileSync(join(webRoot, 'index.html'), '<script src="main-ABCD1234.js"></script><link href="styles-GONE1234.css">');
  const { web, get } = await serve(webRoot);
  await web?.warmUp();
  expect((await get('/main-ABCD1234.js', { 'accept-encoding': 'br' })).bytes).toEqual(brotliCompressSync(SCRIPT));
});

it('gives the start page for every address of the app, and notices a new build', async () => {
  const webRoot = build();
  const { get } = await serve(webRoot);
  for (const path of ['/', '/home/list/addmenu', '/shop/st.kilda?table=3']) expect((await get(path)).text).toBe('first build');
  expect((await get('/chunk-GONE1234.js')).status).toBe(404);

  const { headers } = await get('/');
  expect(headers['cache-control']).toBe('no-cache');
  // With "same-origin", a wallet's window could not tell the app that the customer has agreed to pay.
  expect(headers['cross-origin-opener-policy']).toBe('same-origin-allow-popups');
  // Another page could lay its own buttons over a signed-in board.
  expect(headers['content-security-policy']).toBe("frame-ancestors 'self'");
  expect((await get('/', { 'if-none-match': headers.etag })).status).toBe(304);
  writeFileSync(join(webRoot, 'index.html'), 'the second build');
  expect((await get('/', { 'if-none-match': headers.etag })).text).toBe('the second build');
});

it('gives no file from outside the build', async () => {
  const { get } = await serve(build());
  for (const path of [
    '/../outside',
    '/..%2Foutside',
    '/%2e%2e%2foutside',
    '/..%5Coutside',
    '/.well-known%2F..%2F..%2Foutside',
    '/.hidden',
    '/%00',
  ]) {
    expect((await get(path)).text, path).toBe('first build');
  }
  expect((await get('/%E0%A4%A')).status).toBe(400);
});
