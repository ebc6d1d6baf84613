import { expect, it } from 'vitest';

/** A module of its own, whose time passes only as it is told to: the cloud of other tests, which goes on in this process, would have to rest too. */
async function ownTurns() {
  const turns = (await import('./turns?own' as string)) as typeof import('./turns');
  let [now, worked] = [1000, 1000];
  Object.assign(turns.stopwatch, { now: () => now, worked: () => worked });
  return {
    ...turns,
    work: (ms: number) => void ([now, worked] = [now + ms, worked + ms]),
    standStill: (ms: number) => void (now += ms),
  };
}

it('lets those rest who have kept the others waiting, strangers sooner than staff, and a shop for its triggers and all its staff, but nobody elsewhere, nor whose disk stood still', async () => {
  const { nextTurn, workFor, workAt, work, standStill } = await ownTurns();
  const done: string[] = [];
  const step = (name: string, ms: number) => async () => {
    await nextTurn();
    work(ms);
    done.push(name);
  };
  const guest = (address: string, ms = 1) => workFor({ countedAs: address }, step(`guest at ${address}`, ms));
  const staff = (workplace: string, uid: string, ms = 1) => workFor({ countedAs: uid, uid, workplace }, step(`${uid} of ${workplace}`, ms));
  const trigger = (shop: string, ms = 1) => workAt(shop, step(shop, ms));
  for (let order = 0; order < 20; order++) await guest('cafe', 30);
  await guest('home', 2000);
  await workFor({ countedAs: 'pier' }, () => standStill(5000));
  await staff('cafe', 'sam', 2000);
  for (let account = 1; account < 6; account++) await staff('den', `friend ${account}`, account < 5 ? 2000 : 4000);
  await trigger('list/bar', 10_000);
  for (let script = 0; script < 3; script++) await staff('bar', 'bob', 2000);
  await nextTurn();

  void guest('home');
  void staff('den', 'new friend');
  void staff('bar', 'bob');
  void trigger('list/bar');
  done.length = 0;
  await Promise.all([guest('cafe'), guest('pier'), staff('cafe', 'sam'), staff('inn', 'ida'), trigger('list/cafe')]);
  await nextTurn();
  expect(done.sort()).toEqual(['guest at cafe', 'guest at pier', 'ida of inn', 'list/cafe', 'sam of cafe']);
});

it('lets the whole request of a till in between the steps of those who have kept it waiting, however many they are', async () => {
  const { nextTurn, workFor, work } = await ownTurns();
  const done: string[] = [];
  const request = (uid: string, ms: number, turns: number) =>
    workFor({ countedAs: uid, uid, workplace: `shop of ${uid}` }, async () => {
      for (let turn = 0; turn < turns; turn++) await nextTurn();
      work(ms);
      done.push(uid);
    });
  const scripts = ['script 1', 'script 2', 'script 3'];
  await Promise.all(scripts.map(uid => request(uid, 500, 1)));
  await nextTurn();

  done.length = 0;
  const others = scripts.map(uid => request(uid, 500, 1));
  await request('till', 1, 3);
  await Promise.all(others);
  expect(done.indexOf('till')).toBeLessThan(2);
});

it('lets a till in between the pieces of strangers, however many addresses they have', async () => {
  const { nextTurn, workFor, work } = await ownTurns();
  const done: string[] = [];
  const step = (name: string) => async () => {
    await nextTurn();
    work(10);
    done.push(name);
  };
  const strangers = Array.from({ length: 50 }, (_, at) => workFor({ countedAs: `address ${at}` }, step('stranger')));
  const kiosk = workFor({ countedAs: 'kiosk', uid: 'kiosk', workplace: 'beach' }, async () => {
    for (let turn = 0; turn < 4; turn++) await step('kiosk')();
  });
  await Promise.all([...strangers, kiosk]);
  expect(done.lastIndexOf('kiosk')).toBeLessThan(20);
});
