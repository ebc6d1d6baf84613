// How people get into the app.
import type { Page } from 'playwright-core';
import { button, tap } from './steps';
import { PROJECT, type World } from './world';

export async function openDrawer(page: Page) {
  await page.locator('ion-router-outlet#pages > .ion-page').first().waitFor();
  await page.locator('ion-menu').evaluate((drawer: HTMLIonMenuElement) => drawer.open());
  return page.locator('app-side-menu');
}

/** With the code that the control page shows. */
export async function registerByPhone(world: World, page: Page, number: string, name: string) {
  await tap(await openDrawer(page), 'Sign in');
  await page.getByLabel('Mobile number').fill(number);
  await tap(page, 'Send Code');
  await page.getByText(number.replace(/^0/, '+61')).waitFor();
  await page.getByLabel('Code', { exact: true }).fill(world.cloud.accounts.codes(PROJECT).at(-1)!.code);
  await tap(page, 'Verify');
  await page.getByLabel('Name', { exact: true }).fill(name);
  await tap(page, 'Submit');
  await tap(page, 'Done');
}

/** On a device that has not been a till before, the app then starts anew. */
export async function signInAtShop(page: Page, { email, password }: { email: string; password: string }, { restarts = true } = {}) {
  await tap(await openDrawer(page), 'Sign in');
  await tap(page, 'Restaurant sign in');
  await page.getByLabel('Email address').fill(email);
  await page.getByLabel('Password').fill(password);
  await Promise.all([restarts && page.waitForEvent('load'), button(page.locator('app-signin'), 'Sign in').click()]);
}

/** On the home page. */
export async function becomeBusiness(page: Page) {
  await tap(page, /^Select user type/);
  await tap(page, 'Business');
}
