/*
 * Walks through an order from both sides and saves a screenshot at each stage: a guest orders at a
 * table, then staff sign in, open table 1, look at the kitchen display and go to the checkout. It
 * starts no server, so the app must already answer on port 8300. The guest's part comes first, so
 * that the order has been placed before staff look at the table.
 */
import { chromium } from 'playwright-core';
import { launchOptions } from './journeys/world';
const out = '/tmp/lead/tour';
import { mkdirSync } from 'node:fs';
mkdirSync(out, { recursive: true });
const browser = await chromium.launch(launchOptions());
const base = 'http://localhost:8300';
const open = async (vp: any, path: string) => {
  const ctx = await browser.newContext({ baseURL: base, viewport: vp, locale: 'en-AU', timezoneId: 'Australia/Brisbane' });
  ctx.setDefaultTimeout(60000);
  const p = await ctx.newPage();
  p.on('console', m => m.type() === 'error' && console.log('ERR', m.text()));
  await p.goto(path);
  return p;
};
const phone = { width: 390, height: 844 },
  tablet = { width: 1180, height: 820 };
/**
 * Waits 1.5 seconds for the screen to settle, then writes the picture; a name used twice
 * overwrites the earlier one.
 */
const shot = (p: any, n: string) => p.waitForTimeout(1500).then(() => p.screenshot({ path: `${out}/${n}.png` }));
const guest = await open(phone, '/q/table1');
await guest.locator('button.sv-item', { hasText: 'Ricotta' }).first().waitFor();
await shot(guest, 'g1');
await guest.locator('button.sv-item', { hasText: 'Ricotta' }).first().click();
await shot(guest, 'g2');
await guest.getByRole('button', { name: 'Add to Cart' }).click();
// The detail has to be gone before the cart is opened, and the button's name, 'Cart, 1', matches
// only once the dish has been counted.
await guest.locator('app-detail').waitFor({ state: 'detached' });
await guest.getByRole('button', { name: 'Cart, 1' }).click();
await shot(guest, 'g3');

await guest.getByRole('button', { name: 'Place order' }).click();
await guest.waitForTimeout(4000);
await shot(guest, 'g4');
/**
 * Each call gets a browser context of its own, so nobody is signed in at the start. The page is
 * returned after a fixed wait of 4 seconds, without a check that the sign-in worked.
 */
async function signIn(path: string, email: string, vp: any) {
  const p = await open(vp, '/home');
  await p.locator('ion-menu-button').click();
  await p.getByRole('button', { name: 'Sign in' }).click();
  await p.locator('app-signin').getByRole('button').first().click();
  await p.waitForTimeout(800);
  await shot(p, 'signin');
  await p.getByLabel('Email').first().fill(email);
  await p.getByLabel('Password').first().fill('servora');
  await shot(p, 'signin2');
  await p.keyboard.press('Enter');
  await p.waitForTimeout(4000);
  await shot(p, 'signed');
  return p;
}
const staff = await signIn('/home', 'staff@example.com', tablet);
await staff.getByRole('button', { name: 'Select user type' }).click();
await shot(staff, 'type');
await staff
  .getByRole('button', { name: /^Business/ })
  .first()
  .click();
await staff.waitForTimeout(1500);
await shot(staff, 'business');

await staff.getByRole('button', { name: /^Order Management/ }).click();
await staff.locator('[data-table="1"]').waitFor();
await staff.waitForTimeout(3000);
await shot(staff, 'b1');
/**
 * A page of the same context shares its storage, so the kitchen display needs no sign-in of its
 * own.
 */
const cook = await staff.context().newPage();
await cook.goto('/kds');
await cook.waitForTimeout(3000);
await staff.bringToFront();
await staff.locator('[data-table="1"] button').first().click();
await shot(staff, 'b2');
console.log((await staff.locator('button:visible').allInnerTexts()).join('|'));
// An order may offer nothing to confirm. The click then gives up after the 60 second timeout, a
// line is logged and the tour goes on.
await staff
  .getByRole('button', { name: 'Confirm', exact: true })
  .first()
  .click()
  .catch(e => console.log('no confirm'));
await shot(staff, 'b3');
await cook.bringToFront();
await shot(cook, 'k1');
await staff.bringToFront();
await staff.getByRole('button', { name: 'Check Out' }).first().click();
await staff.locator('app-payatshop').waitFor();
await staff.waitForTimeout(2000);
await shot(staff, 'p1');
await browser.close();
