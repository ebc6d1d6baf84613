import { afterEach, expect, it, vi } from 'vitest';
import { DeviceStorage } from '#platform';
import { memoryStorage, simulatedShell } from '#testing';
import { GlobalVarService } from './global-var.service';

async function start(storage: DeviceStorage = memoryStorage()) {
  const gv = new GlobalVarService(storage, simulatedShell());
  await gv.ready;
  return gv;
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each([
  ['the skipped version under its own name', { skip: '2.4.1' }, { skipver: '2.4.1' }],
  ['an old terminal flag as Tyro', { eftPOS: true }, { eftPOS: 'tyro' }],
  ['the time of the mode "preparing"', { autoorderconfirm: '2', autoorderconfirmTime: '15' }, { autoorderconfirmTime: '15' }],
  ['that time also when the mode is a number', { autoorderconfirm: 2, autoorderconfirmTime: '15' }, { autoorderconfirmTime: '15' }],
  ['no time for another mode', { autoorderconfirm: '3', autoorderconfirmTime: '15' }, { autoorderconfirmTime: null }],
  ['a stored null as nothing stored', { locsetting: null }, { locsetting: { type: 'currentloc', range: 9 } }],
])('at start it reads %s', async (_, stored, fields) => {
  expect(await start(memoryStorage(stored))).toMatchObject(fields);
});

it('finds its settings again after a restart', async () => {
  const storage = memoryStorage();
  const before = await start(storage);
  const [home, work] = ['Home', 'Work'].map(address => ({ type: 'saved', range: 3, address }));
  before.addtoloclist(home);
  before.addtoloclist(work);
  before.setlocsetting(work);
  before.set_notireject(['rej_co']);
  before.save_receiptPrint('Counter');
  before.saveDocketPrint('Kitchen');
  before.setTyroSetting({ integratedReceipt: true, merchantCopy: true });
  before.tyroID.mid = '77';
  before.saveTyroID();
  await before.tempuid();

  const after = await start(storage);
  await after.tempuid();
  expect(before.tid).toMatch(/^[0-9a-z]{8}[0-9A-Za-z]{6}$/);
  expect(after).toMatchObject({
    loclist: [work, home],
    locsetting: work,
    notireject: ['rej_co'],
    receiptPrintSelected: 'Counter',
    docketPrintSelected: 'Kitchen',
    tyrosetting: { integratedReceipt: true, merchantCopy: true },
    tyroID: { mid: '77' },
    tid: before.tid,
  });
});

it('starts and works on a device whose storage refuses everything', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  const refuse = () => Promise.reject(new Error('denied'));
  const gv = await start(new DeviceStorage({ get: refuse, set: refuse, remove: refuse, keys: refuse, clear: refuse }));
  gv.skipupdate('2.4.1');
  await gv.clearstorage();
  expect(gv).toMatchObject({ skipver: '2.4.1', contactlimit: { num: 3 } });
});

it('allows three contact messages in quick succession, and more after a minute of quiet', async () => {
  const gv = await start();
  vi.useFakeTimers({ toFake: ['Date'] });
  const left = [0, 59_999, 1000, 1000, 60_000].map(pause => {
    vi.setSystemTime(Date.now() + pause);
    gv.setcontactlimit();
    return gv.contactlimit.num;
  });
  expect(left).toEqual([2, 1, 0, 0, 2]);
});

it('clears all but the skipped version and the contact limiter', async () => {
  const kept = { skip: '2.4.1', contactlimit: { num: 0, time: 5 } };
  const storage = memoryStorage({ ...kept, eftPOS: 'tyro', fontSize: 18 });
  await (await start(storage)).clearstorage();
  expect(Object.fromEntries(await storage.entries())).toEqual(kept);
});

it('holds each push topic once', async () => {
  const gv = await start();
  for (const topic of ['ann', 'cafe1', 'ann']) gv.set_subscribe_notilist(topic);
  gv.remove_subscribe_notilist('adminnoti');
  expect(gv.get_subscribe_notilist()).toEqual(['ann', 'cafe1']);
  gv.remove_subscribe_notilist('ann');
  expect(gv.get_subscribe_notilist()).toEqual(['cafe1']);
});
