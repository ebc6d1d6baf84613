import { expect, it, onTestFinished, vi } from 'vitest';
import { databaseWith, order } from '#testing';
import type { Sent } from './order-sender';
import { Placement } from './placement';

async function sending() {
  const db = await databaseWith({});
  const placement = new Placement(db);
  const events = { placed: vi.fn(), refused: vi.fn(), failed: vi.fn() };
  let answer!: (sent: Sent) => void;
  const sent = new Promise<Sent>(resolve => (answer = resolve));
  onTestFinished(() => {
    vi.useRealTimers();
    placement.release();
  });
  return {
    db,
    placement,
    events,
    answer,
    start: () => placement.doneFunc({ id: 'a', orderdata: order(), useshortno: true }, sent, events),
  };
}

it('gives up after eleven seconds, and still takes a late answer', async () => {
  const { placement, answer, start } = await sending();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const done = start();
  vi.advanceTimersByTime(10_900);
  expect(placement.processFailed).toBe(false);
  vi.advanceTimersByTime(100);
  expect(placement.processFailed).toBe(true);

  answer({ placed: { id: 'a', shortno: 7 } });
  await done;
  expect(placement).toMatchObject({ passingdone: true, processFailed: false, shortno: 7 });
});

it('turns a failure into a success when the order turns out to be stored', async () => {
  const { db, placement, events, answer, start } = await sending();
  answer({});
  await start();
  expect(placement.processFailed).toBe(true);

  await db.set('order/a', order({ orderinfo: { shortno: 7 } }));
  await db.update('order/a', { 'detail.state': 2 });
  await expect.poll(() => placement.orderdonedata?.detail.state).toBe(2);
  expect([placement.processFailed, events.placed.mock.calls]).toEqual([false, [[{ id: 'a', shortno: 7 }]]]);
});
