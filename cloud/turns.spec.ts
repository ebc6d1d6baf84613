import { expect, it, onTestFinished, vi } from 'vitest';
import { nextTurn, workFor } from './turns';

it('lets a stranger rest who has kept the others waiting, but neither the staff at the same address nor anybody elsewhere', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const done: string[] = [];
  const work = (address: string, isStranger: boolean, ms = 1) =>
    workFor({ address, isStranger }, async () => {
      await nextTurn();
      vi.advanceTimersByTime(ms);
      done.push(`${address} ${isStranger ? 'stranger' : 'staff'}`);
    });
  for (let order = 0; order < 20; order++) await work('cafe', true, 30);
  await work('home', true, 2000);
  await nextTurn();

  void work('home', true);
  done.length = 0;
  await Promise.all([work('cafe', true), work('home', false)]);
  await nextTurn();
  expect(done.sort()).toEqual(['cafe stranger', 'home staff']);
});
