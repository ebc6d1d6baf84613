import { join } from 'node:path';
import * as sdk from 'firebase/firestore';
import { expect, it, onTestFinished } from 'vitest';
import { backUp, restore } from './backup';
import { connect, follow } from './firestore/sdk.fixture';
import { projectFile, startCloud } from './server';
import { temporaryFolder } from './services.fixture';

async function cloudIn(dataDir: string, port = 0) {
  const cloud = await startCloud({ dataDir, port, ownerToken: true });
  onTestFinished(() => cloud.close());
  return { ...cloud, documents: cloud.firestore.project('p') };
}

it('makes of a running cloud a folder that another starts from, and never writes over one', async () => {
  const [dataDir, target] = [temporaryFolder(), join(temporaryFolder(), 'monday')];
  const running = await cloudIn(dataDir);
  running.documents.set('bill/a', { total: 4.5 });
  await running.accounts.create('p', { uid: 'olive', email: 'olive@example.com' });
  await running.files.put('p', 'logo.png', 'picture', 'image/png');

  backUp(dataDir, target);
  running.documents.set('bill/b', { total: 9 });
  expect(() => backUp(dataDir, target)).toThrow('exists already');

  const { documents, accounts, files } = await cloudIn(target);
  expect(documents.list({ collection: 'bill' })).toEqual([{ id: 'a', data: { total: 4.5 } }]);
  expect(accounts.find('p', 'uid', 'olive')).toMatchObject({ email: 'olive@example.com' });
  expect(String(await files.read(files.get('p', 'logo.png')!))).toBe('picture');
});

it('has devices take the restored state, and the present one when that comes back', { timeout: 90_000 }, async () => {
  const [dataDir, backup] = [temporaryFolder(), join(temporaryFolder(), 'monday')];
  const before = await cloudIn(dataDir);
  before.documents.set('menu/pie', { price: 5 });
  before.documents.set('menu/tart', { price: 6 });
  backUp(dataDir, backup);
  const till = connect(before.origin, 'p');
  const menu = follow(sdk.collection(till, 'menu'));
  const dearest = follow(sdk.query(sdk.collection(till, 'menu'), sdk.orderBy('price', 'desc'), sdk.limit(1)));
  const isShown = (...dishes: Record<string, object>[]) =>
    expect.poll(() => [menu, dearest].map(({ results }) => results.at(-1)), { timeout: 40_000 }).toEqual(dishes);

  const present = { pie: { price: 50 }, cake: { price: 60 } };
  before.documents.set('menu/pie', present.pie);
  before.documents.delete('menu/tart');
  before.documents.set('menu/cake', present.cake);
  await isShown(present, { cake: present.cake });
  await before.close();

  const restored = await cloudIn(backup, before.port);
  await isShown({ pie: { price: 5 }, tart: { price: 6 } }, { tart: { price: 6 } });
  await restored.close();

  await cloudIn(dataDir, before.port);
  await isShown(present, { cake: present.cake });
});

it("brings back what was wiped of one shop's set-up, and leaves its other documents and all other shops as they are", async () => {
  const [dataDir, backup] = [temporaryFolder(), join(temporaryFolder(), 'monday')];
  const before = await cloudIn(dataDir);
  const put = (cloud: typeof before, documents: Record<string, object>) =>
    Object.entries(documents).forEach(([path, data]) => cloud.documents.set(path, data));
  put(before, {
    'list/mine/menu/pie': { name: 'Pie', price: 5 },
    'list/other/menu/pie': { name: 'Pie', price: 6 },
    'voucher/v': { shopkey: 'mine', state: 'open' },
    'bill/b': { shopkey: 'mine', total: 5 },
  });
  backUp(dataDir, backup);
  before.documents.delete('list/mine/menu/pie');
  put(before, {
    'list/mine/menu/tart': { name: 'Tart' },
    'list/other/menu/pie': { name: 'Pie', price: 7 },
    'voucher/v': { shopkey: 'mine', state: 'expired' },
    'bill/b': { shopkey: 'mine', total: 6 },
  });
  await before.close();

  expect(restore(dataDir, backup, 'mine', ['menu', 'voucher'], projectFile('firestore.indexes.json'))).toBe(2);
  const { documents } = await cloudIn(dataDir);
  const names = documents.list({ collection: 'list/mine/menu', where: [['name', '>', '']], orderBy: [['name', 'asc']] });
  expect(names.map(({ id }) => id)).toEqual(['pie', 'tart']);
  expect(documents.list({ collection: 'voucher', where: [['state', '==', 'open']] })).toHaveLength(1);
  expect(documents.get('list/other/menu/pie')).toMatchObject({ price: 7 });
  expect(documents.get('bill/b')).toMatchObject({ total: 6 });
});
