import { expect, it } from 'vitest';
import type { MenuItem } from '#records';
import { menuItem } from '#testing/records';
import { markSoldOut, openItem } from './category-steps';
import { openWorld } from './open-world';
import { ordersAt } from './steps';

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
  await markSoldOut(await openItem(staff, 'Flat White'), 'Full cream');
  await staff.getByRole('button', { name: 'Close' }).click();
  await (await openItem(staff, 'Flat White')).getByRole('radio', { name: 'Skim', checked: true }).waitFor();
  const stored = world.documents.get<MenuItem>('list/wattle/menu/flatwhite');
  expect(JSON.stringify(stored?.options)).not.toMatch(/selected|hide|connectOn/);

  const guest = await openItem(await world.open('/q/takeaway'), 'Flat White');
  await guest.getByRole('radio', { name: 'Sold Out Full cream', disabled: true }).waitFor();
  await guest.getByRole('radio', { name: 'Skim', checked: true }).waitFor();
});

it('a combo with two drink sets, a discount added twice and a blank price cost in the order what they cost on the menu', async () => {
  const world = await openWorld();
  const drinks = (costs: Record<string, number>) =>
    Object.entries(costs).map(([name, addtionalcost]) => ({ name, addtionalcost, printCategory: 'Bar' }));
  const options = [
    { randomkey: 'meal', name: 'Meal', items: [{ name: 'None' }, { name: 'Combo', addtionalcost: 3.3, connectTrigger: 'with' }] },
    { randomkey: 'with', parentkey: 'meal', name: 'With it', items: drinks({ Cola: 0, Beer: 4.15 }) },
    { randomkey: 'more', name: 'Another', items: drinks({ None: 0, Cola: 3.5, Beer: 9 }) },
  ];
  const items: Partial<MenuItem>[] = [
    { name: 'Parma', price_pickup: 22.45, options },
    { name: 'Toastie', price_pickup: 8.5, discountrate: 15, discount_ordertype: { takeaway: true } },
    { name: 'Mystery', price_pickup: '' as never },
  ];
  const { category } = world.documents.get<MenuItem>('list/cafe1/menu/latte')!;
  for (const item of items) world.documents.set(`list/cafe1/menu/${item.name}`, menuItem({ category, ...item }));
  const page = await world.open('/q/tw', { as: 'customer' });
  const add = async (name: string, ...choices: RegExp[]) => {
    const detail = await openItem(page, name);
    for (const choice of choices) await detail.getByRole('radio', { name: choice }).first().click();
    await detail.getByRole('button', { name: 'Add to Cart' }).click();
    await detail.waitFor({ state: 'detached' });
  };
  await add('Parma', /Combo/, /Beer.*4\.15/);
  await add('Toastie');
  await add('Toastie');
  const mystery = await openItem(page, 'Mystery');
  await mystery.getByRole('button', { name: 'Add to Cart' }).click();
  await page.getByText('Sorry, This menu is not available now').waitFor();
  await mystery.getByRole('button', { name: 'Close' }).click();

  await page.getByRole('button', { name: 'Cart, 3' }).click();
  const cart = page.locator('app-cart');
  await cart.getByRole('radio', { name: 'Pay at the Restaurant' }).click();
  await cart.getByRole('button', { name: 'Checkout' }).click();
  await cart.getByText('Your order has been placed').waitFor();
  expect(await page.getByText('Prices have been updated.').count()).toBe(0);
  const [{ data }] = ordersAt(world, 'cafe1');
  expect(data.detail.item.map(line => `${line.menuname} ${line.total}`)).toEqual(['Parma 25.75', 'Beer 4.15', 'None 0', 'Toastie 14.45']);
});
