import { expect, it } from 'vitest';
import type { Order } from '#records';
import { line } from '#testing/records';
import { bump, openKitchen, placeOrder, prepareCafe } from './kitchen-steps';
import { openWorld, PROJECT } from './open-world';
import { scriptsFetched, sees, tap, tapTopmost } from './steps';

it('a cook brings back a docket and a dish that were finished too early', async () => {
  const world = await openWorld();
  const stored = () => world.documents.get<Order>('order/a');
  prepareCafe(world);
  placeOrder(world, 'a');
  const page = await openKitchen(world);
  await bump(page);
  await tap(page, 'History');
  await sees(page.locator('app-kds-history'), 'Table 5', '2 x [Bar] Beer', 'Ready');
  await page.locator('app-kds-history').getByText('Burger').click();
  await sees(page.locator('app-kds-docket'), 'Restored');

  for (const [answer, state] of [
    ['Cancel', 3],
    ['Restore', 1],
  ] as const) {
    await page.locator('.sv-line', { hasText: 'Beer' }).click();
    await sees(page.locator('ion-alert'), 'Restore Ready Item');
    await tapTopmost(page, answer);
    await page.locator('ion-alert').waitFor({ state: 'detached' });
    await expect.poll(stored).toMatchObject({ detail: { state: 2 }, itemstate: { item_0: 3, item_1: state } });
  }
});

it('the display moves on to the new day at the reset hour', async () => {
  const world = await openWorld();
  const at = (time: string) => new Date(`2026-03-04T${time}+10:00`);
  prepareCafe(world, { resettime: 5 });
  placeOrder(world, 'forgotten', at('02:30'));
  const page = await openKitchen(world, { time: at('04:50') });
  await sees(page.locator('app-kds-docket'), 'Table 5');
  await page.clock.fastForward('11:00');
  placeOrder(world, 'early', at('05:00:10'), { tableno: 12 });
  await expect.poll(() => page.locator('app-kds-docket .place').allInnerTexts()).toEqual(['Table 12']);
});

it('a station without a network says so, keeps its taps, and is right again by itself', async () => {
  const world = await openWorld({ expectedErrors: /ERR_INTERNET_DISCONNECTED|Could not reach|cleardot/ });
  prepareCafe(world);
  placeOrder(world, 'a');
  const page = await openKitchen(world);
  const warning = page.getByText('No connection to new orders');
  await scriptsFetched(page);

  await page.context().setOffline(true);
  await warning.waitFor();
  await bump(page);
  await sees(page.locator('app-kds'), 'Waiting new order');
  placeOrder(world, 'b', new Date(), { item: [line({ menuname: 'Soup', category: 'Food' })] });

  await page.context().setOffline(false);
  await warning.waitFor({ state: 'detached' });
  await sees(page.locator('app-kds-docket'), 'Soup');
  await expect.poll(() => world.documents.get<Order>('order/a')?.detail.state).toBe(3);
});

it('a station whose orders are refused says so, and asks until it gets them', async () => {
  const world = await openWorld();
  prepareCafe(world);
  placeOrder(world, 'a');
  const refusal = world.cloud.switches.add({ project: PROJECT, activity: 'read', target: 'order', outcome: 'refuse' });
  const page = await openKitchen(world);
  await page.getByText('No connection to new orders').waitFor();
  world.cloud.switches.remove(refusal);
  await page.locator('app-kds-docket').waitFor();
});
