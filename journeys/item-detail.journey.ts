import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { MenuItem } from '#records';
import { openWorld } from './open-world';

async function openItem(page: Page, name: string) {
  await page.locator('button.sv-item', { hasText: name }).first().click();
  const detail = page.locator('app-detail');
  await detail.getByRole('heading', { name }).waitFor();
  return detail;
}

it('a guest orders three meals, whose drink becomes a line of its own', async () => {
  const world = await openWorld();
  const page = await world.open('/q/takeaway');
  const detail = await openItem(page, 'Classic Cheeseburger');
  await detail.getByRole('radio', { name: 'Chips and a drink' }).click();
  await detail.getByRole('button', { name: 'More' }).click({ clickCount: 2 });
  await detail.getByRole('radio', { name: 'Orange Juice' }).click();
  await detail.getByRole('button', { name: '$79.20 Add to Cart' }).dblclick();

  await page.getByRole('button', { name: 'Cart, 3' }).click();
  const juice = page.locator('app-cart .sv-line', { hasText: 'Orange Juice' });
  await expect.poll(() => juice.innerText()).toContain('$4.50');
});

it('staff swipe a choice sold out, and the next guest starts on another', async () => {
  const world = await openWorld();
  const staff = await world.open('/q/takeaway', { as: 'staff' });
  const row = (await openItem(staff, 'Flat White')).getByRole('radio', { name: 'Full cream' });
  await row.hover({ position: { x: 300, y: 20 } });
  await staff.mouse.down();
  await staff.mouse.move(150, ((await row.boundingBox())?.y ?? 0) + 20, { steps: 20 });
  await staff.mouse.up();
  await staff.getByRole('button', { name: 'Sold Out', exact: true }).click();
  await staff.getByRole('radio', { name: 'Sold Out Full cream', disabled: true }).waitFor();
  await staff.getByRole('button', { name: 'Close' }).click();
  await (await openItem(staff, 'Flat White')).getByRole('radio', { name: 'Skim', checked: true }).waitFor();
  const stored = world.documents.get<MenuItem>('list/wattle/menu/flatwhite');
  expect(JSON.stringify(stored?.options)).not.toMatch(/selected|hide|connectOn/);

  const guest = await openItem(await world.open('/q/takeaway'), 'Flat White');
  await guest.getByRole('radio', { name: 'Sold Out Full cream', disabled: true }).waitFor();
  await guest.getByRole('radio', { name: 'Skim', checked: true }).waitFor();
});
