// How a new shop comes to be listed and run.
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, sees, tap } from './steps';
import type { World } from './world';

/**
 * Labels must match in full: "Password" would otherwise also find "Password Confirm", and filling
 * fails when a label fits two fields.
 */
async function fillIn(page: Page, fields: Record<string, string>) {
  for (const [label, text] of Object.entries(fields)) await page.getByLabel(label, { exact: true }).fill(text);
}

/** Leads to the form for the shop. */
export async function signUp(page: Page, { shop, name, email, password }: Record<'shop' | 'name' | 'email' | 'password', string>) {
  await fillIn(page, { 'Shop Name': shop, 'Your Name': name, Email: email, Password: password, 'Password Confirm': password });
  await tap(page, 'Submit');
  await sees(page.locator('app-register'), 'Shop account registered!', 'Step remains.');
  await page.getByText('Step 1. Register my shop on the list').click();
  // The form is open when this returns, so registerShop can follow directly.
  await page.getByText('Add Shop').waitFor();
}

/** Open for lunch on Sundays and Mondays. It then waits for approval. */
export async function registerShop(page: Page, name: string) {
  // The path is relative to the directory in which the tests are run.
  await page.locator('[type=file]').setInputFiles('src/assets/favicon/apple-touch-icon.png');
  await fillIn(page, { 'Shop Name': name, 'Short Description': 'Coffee', 'Contact Number': '07 5550 0001', Address: '1 Test St' });
  await button(page, 'Remove').waitFor();
  // This is read once, without waiting, which is why the wait for Remove comes first. The text
  // fields are filled by now, yet saving stays barred while the address is unconfirmed and no
  // opening hours are set.
  expect(await button(page, 'Save').isDisabled()).toBe(true);
  await tap(page, 'Confirm Address');
  await page.getByText('* Your business will be shown to customers based on this location.').waitFor();
  // Sunday must be set first, with the hours that the dialog proposes, because Copy then gives
  // Monday the same hours.
  await tap(page, /^Sun/);
  await tap(page, 'Ok');
  await tap(page.getByRole('listitem', { name: 'Mon' }), 'Copy');
  await tap(page, 'Save');
  await page.getByText('Your shop is uploaded.').waitFor();
  await page.getByText('Pending for confirmation').waitFor();
}

/** An administrator opens the shop, with cards in the app, and goes to its settings. */
export async function approveShop(world: World, name: string) {
  const admin = await world.open('/home', { as: 'developer', screen: 'tablet' });
  await admin.locator('ion-menu-button').click();
  await admin.locator('ion-menu').getByText('Business', { exact: true }).click();
  await admin.locator('ion-segment-button', { hasText: /^\s*Pending\s*$/ }).click();
  // The row is looked up again at each use, so it stays valid while the list changes with the
  // steps below.
  const listed = admin.locator('app-shop-row', { hasText: name });
  await listed.getByRole('button').first().click();
  // Gives the administrator the role of manager, so that the shop can be picked by name under
  // Business Select further down. The shop's own list of members does not grow by this.
  await tap(listed, 'Shoplist');
  await admin.getByRole('radio', { name: 'Manager' }).click();
  await tap(admin, 'Confirm');
  await admin.getByText('Added', { exact: true }).waitFor();
  await tap(listed, 'App Pay');
  // A newly registered shop has status 0, so this step finds its button only on a shop that has
  // not been opened yet.
  await tap(listed, /^status 0/);
  await tap(admin, '6) Open');
  await admin.getByText('Status set Open').waitFor();

  // The rest is done from the shop's side: the administrator switches to a business user of this
  // shop. The page is returned still open on the settings, and the caller has to close it.
  await admin.goBack();
  await tap(admin, /^Select user type/);
  await tap(admin, 'Business Select');
  await admin.locator('app-usertype').getByRole('button', { name }).click();
  await tap(admin, 'Settings');
  return admin;
}

/** A setting of the hub. */
export const setting = (page: Page, name: string) => page.getByRole('group', { name, exact: true });

/** In the settings. */
export async function setManagementPassword(page: Page, password: string) {
  // The search is limited to this one setting, as other settings may have an Edit button too.
  await tap(setting(page, 'Password for Management'), 'Edit');
  await page.locator('ion-alert input').fill(password);
  // Returns without waiting for the password to be stored, so a caller that reads it must poll.
  await tap(page, 'Enter');
}

/** From the business home page. The person has an account with this number. */
export async function addMember(page: Page, number: string) {
  await tap(page, 'Staff');
  await tap(page, 'Add Member');
  await tap(page, 'Next');
  await page.locator('ion-alert input').fill(number);
  await tap(page, 'Submit');
  // After this notice the roles and members can be read from the store without polling.
  await page.getByText('Added new member.').waitFor();
}
