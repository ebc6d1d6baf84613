import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Shop, UserProfile } from '#records';
import { openWorld } from './open-world';
import { button, sees, tap } from './steps';

const row = (page: Page, name: string) => page.getByRole('group', { name, exact: true });

async function fillIn(page: Page, fields: Record<string, string>) {
  for (const [label, text] of Object.entries(fields)) await page.getByLabel(label, { exact: true }).fill(text);
}

it('takes an owner from the sign-up to a running shop with staff', async () => {
  const world = await openWorld();
  const { documents } = world;
  const owner = await world.open('/register');
  const account = { Email: 'owner@bluedoor.example', Password: 'blue-door', 'Password Confirm': 'blue-door' };
  await fillIn(owner, { 'Shop Name': 'Blue Door Cafe', 'Your Name': 'Test Owner', ...account });
  await tap(owner, 'Submit');
  await sees(owner.locator('app-register'), 'Shop account registered!', 'Step remains.');

  await owner.getByText('Step 1. Register my shop on the list').click();
  await owner.getByText('Add Shop').waitFor();
  await owner.locator('[type=file]').setInputFiles('src/assets/favicon/apple-touch-icon.png');
  await fillIn(owner, {
    'Shop Name': 'Blue Door Cafe',
    'Short Description': 'Coffee',
    'Contact Number': '07 5550 0001',
    Address: '1 Test St',
  });
  await button(owner, 'Remove').waitFor();
  expect(await button(owner, 'Save').isDisabled()).toBe(true);
  await tap(owner, 'Confirm Address');
  await owner.getByText('* Your business will be shown to customers based on this location.').waitFor();
  await tap(owner, /^Sun/);
  await tap(owner, 'Ok');
  await tap(owner.getByRole('listitem', { name: 'Mon' }), 'Copy');
  await tap(owner, 'Save');
  await owner.getByText('Your shop is uploaded.').waitFor();
  const pending = owner.getByText('Pending for confirmation');
  await pending.waitFor();

  const [{ id: shopkey }] = documents.list<Shop>({ collection: 'list' }).filter(({ data }) => data.namelower === 'bluedoorcafe');
  const shop = () => documents.get<Shop>(`list/${shopkey}`)!;
  const uid = shop().uid!;
  expect(shop()).toMatchObject({ status: 0, members: [uid], position: { geohash: 'r7hgdp1z8' }, timeZoneId: 'Australia/Brisbane' });
  expect(shop().openhours?.[1]).toEqual({ day: 'Mon', text: 'AM 11:00~PM 2:30', memo: '' });
  expect(shop().searchKeyword?.slice(0, 7)).toEqual(['blue', 'blu', 'door', 'doo', 'cafe', 'caf', 'blued']);
  expect(documents.get<UserProfile>(`user/${uid}`)).toMatchObject({
    ...{ email: account.Email, name: 'Test Owner', nicknamelower: 'testowner', accounttype: 'Business' },
    ...{ shopkey, shopowner: 'owner', shoplist: [{ shopkey, role: 'owner' }] },
  });

  const admin = await world.open('/home', { as: 'developer', screen: 'tablet' });
  await admin.locator('ion-menu-button').click();
  await admin.locator('ion-menu').getByText('Business', { exact: true }).click();
  await admin.locator('ion-segment-button', { hasText: /^\s*Pending\s*$/ }).click();
  const listed = admin.locator('app-shop-row', { hasText: 'Blue Door Cafe' });
  await tap(listed, /Blue Door Cafe/);
  await tap(listed, 'Shoplist');
  await admin.getByRole('radio', { name: 'Manager' }).click();
  await tap(admin, 'Confirm');
  await admin.getByText('Added', { exact: true }).waitFor();
  await tap(listed, /^status 0/);
  await tap(admin, '6) Open');
  await pending.waitFor({ state: 'detached' });

  await admin.goBack();
  await tap(admin, 'Select user type');
  await tap(admin, 'Business Select');
  await tap(admin.locator('app-usertype'), /Blue Door Cafe/);
  await tap(admin, 'Settings');
  await tap(admin, /^Table POS/);
  for (const name of ['POS Option', 'Add Order', 'Customer Order', 'Customer Tablet'])
    await owner.getByRole('region', { name, exact: true }).waitFor();
  expect(await button(owner, /^Table POS/).isDisabled()).toBe(true);

  await row(owner, 'Delivery').getByRole('switch').click();
  await expect.poll(shop).toMatchObject({ POSTYPE: 'table', deliverable: false, takeawayable: true, dineinable: true });
  await tap(row(owner, 'Password for Management'), 'Edit');
  await owner.locator('ion-alert input').fill('1234');
  await tap(owner, 'Enter');
  await expect.poll(() => documents.get(`list/${shopkey}/private/codes`)).toMatchObject({ password_manage: '1234' });

  // The administrator's work is done, and the new colleague has the app open as a customer.
  await admin.close();
  const colleague = await world.open('/home', { as: 'customer' });
  await tap(owner, 'Home');
  await tap(owner, 'Select user type');
  await tap(owner, 'Business');
  await tap(owner, 'Staff');
  await tap(owner, 'Add Member');
  await tap(owner, 'Next');
  await owner.locator('ion-alert input').fill('0400 000 001');
  await tap(owner, 'Submit');
  await owner.getByText('Added new member.').waitFor();
  expect(documents.get(`list/${shopkey}/private/roles`)).toEqual({ [uid]: 'owner', customer: 'staff' });
  expect(shop().members).toEqual([uid, 'customer']);
  expect(documents.get('user/customer')).toMatchObject({ shopkey, shopowner: 'staff', shoplist: [{ shopname: 'Blue Door Cafe' }] });
  await tap(colleague, 'Select user type');
  await tap(colleague, 'Business');
  await sees(colleague.locator('app-business-panel'), 'Blue Door Cafe');
  await colleague.goto('/register');
  await colleague.getByText('The settings are locked').waitFor();
});
