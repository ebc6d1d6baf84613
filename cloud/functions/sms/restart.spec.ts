import { fork } from 'node:child_process';
import { once } from 'node:events';
import { expect, it, onTestFinished } from 'vitest';
import type { CampaignConfirmation } from '#records/campaign';
import { openDisk } from '../../disk';
import { projectFile, startCloud } from '../../server';
import { send, temporaryFolder } from '../../services.fixture';
import { settings } from '../../settings';

const PROJECT = 'campaigns';
const contacts = Array.from({ length: 1000 }, (_, at) => `+614${10_000_000 + at}`);

it('gives each of 1,000 people one message, and bills once, when the cloud is killed in the middle', { timeout: 120_000 }, async () => {
  const dataDir = temporaryFolder();
  const before = await startCloud({ dataDir });
  before.firestore.project(PROJECT).batch(batch => {
    batch.set('list/cafe', { name: 'Cafe', status: 1, testfeature: { smsMarketing: true } });
    contacts.forEach((contact, at) => batch.set(`list/cafe/subscriber/${at}`, { contact, sbid: at.toString(32), subscribeStatus: true }));
  });
  await before.runner.advance(PROJECT, 0);
  await before.close();

  const child = fork(projectFile('cloud/firestore/process.fixture.ts'), ['0', dataDir], { execArgv: ['--import', 'tsx'] });
  onTestFinished(() => void child.kill('SIGKILL'));
  const [port] = (await once(child, 'message')) as [number];
  const carriersDisk = openDisk(dataDir, 'services');
  const reached = () => carriersDisk.prepare('SELECT recipient FROM text_message ORDER BY recipient').pluck().all();
  const groups = [{ name: 'All Subscribers', contacts }];
  const data: CampaignConfirmation = { shopkey: 'cafe', id: 'monday', wasSaved: false, mainMessage: 'Free coffee', groups };
  await send(port, `/${PROJECT}/${settings.region}/confirmSmsCampaign`, { headers: { authorization: 'Bearer owner' }, body: { data } });
  // Without giving way, or a busy machine would let the cloud finish first.
  for (const giveUp = Date.now() + 60_000; reached().length < 100 && Date.now() < giveUp;);
  child.kill('SIGKILL');
  await once(child, 'exit');
  expect(reached().length).toSatisfy((count: number) => count >= 100 && count < 1000);

  const after = await startCloud({ dataDir });
  onTestFinished(() => after.close());
  // The first minute sends them, the next one finds that all have left.
  for (let minute = 0; minute < 2; minute++) await after.runner.advance(PROJECT, 60_000);
  const documents = after.firestore.project(PROJECT);
  expect(reached()).toEqual(contacts);
  expect(documents.list({ collection: 'sms' }).filter(({ data }) => data['sentDate'])).toHaveLength(1000);
  expect(documents.get('list/cafe/info/smsSetting')).toMatchObject({ totalSent: 1000, expenseUntilNow: 180 });
  expect(documents.get('list/cafe/smslist/monday')).not.toHaveProperty('sending');
  carriersDisk.close();
});
