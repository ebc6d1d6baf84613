import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openWorld, PROJECT } from './kit';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const pathOf = (page: Page) => new URL(page.url()).pathname;

async function openDrawer(page: Page) {
  await page.locator('ion-router-outlet#pages > .ion-page').first().waitFor();
  await page.locator('ion-menu').evaluate((drawer: HTMLIonMenuElement) => drawer.open());
}

it('registers a new person by phone from the drawer', async () => {
  const world = await openWorld();
  const page = await world.open('/home');
  await openDrawer(page);
  await button(page, 'Sign in').click();
  await page.getByLabel('Mobile number').fill('0412345678');
  await button(page, 'Send Code').click();
  await page.getByText('+61412345678').waitFor();
  await page.getByLabel('Code', { exact: true }).fill(world.cloud.accounts.codes(PROJECT).at(-1)!.code);
  await button(page, 'Verify').click();
  await page.getByLabel('Name', { exact: true }).fill('Jo Lee');
  await button(page, 'Submit').click();
  await button(page, 'Done').click();

  await page.locator('app-side-menu').getByText('Jo Lee').waitFor();
  const [created] = world.documents.list({ collection: 'user', where: [['contact', '==', '+61412345678']] });
  expect(created.data).toMatchObject({
    accounttype: 'Personal',
    name: 'Jo Lee',
    email: null,
    platform: 'web',
    createdDate: expect.any(Date),
  });
});

it('plays a phone: link, back button, network loss, a changed shop and a forced update', async () => {
  const world = await openWorld();
  const page = await world.open('/home', { as: 'owner', shell: 'android&version=2.3.9' });
  await openDrawer(page);
  const drawer = page.locator('app-side-menu');
  await drawer.getByText('Wattle & Rye').waitFor();
  await page.evaluate('shell.back()');
  await drawer.waitFor({ state: 'hidden' });

  await page.evaluate(`shell.openLink('${world.address}/becomepartner')`);
  await expect.poll(() => pathOf(page)).toBe('/becomepartner');
  await page.evaluate('shell.back()');
  await expect.poll(() => pathOf(page)).toBe('/home');

  await page.evaluate('shell.setConnected(false)');
  const notice = page.getByText('Network disconnected. Please check your network.');
  await notice.waitFor();
  world.documents.update('user/owner', { shopkey: 'cafe1', shopname: 'Test Cafe' });
  await page.evaluate('shell.setConnected(true)');
  await page.getByText('Your shop has been changed.').waitFor();
  await notice.waitFor({ state: 'hidden' });
  expect(await drawer.textContent()).toContain('Test Cafe');

  world.documents.set('app/options', { lockver: '2.4.0' });
  await page.evaluate('shell.pause(); shell.resume()');
  await button(page, 'Update').click();
  await page.getByText('Update required', { exact: true }).waitFor({ state: 'hidden' });
  await expect.poll(() => page.evaluate("shell.journal.of('opened').length")).toBe(1);
  await page.evaluate('shell.pause(); shell.resume()');
  await page.getByText('Update required', { exact: true }).waitFor();
});
