import { expect, it } from 'vitest';
import { deviceOn, order, type Prepared, projectWith } from '#testing';
import { ApplicantPage } from './applicant/applicant.page';
import { ApppaidchkPage } from './apppaidchk/apppaidchk.page';
import { OpenaiTestPage, setCommandSentenceFormat } from './openai-test/openai-test.page';
import { OtherPage } from './other/other.page';
import { QrscanreportPage } from './qrscanreport/qrscanreport.page';

async function developerWith(documents: Prepared = {}) {
  const project = await projectWith({ 'user/dana': { admin: true, developer: true }, ...documents });
  return { project, device: await deviceOn(project, { uid: 'dana', session: true }) };
}

it('rings for a cart order that differs by a cent, and copies it once', async () => {
  const { orderinfo, detail } = order();
  const cart = (ordertotal: number, at: number) => ({ orderinfo: { ...orderinfo, ordertotal, orderdate: new Date(at) }, detail });
  const { project, device } = await developerWith({
    'order/a': cart(10, 1),
    'cartOrderData/a': cart(10, 1),
    'cartOrderData/b': cart(10.01, 2),
  });
  const page = device.make(ApppaidchkPage);
  await page.ionViewWillEnter();
  await expect.poll(() => page.cartOrder?.map(({ exist }) => exist), { timeout: 10_000 }).toEqual([false, true]);
  expect(device.shell.journal.of('sound')).toHaveLength(1);
  const colleague = device.make(ApppaidchkPage);
  await Promise.all([page, page, colleague].map(watcher => watcher.moveToOrder(page.cartOrder![0])));
  expect(await project.db.list({ collection: 'order' })).toHaveLength(2);
});

it('posts news once, with the audience as a number', async () => {
  const { project, device } = await developerWith();
  const page = device.make(OtherPage, { subtitle: 'Sub', title: 'Main', content: 'Text', status: '8' });
  await Promise.all([page.post(), page.post()]);
  expect(await project.db.list({ collection: 'news' })).toMatchObject([{ data: { title: 'Main', status: 8 } }]);
  expect([page.title, page.canPost]).toEqual(['', false]);
});

it('sorts the scans of all shops, with one direction for all columns', async () => {
  const scans = (shopnanme: string, count: number) => ({ shopnanme, count, lastScanedDate: new Date() });
  const { project, device } = await developerWith({
    'ananlytics/a/performance/x': scans('B', 10),
    'ananlytics/b/performance/x': scans('C', 9),
    'ananlytics/c/performance/x': scans('A', 10),
  });
  const page = device.make(QrscanreportPage);
  await page.getdata();
  const sortedBy = (type: 'NAME' | 'COUNT') => (page.sortBy(type), page.shown.map(row => row.NAME).join(''));
  expect([sortedBy('NAME'), sortedBy('COUNT'), sortedBy('COUNT')]).toEqual(['ABC', 'BAC', 'CBA']);

  // Anybody who scans a code writes one.
  project.readAtMost({ atOnce: 2100, inAll: 2100 });
  project.cloud.firestore.project(project.id).batch(batch => {
    for (let at = 0; at < 2500; at++) batch.set(`ananlytics/d/performance/${at}`, scans('D', 1));
  });
  await page.getdata();
  expect([page.failed, page.result.length]).toEqual([false, 2503]);
});

it('lists the ten newest applicants, the newest last, and the others after them', async () => {
  const applications = Array.from({ length: 12 }, (_, at) => [
    `userdetail/u${at}`,
    { name: `${at}`, licence: '', createdDate: new Date(at) },
  ]);
  const page = (await developerWith(Object.fromEntries(applications))).device.make(ApplicantPage);
  await page.getdata();
  expect(page.userlist.map(({ name }) => name).join()).toBe('2,3,4,5,6,7,8,9,10,11');
  expect(page.hasMore).toBe(true);
  await page.getdata();
  expect([page.userlist.length, page.hasMore]).toEqual([12, false]);
});

it('shows a translation, keeps it when the text AI fails, and empties it for an answer that is no JSON', async () => {
  const { project, device } = await developerWith();
  const page = device.make(OpenaiTestPage, { inputText: 'hello' });
  expect(setCommandSentenceFormat('hello')).toHaveLength(223);
  await page.onTranslation();
  page.inputText = 'gibberish';
  const allow = project.refuse('function', 'textCompletion');
  await page.onTranslation();
  expect(page.transTexts?.korean).toBe('안녕하세요');
  allow();
  await page.onTranslation();
  expect(page.transTexts).toEqual({});
});
