import { expect, it, onTestFinished, vi } from 'vitest';
import { nextTurn, workAt, workFor } from './turns';

it('lets those rest who have kept the others waiting, strangers sooner than staff, and a shop for its triggers and all its staff, but nobody elsewhere', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const done: string[] = [];
  const step = (name: string, ms: number) => async () => {
    await nextTurn();
    vi.advanceTimersByTime(ms);
    done.push(name);
  };
  const work = (address: string, isStranger: boolean, ms = 1) =>
    workFor({ address, isStranger, uid: 'sam' }, step(`${address} ${isStranger ? 'stranger' : 'staff'}`, ms));
  const workIn = (crew: string, uid: string, ms = 1) =>
    workFor({ address: uid, isStranger: false, uid, crew }, step(`${uid} of ${crew}`, ms));
  const trigger = (shop: string, ms = 1) => workAt(shop, step(shop, ms));
  for (let order = 0; order < 20; order++) await work('cafe', true, 30);
  await work('home', true, 2000);
  await work('cafe', false, 2000);
  for (let account = 1; account < 17; account++) await workIn('den', `friend ${account}`, account < 16 ? 2000 : 4000);
  await trigger('list/bar', 10_000);
  for (let script = 0; script < 3; script++) await work('bar', false, 2000);
  await nextTurn();

  void work('home', true);
  void workIn('den', 'new friend');
  void work('bar', false);
  void trigger('list/bar');
  done.length = 0;
  await Promise.all([work('cafe', true), work('cafe', false), workIn('inn', 'ida'), trigger('list/cafe')]);
  await nextTurn();
  expect(done.sort()).toEqual(['cafe staff', 'cafe stranger', 'ida of inn', 'list/cafe']);
});
