import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { backUp } from './backup';
import { startCloud } from './server';
import { temporaryFolder } from './services.fixture';

async function cloudIn(dataDir: string) {
  const cloud = await startCloud({ dataDir });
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
