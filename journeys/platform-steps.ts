// What the platform's own staff switch on for a shop.
import { expect } from 'vitest';
import type { Shop, TestFeature } from '#records';
import { setting } from './new-shop-steps';
import { button, tap } from './steps';
import type { World } from './world';

/** A developer who looks after this shop, on its business home page or another. */
function openAsDeveloper(world: World, shopkey: string, path: string) {
  world.documents.update('user/developer', { shopkey });
  return world.open(path, { as: 'developer', screen: 'tablet', stored: { savedcont: 'business' } });
}

export async function switchFeatureOn(world: World, shopkey: string, feature: TestFeature) {
  const page = await openAsDeveloper(world, shopkey, '/home');
  await button(page, feature).last().click();
  // The chip shows it before the server has it.
  await expect.poll(() => world.documents.get<Shop>(`list/${shopkey}`)?.testfeature?.[feature]).toBe(true);
  await page.context().close();
}

export async function switchPlatesOn(world: World, shopkey: string) {
  const page = await openAsDeveloper(world, shopkey, '/register');
  await tap(page, 'Sushi Plate');
  await setting(page, 'Use Plate Item').getByRole('switch').click();
  await expect.poll(() => world.documents.get<Shop>(`list/${shopkey}`)?.plateitem).toBe(true);
  await page.context().close();
}

/** Named by its place and key: `1: grill1`. */
export async function deleteCode(world: World, shopkey: string, name: string) {
  const page = await openAsDeveloper(world, shopkey, '/register');
  await tap(page, 'Manage QR Code');
  await page.getByRole('checkbox', { name }).click();
  await tap(page, 'Delete');
  await page.getByText('Removed the QR Code list.').waitFor();
  await page.context().close();
}

/** Its card payments then go into this account of the shop's own, each day. */
export async function setAccount(world: World, shopkey: string, store: string, account: string) {
  const page = await openAsDeveloper(world, shopkey, '/register');
  await tap(setting(page, 'Account Set'), 'Edit');
  await page.getByPlaceholder('store Name').fill(store);
  await page.getByPlaceholder('balanceAcc ID').fill(account);
  await tap(page, 'Confirm');
  await page.getByText('Updated!!').waitFor();
  await page.context().close();
}
