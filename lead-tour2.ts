/*
 * Takes further pictures of the kitchen display and of the owner's sales report, into the same
 * folder as the first tour. It too needs the app on port 8300, and the kitchen must already hold
 * an order with Ricotta Pancakes, since none is placed here. The two people sign in one after the
 * other, each in a separate context, so neither replaces the other.
 */
import { chromium } from 'playwright-core';
import { launchOptions } from './journeys/world';
const out = '/tmp/lead/tour';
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
const tablet = { width: 1180, height: 820 };
const shot = (p: any, n: string) => p.waitForTimeout(1500).then(() => p.screenshot({ path: `${out}/${n}.png` }));
/**
 * Goes on past the sign-in to choose the Business user type, so callers get a page where the
 * shop's tiles can be pressed.
 */
async function signIn(email: string) {
  const p = await open(tablet, '/home');
  await p.locator('ion-menu-button').click();
  await p.getByRole('button', { name: 'Sign in' }).click();
  await p.locator('app-signin').getByRole('button').first().click();
  await p.waitForTimeout(800);
  await p.getByLabel('Email').first().fill(email);
  await p.getByLabel('Password').first().fill('servora');
  await p.keyboard.press('Enter');
  await p.waitForTimeout(4000);
  await p.getByRole('button', { name: 'Select user type' }).click();
  await p
    .getByRole('button', { name: /^Business/ })
    .first()
    .click();
  return p;
}
const cook = await signIn('staff@example.com');
await cook.getByRole('button', { name: /Kitchen Display/ }).click();
await cook.waitForTimeout(3000);
// This click waits up to 60 seconds for the dish to appear, and the script stops there if it does
// not.
await cook.getByText('Ricotta Pancakes').first().click();
await shot(cook, 'k2');
await cook.getByText('Table 1').first().click();
await shot(cook, 'k3');
const owner = await signIn('owner@example.com');
await shot(owner, 'o1');
await owner.getByRole('button', { name: /Sales Report/ }).click();
await owner.waitForTimeout(3000);
await shot(owner, 'o2');
await browser.close();
