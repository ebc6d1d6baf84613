import { expect, it, onTestFinished, vi } from 'vitest';
import { nextTurn, workFor } from './turns';

it('lets those rest who have kept the others waiting, strangers sooner than staff, and nobody elsewhere', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const done: string[] = [];
  const work = (address: string, isStranger: boolean, ms = 1) =>
    workFor({ address, isStranger, uid: 'sam' }, async () => {
      await nextTurn();
      vi.advanceTimersByTime(ms);
      done.push(`${address} ${isStranger ? 'stranger' : 'staff'}`);
    });
  for (let order = 0; order < 20; order++) await work('cafe', true, 30);
  await work('home', true, 2000);
  await work('cafe', false, 2000);
  for (let script = 0; script < 3; script++) await work('bar', false, 2000);
  await nextTurn();

  void work('home', true);
  void work('bar', false);
  done.length = 0;
  await Promise.all([work('cafe', true), work('cafe', false)]);
  await nextTurn();
  expect(done.sort()).toEqual(['cafe staff', 'cafe stranger']);
});
