import { menuItem, stamp } from '#testing/records';
import { GeoPoint } from 'firebase/firestore';
import { expect, it } from 'vitest';
import { deepCopy } from './copy';
import { storedMenuItem } from './stored-menu-item';

it('a deep copy shares nothing that can change, and keeps time stamps, geo points, dates and nulls', () => {
  const source = { list: [{ at: stamp(), where: new GeoPoint(-27, 153), seen: new Date(5), none: null }] };
  const copy = deepCopy(source);
  expect(copy).toStrictEqual(source);

  copy.list[0].seen.setTime(9);
  copy.list.pop();
  expect(source.list[0].seen).toEqual(new Date(5));
});

it("a menu item is stored without a screen's marks, and the screen keeps them", () => {
  const choice = { name: 'Latte', menukey: 'latte', selected: true, qty: 2, options: [{ name: 'Milk', items: [], connectOn: true }] };
  const options = [{ name: 'Drink', hide: true, selectedname: 'Latte', items: [choice] }];
  const shown = { ...menuItem({ options }), id: 'a', slug: 'hotdrinks', limit: 'Lunch', finalPrice_dinein: 4, fromNewerApp: 1 };

  expect(storedMenuItem(shown)).toEqual({
    ...menuItem({ options: [{ name: 'Drink', items: [{ name: 'Latte', menukey: 'latte', options: [{ name: 'Milk', items: [] }] }] }] }),
    fromNewerApp: 1,
  });
  expect(choice.selected).toBe(true);
});
