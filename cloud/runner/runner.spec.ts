/*
 * Tests the runner, and the documents it gives to functions, against a cloud started within the
 * test. Most tests write straight into the database, wait until the runner is idle, and then look
 * at what the triggers or jobs have noted. Several count turns of the event loop with
 * setImmediate, so the order in which runs begin and end is part of what they check. The tests of
 * restarts hand a data folder from one cloud to the next.
 */
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { collectionPath, docIn, docPath, menuPath } from '#records';
import { backUp } from '../backup';
import { arrayRemove, arrayUnion, type Reader } from '../functions/documents';
import type { Backend } from '../functions/function';
import { startCloud } from '../server';
import { projectWith, temporaryFolder } from '../services.fixture';
import { periodOf } from './timetable';

/**
 * Parts of the backend that a test leaves out are empty. A test that brings its own folder must
 * close the cloud itself, because when it closes is part of such a test.
 */
async function cloudWith(backend: Partial<Backend>, dataDir?: string) {
  const cloud = await startCloud({ backend: { functions: {}, triggers: {}, jobs: {}, ...backend }, dataDir });
  if (!dataDir) onTestFinished(() => cloud.close());
  return cloud;
}

describe('the documents', () => {
  const path = docPath<{ count: number; names?: string[] }>('counter/a');
  const seats = collectionPath<object>('seat');

  // Gives two ways into the same database: `stored` reads and writes it directly, behind the back
  // of any transaction, and `documents` is what a function would get.
  async function counter() {
    const { cloud, project, documents: stored } = await projectWith({ 'counter/a': { count: 0 } });
    return { stored, documents: cloud.runner.resources(project).documents };
  }
  // Reads through whatever it is given, so the same step can run inside a transaction or outside
  // one.
  const next = async (reader: Reader) => ({ count: (await reader.get(path))!.count + 1 });
  // Starts fifty pieces of work without waiting for one before the next.
  const manyAtOnce = (work: (index: number) => Promise<unknown>) => Promise.all(Array.from({ length: 50 }, (_, index) => work(index)));

  it('lose writes that rest on a read, unless a transaction holds both', async () => {
    const { stored, documents } = await counter();
    // All fifty read 0 before the first write lands, so each of them writes 1.
    await manyAtOnce(async () => documents.set(path, await next(documents)));
    expect(stored.get('counter/a')).toEqual({ count: 1 });

    // Goes on from the 1 left above: with no addition lost, 1 + 50 is 51.
    await manyAtOnce(() => documents.transaction(async transaction => transaction.set(path, await next(transaction))));
    expect(stored.get('counter/a')).toEqual({ count: 51 });
  });

  it('run a transaction again when its query has got a new result', async () => {
    const { stored, documents } = await counter();
    await manyAtOnce(index =>
      documents.transaction(async transaction => {
        // Each creates a seat under an id of its own, so the creations do not clash. Only the
        // changed result of the query can tell the other 49 that they must look again.
        if (!(await transaction.list({ collection: seats })).length) transaction.create(docIn(seats, index), {});
      }),
    );
    expect(stored.list({ collection: 'seat' })).toHaveLength(1);
  });

  it('let others through while a transaction that has met somebody takes long', async () => {
    const { stored, documents } = await counter();
    stored.set('counter/b', { count: 0 });
    const add = (id: string, meanwhile?: () => unknown) =>
      documents.transaction(async transaction => {
        // Read before `meanwhile` runs, so a change made there leaves this count out of date.
        const count = (await transaction.get(docPath<{ count: number }>('counter', id)))!.count + 1;
        await meanwhile?.();
        transaction.set(docPath<{ count: number }>('counter', id), { count });
      });
    let tries = 0;
    // The first try sets a to 5 behind its own back and has to run again. The second try waits for
    // a transaction on b, which would never end if the open one held up everybody. So a ends at 5
    // + 1 and b at 0 + 1.
    await add('a', () => (tries++ ? add('b') : stored.set('counter/a', { count: 5 })));
    expect([stored.get('counter/a'), stored.get('counter/b')]).toEqual([{ count: 6 }, { count: 1 }]);
  });

  it('store a transaction although somebody goes on changing what it has read', async () => {
    const { stored, documents } = await counter();
    let isDone = false;
    const adding = documents
      .transaction(async transaction => transaction.set(path, await next(transaction)))
      .finally(() => (isDone = true));
    // Overwrites the document in every turn until the transaction is stored, so a transaction that
    // merely tried again could lose each time.
    for (let count = 1; !isDone; count++) {
      stored.set('counter/a', { count: 10 * count });
      await setImmediate();
    }
    await adding;
    // The loop writes only multiples of ten. A last digit of 1, as in 30 + 1, shows that the
    // addition was stored and not overwritten afterwards.
    expect(stored.get<{ count: number }>('counter/a')!.count % 10).toBe(1);
  });

  it('refuse a read after a write, and store nothing of that transaction', async () => {
    const { stored, documents } = await counter();
    const backwards = documents.transaction(async transaction => {
      // The deletion comes before the read that is refused, so a count still at 0 below shows that
      // it was dropped too.
      transaction.delete(path);
      await next(transaction);
    });
    await expect(backwards).rejects.toThrow('reads before');
    expect(stored.get('counter/a')).toEqual({ count: 0 });
  });

  it('go on with a list after its last entry', async () => {
    const { stored, documents } = await counter();
    // Stored out of order, so that the page can only be right by sorting on the count: after 1
    // comes 2, and the limit leaves out 3.
    for (const count of [3, 1, 2]) stored.set(`item/c${count}`, { count });
    const page = await documents.list({
      collection: collectionPath<{ count: number }>('item'),
      orderBy: ['count'],
      startAfter: [1],
      limit: 1,
    });
    expect(page).toEqual([{ id: 'c2', data: { count: 2 } }]);
  });

  it('add to a list and take from it', async () => {
    const { stored, documents } = await counter();
    // The document has no such list yet, and `a` is given twice; taking it away once must still
    // leave only `b`.
    await documents.update(path, { names: arrayUnion('a', 'b', 'a') });
    await documents.update(path, { names: arrayRemove('a') });
    expect(stored.get('counter/a')).toEqual({ count: 0, names: ['b'] });
  });
});

it('tells a trigger of what is created, changed and deleted in its collection below any shop', async () => {
  const heard: unknown[] = [];
  const note = async (event: object) => heard.push(event);
  const cloud = await cloudWith({ triggers: { menu: { collection: menuPath('{shopkey}'), created: note, changed: note, deleted: note } } });
  const documents = cloud.firestore.project('p');
  // Near misses, none of which may be heard: the shop itself, a menu outside any shop, another
  // collection of the shop, and one below the dish.
  for (const path of ['list/cafe', 'menu/latte', 'list/cafe/review/a', 'list/cafe/menu/latte/size/large']) documents.set(path, {});
  // The second 4 changes nothing and sets off no event, so three writes give one creation and one
  // change.
  for (const price of [4, 4, 5]) documents.set('list/cafe/menu/latte', { price });
  documents.delete('list/cafe/menu/latte');
  // Triggers begin only after the commit, so nothing can be expected before this.
  await cloud.runner.idle();

  const place = { path: 'list/cafe/menu/latte', id: 'latte', params: { shopkey: 'cafe' }, at: expect.any(Date) };
  expect(heard).toEqual([
    { ...place, after: { price: 4 } },
    { ...place, before: { price: 4 }, after: { price: 5 } },
    { ...place, before: { price: 5 } },
  ]);
});

it('begins a run that is heavy only when the last one of its shop is over, and keeps no approved shop waiting for another', async () => {
  const steps: string[] = [];
  const created = async ({ id }: { id: string }) => {
    steps.push(`${id} begins`);
    // The length of the id sets how many turns a run takes: seven for `endless`, four for `late`,
    // one for `a`. That makes the order of the steps foreseeable.
    for (let turns = id.length; turns; turns--) await setImmediate();
    steps.push(`${id} ends`);
    // Shows that a failed run still lets the next of its shop, `b`, begin.
    if (id === 'a') throw new Error('This run fails.');
  };
  vi.spyOn(console, 'error').mockReturnValue();
  const cloud = await cloudWith({
    triggers: { heavy: { collection: collectionPath<object>('order'), inTurn: 'detail.shopkey', created } },
  });
  const documents = cloud.firestore.project('p');
  // The two shops with status 6 get lines of their own; the two with 0 share one.
  for (const [key, status] of Object.entries({ cafe: 6, bar: 6, mine: 0, yours: 0 })) documents.set(`list/${key}`, { status });
  const orders = { 'so long': 'mine', late: 'yours', endless: 'bar', a: 'cafe', b: 'cafe' };
  documents.batch(batch => {
    // The outer shopkey is the same everywhere and must be ignored: going by it would put all five
    // orders in one line. The shops are stored without the `cc_`.
    for (const [id, shopkey] of Object.entries(orders)) batch.set(`order/${id}`, { shopkey: 'cafe', detail: { shopkey: `cc_${shopkey}` } });
  });
  await cloud.runner.idle();
  // The first of each of the three lines begin together. `late` waits for `so long`, though their
  // shops differ, because neither shop is approved.
  expect(steps).toEqual([
    ...['so long begins', 'endless begins', 'a begins', 'a ends', 'b begins', 'b ends'],
    ...['so long ends', 'late begins', 'endless ends', 'late ends'],
  ]);
});

it('lets others in between the runs that one commit sets off', async () => {
  const turns: number[] = [];
  let turn = 0;
  const cloud = await cloudWith({
    triggers: { dear: { collection: collectionPath<object>('order'), created: async () => void turns.push(turn) } },
  });
  cloud.firestore.project('p').batch(batch => Array.from({ length: 60 }, (_, at) => batch.set(`order/${at}`, {})));
  // Counts the turns while the runs begin; twenty leave ample room for the six expected.
  for (; turn < 20; turn++) await setImmediate();
  // Empty documents count as one trigger each, and ten may begin in a turn, so 60 are spread over
  // 6.
  expect(new Set(turns).size).toBe(6);
});

it('runs a trigger again that a restart has cut off, but not one that failed, nor twice one that a start did not get over', async () => {
  const runs: string[] = [];
  let release = () => {};
  const released = new Promise<void>(resolve => (release = resolve));
  const created = async ({ id }: { id: string }) => {
    runs.push(id);
    if (id === 'failing') throw new Error('This order cannot be counted.');
    // Stays open until the end of the test, as a run would that is under way when the cloud stops.
    if (id === 'endless') await released;
  };
  const triggers = { count: { collection: collectionPath<object>('order'), created } };
  const told = vi.spyOn(console, 'error').mockReturnValue();
  let dataDir = temporaryFolder();
  const clouds = [await cloudWith({ triggers }, dataDir)];
  for (const id of ['done', 'failing', 'endless']) clouds[0].firestore.project('p').set(`order/${id}`, {});

  for (let start = 1; start <= 5; start++) {
    // Gives the runs a turn to begin before the folder is copied.
    await setImmediate();
    // What would be left if the cloud were killed now.
    const copy = join(temporaryFolder(), 'copy');
    backUp(dataDir, copy);
    // Each start goes on from the copy before it, while the earlier clouds stay open.
    clouds.push(await cloudWith({ triggers }, (dataDir = copy)));
  }
  // Must come before closing, since a cloud waits for its runs to end.
  release();
  await Promise.all(clouds.map(cloud => cloud.close()));
  // The first restart runs `endless` a second time. As that run is cut off as well, the later
  // starts leave it alone and log its path.
  expect(runs).toEqual(['done', 'failing', 'endless', 'endless']);
  expect(told).toHaveBeenCalledWith(expect.stringContaining('order/endless'));
});

it('runs a job once for a step of the clock, and makes up for a run that fell between two starts', async () => {
  const run = vi.fn(async () => undefined);
  // A period of some 1,900 years, so the minute's step below crosses no boundary.
  const [jobs, dataDir] = [{ yearly: { schedule: { everyMinutes: 1e9 }, run } }, temporaryFolder()];
  const period = 1e9 * 60_000;
  const first = await cloudWith({ jobs }, dataDir);
  await first.runner.advance('p', 60_000);
  expect(run).not.toHaveBeenCalled();
  await first.close();

  const second = await cloudWith({ jobs }, dataDir);
  // Puts the clock two periods ahead before the runner first looks, as after a long stop. Two
  // steps have passed, but only one run makes up for them, and the second look within `advance`
  // adds none.
  vi.spyOn(second.runner, 'lead').mockReturnValue(2 * period);
  await second.runner.advance('p', 0);
  await second.close();
  expect(run).toHaveBeenCalledOnce();
});

// The end of the second span is a minute short of the next four o'clock. In the third, Sydney's
// clocks go back an hour, so 24 and a half hours pass without reaching four again.
it.each([
  ['2026-03-02T03:59+11:00', '2026-03-02T04:00+11:00', 1],
  ['2026-03-02T04:00+11:00', '2026-03-03T03:59+11:00', 0],
  ['2026-04-04T04:00+11:00', '2026-04-05T03:30+10:00', 0],
])('a job of four o’clock in Sydney comes due between %s and %s: %i times', (from, to, times) => {
  // The number of the period goes up by one whenever the job comes due, so the difference counts
  // the runs.
  const periodAt = (time: string) => periodOf({ dailyAt: '04:00', timeZone: 'Australia/Sydney' }, new Date(time));
  expect(periodAt(to) - periodAt(from)).toBe(times);
});
