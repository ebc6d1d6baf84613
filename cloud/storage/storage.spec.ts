/*
 * Tests file storage from outside, through the Firebase SDK or, where status codes and headers
 * matter, with plain HTTP requests. Most uploads start from `uploader`, which signs Ann in and
 * prepares a name and marks that the rules accept. Files that must be there beforehand are put
 * straight into `cloud.files`, past the rules, and the same way shows afterwards whether a refused
 * request changed anything.
 */
import { randomBytes } from 'node:crypto';
import { deleteObject, getDownloadURL, ref, uploadBytes, uploadBytesResumable, uploadString } from 'firebase/storage';
import { expect, it, onTestFinished, vi } from 'vitest';
import { projectWith, send } from '../services.fixture';

/**
 * The rules refuse a name whose time is long ago, so this one has to be fresh. The space, the
 * accents and the `&` must survive their way through paths and queries.
 */
const NAME = `menu/${Date.now()} crème & tea.png`;

async function uploader() {
  const world = await projectWith();
  const { storage, signUp } = world.newDevice();
  const { uid } = await signUp('ann');
  // These marks make the picture Ann's own and no shop's. The tests of refusals change one thing
  // about it at a time.
  return { ...world, storage, uid, file: ref(storage, NAME), picture: { contentType: 'image/png', customMetadata: { uid, shopkey: '' } } };
}

const download = async (address: string) => Buffer.from(await (await fetch(address)).arrayBuffer());

it('gives a picture back byte for byte, with its cache header, until it is deleted', async () => {
  const { file, picture } = await uploader();
  // The content begins with an empty line and the dashes of a boundary and ends with a line end. A
  // split of the two parts at the wrong place would lose some of these bytes.
  const bytes = Buffer.concat([Buffer.from('\r\n\r\n--'), randomBytes(2000), Buffer.from('\r\n')]);
  await uploadString(file, bytes.toString('base64'), 'base64', { ...picture, cacheControl: 'public,max-age=1296000' });
  const address = await getDownloadURL(file);
  expect(await download(address)).toEqual(bytes);
  expect((await fetch(address, { method: 'HEAD' })).headers.get('cache-control')).toBe('public,max-age=1296000');

  await deleteObject(file);
  // The token went with the file, so the rules are asked. They let the caller look, which makes it
  // a 404 and not a 403.
  expect((await fetch(address)).status).toBe(404);
  await expect(deleteObject(file)).rejects.toMatchObject({ code: 'storage/object-not-found' });
});

it('puts a large file together from its pieces', async () => {
  const { file, picture } = await uploader();
  // The SDK sends anything above 256 KiB in pieces, so this takes several requests that the
  // service has to join.
  const bytes = randomBytes(900_000);
  await uploadBytesResumable(file, bytes, picture);
  expect(bytes.equals(await download(await getDownloadURL(file)))).toBe(true);
});

// Each row spoils one thing. The file of 10 MiB and one byte is below the 16 MiB that the service
// takes in, so the rules are what refuses it. The GIF is 23,000 pixels wide and high, which makes
// 529 million. `existing` has the marks of the file that is there first, and an empty object
// stands for a file without marks.
it.each([
  { why: 'that is no picture', change: { contentType: 'text/html' } },
  { why: 'of a drawing', change: { contentType: 'image/svg+xml' } },
  { why: "in another's name", change: { customMetadata: { uid: 'bob' } } },
  { why: "in nobody's name", change: { customMetadata: {} } },
  { why: 'of more than 10 MB', size: 10 * 2 ** 20 + 1 },
  { why: 'of 529 million pixels', content: Buffer.from('GIF89a\xd8\x59\xd8\x59', 'latin1') },
  { why: "over another's file", existing: { uid: 'bob' } },
  { why: "over a shop's picture", existing: { shopkey: 'cafe' } },
  { why: 'over an unmarked file', existing: {} },
  { why: "under the name of a shop's deleted picture", existing: { shopkey: 'cafe' }, isDeleted: true },
  { why: 'under the name of a deleted unmarked file', existing: {}, isDeleted: true },
  { why: 'under a name from long ago', name: 'menu/1700000000000tea.png' },
  { why: 'that a switch refuses', switched: true },
])('refuses an upload $why', async ({ change, size = 3, content = new Uint8Array(size), existing, isDeleted, name = NAME, switched }) => {
  const { cloud, project, storage, picture } = await uploader();
  if (existing) await cloud.files.put(project, NAME, 'old', 'image/png', existing as Record<string, string>);
  if (isDeleted) await cloud.files.delete(project, NAME);
  if (switched) cloud.switches.add({ project, activity: 'file', target: 'menu', outcome: 'refuse' });
  // This is undefined where nothing is stored or the file was deleted, so the comparison at the
  // end also proves that no new file came into being.
  const before = cloud.files.get(project, name);
  const upload = uploadBytes(ref(storage, name), content, { ...picture, ...(change as object) });
  await expect(upload).rejects.toMatchObject({ code: 'storage/unauthorized' });
  expect(cloud.files.get(project, name)).toEqual(before);
});

// In the first row the name is 8 minutes old at the last upload, though the file was stored again
// after 4. In the second the name bears the time of that very moment, so what speaks against the
// upload is the file stored 8 minutes before.
it.each([
  { uploads: [0, 4], ahead: 0 },
  { uploads: [0], ahead: 8 },
])('takes a picture again whose answer was lost, but none in its place after 8 minutes: %j', async ({ uploads, ahead }) => {
  // Registered first, so that the real clock comes back even when an expectation fails. Otherwise
  // later tests would run at a shifted time.
  onTestFinished(() => void vi.useRealTimers());
  const { cloud, project, storage, picture } = await uploader();
  const start = Date.now();
  const name = `menu/${start + ahead * 60_000}tea.png`;
  const uploadAfter = (minutes: number) => {
    vi.setSystemTime(start + minutes * 60_000);
    return uploadBytes(ref(storage, name), new Uint8Array(3), picture);
  };
  for (const minutes of uploads) await uploadAfter(minutes);
  const before = cloud.files.get(project, name);
  await expect(uploadAfter(8)).rejects.toMatchObject({ code: 'storage/unauthorized' });
  expect(cloud.files.get(project, name)).toEqual(before);
});

it('refuses the upload of a guest', async () => {
  const { storage } = (await projectWith()).newDevice();
  // A guest has no uid, and an empty mark must not pass for a match with that.
  const upload = uploadString(ref(storage, NAME), 'tea', 'raw', { contentType: 'image/png', customMetadata: { uid: '' } });
  await expect(upload).rejects.toMatchObject({ code: 'storage/unauthorized' });
});

it.each([
  { who: 'ann', marks: { uid: 'ann', shopkey: '' }, status: 204 },
  // She has left the shop.
  { who: 'ann', marks: { uid: 'ann', shopkey: 'cafe' }, status: 403 },
  { who: 'sam', marks: { uid: 'ann', shopkey: 'cafe' }, status: 204 },
  { who: 'ada', marks: { uid: 'ann', shopkey: 'cafe' }, status: 204 },
  { who: 'mallory', marks: { uid: 'ann', shopkey: 'cafe' }, status: 403 },
  { who: 'mallory', marks: undefined, status: 403 },
  { who: 'ada', marks: undefined, status: 204 },
  { who: 'guest', marks: undefined, status: 403 },
])('answers $who with $status for deleting a file with the marks $marks', async ({ who, marks, status }) => {
  // Sam is staff because the shop lists him. Mallory names the shop only in her own document,
  // which must not be enough.
  const { cloud, project, headersOf } = await projectWith({
    'list/cafe': { members: ['sam'] },
    'user/ada': { admin: true },
    'user/mallory': { shopkey: 'cafe' },
  });
  const address = await cloud.files.put(project, NAME, 'tea', 'image/png', marks);
  expect((await send(cloud.port, address, { method: 'DELETE', headers: headersOf(who) })).status).toBe(status);
  // A 204 must have removed the file, and a 403 must have left it.
  expect(cloud.files.get(project, NAME) === undefined).toBe(status === 204);
});

// Sam works at the shop that the file is marked with and could delete its menu picture, but a
// colleague's passport stays closed to him.
it.each([
  ['ann', 200],
  ['ada', 200],
  ['sam', 403],
  ['guest', 403],
])("answers %s with %i for a look at Ann's passport", async (who, status) => {
  const { cloud, project, headersOf } = await projectWith({ 'list/cafe': { members: ['ann', 'sam'] }, 'user/ada': { admin: true } });
  const address = await cloud.files.put(project, 'registerDriver/a.png', 'passport', 'image/png', { uid: 'ann', shopkey: 'cafe' });
  // Without its token the address still asks for the bytes, but now the rules decide.
  expect((await send(cloud.port, address.split('&token')[0], { headers: headersOf(who) })).status).toBe(status);
});

it('keeps a file from being a page of the app, and a drawing from running scripts', async () => {
  const { cloud, project } = await projectWith();
  const { headers } = await send(cloud.port, await cloud.files.put(project, 'a.svg', '<svg onload="steal()"/>', 'image/svg+xml'));
  expect(headers['content-disposition']).toBe('attachment');
  expect(headers['content-security-policy']).toMatch(/^sandbox;/);
  expect(headers['x-content-type-options']).toBe('nosniff');
});

// The file has ten bytes, at positions 0 to 9. A range that ends too late is cut to 8 and 9, one
// that begins at 10 has nothing to give, and an unknown unit is ignored, so the whole file comes.
it.each([
  { range: 'bytes=2-4', status: 206, text: '234' },
  { range: 'bytes=7-', status: 206, text: '789' },
  { range: 'bytes=-2', status: 206, text: '89' },
  { range: 'bytes=8-99', status: 206, text: '89' },
  { range: 'bytes=10-', status: 416, text: '' },
  { range: 'lines=1', status: 200, text: '0123456789' },
])('answers the range $range', async ({ range, status, text }) => {
  const { cloud, project } = await projectWith();
  const address = await cloud.files.put(project, 'a.gif', '0123456789', 'image/gif');
  expect(await send(cloud.port, address, { headers: { range } })).toMatchObject({ status, text });
});
