/*
 * Pins the rules behind order entry by calling the functions directly, without building a screen.
 * It covers what a touched item costs, when an added line joins one that stands, how a cart is
 * sorted and repriced, and which letters replace a missing picture. Lines and items come from
 * shared fixtures, so a row names just the fields that matter to its rule. The last case bounds
 * the width of a dragged panel.
 */
import { expect, it } from 'vitest';
import { type MenuItem, type OrderType, wallClock } from '#records';
import { line, menuItem, shop } from '#testing/records';
import { oneTouchLine, plateLine, quickLine, repriced, sortedByCategory, withLine } from './cart/staff-lines';
import { categories, listed, worded } from './entry.fixture';
import { fittedPanel } from './entry-screen';
import { acronymOf, pricedMenu } from '#menu/listing';

const happyHour = shop({ limittime: [{ label: 'Happy', text: 'PM 4:00~PM 6:00', rate: 20 }] });
const twoOff: Partial<MenuItem> = { discountrate: 2, discounttype: '$', discount_ordertype: { dinein: true } };

// In the window, 20% off 12 gives 9.6 and beats the item's own 2 dollars off, which gives 10. The
// two are not added up.
it.each<[string, Partial<MenuItem>, OrderType, string, number]>([
  ['the larger discount, that of the window', twoOff, 'dinein', '17:00', 9.6],
  ['its own dollars after the window', twoOff, 'dinein', '19:00', 10],
  ['no discount that is ticked for another type', twoOff, 'pickup', '19:00', 12],
  ['the takeaway price where it has none for dine-in', { price_dinein: null }, 'dinein', '19:00', 12],
  ['nothing for guests who were not counted', { optionsByPax: [{ paxArr: [2], price: 5 }] }, 'dinein', '19:00', 12],
])('a touched item costs %s', (_, fields, type, time, total) => {
  // The category is tied to the window by name: its limit is the label in the shop's limittime.
  const items = listed({ a: menuItem({ price_pickup: 12, ...fields }) }, [{ ...categories[0], limit: 'Happy' }]);
  const [item] = pricedMenu(items, happyHour, type, wallClock(`2026-03-04T${time}`));
  // The item's own discounttype has to stay as it was, even where the window's discount wins.
  expect([oneTouchLine(item, type, null).total, item.discounttype]).toEqual([total, fields.discounttype]);
});

// A count of 1 means that the added line was merged into the one present, 2 that it stands apart.
it.each([
  ['a cancelled line', line({ canceled: 'outstock' }), line(), 2],
  ['a line with a memo', line({ comment: 'Hot' }), line(), 2],
  ['a line at another price', line({ menuprice: 4 }), line(), 2],
  ["an item's line of its name and price", line(), quickLine('Latte', 4.5, 1), 1],
  ['that line when it has options', line({ extra: [{ name: 'Oat', price: 1 }] }), quickLine('Latte', 4.5, 1), 2],
])('what is added beside %s', (_, present, added, count) => expect(withLine([present], added)).toHaveLength(count));

it('sorting by category loses no line', () => {
  const plate = plateLine({ key: 'red', name: 'Red', price: 3, color: 'red' }, 'dinein');
  const others = [line({ menuname: 'Old', category: 'Gone' }), line({ menuname: 'Pie', category: 'Mains' }), line()];
  // The two Cork lines come out as one, 1 + 2 units at 2 each. Lines of a category that is gone
  // still follow the known ones.
  const lines = [quickLine('Cork', 2, 1), plate, ...others, quickLine('Cork', 2, 2)];
  expect(worded(sortedByCategory(lines, categories))).toEqual(['Latte x1 4.5', 'Pie x1 4.5', 'Red x1 3', 'Old x1 4.5', 'Cork x3 6']);
});

it('another order type reprices options too, and keeps add-ons and typed lines', () => {
  const options = [{ name: 'Milk', items: [{ name: 'Oat', addtionalcost: 1, addtionalcost_dinein: 2 }] }];
  const menus = new Map([['latte', menuItem({ price_dinein: 6, options })]]);
  const extra = [
    { title: 'Milk', name: 'Oat', price: 1 },
    { title: 'Add On', name: 'Shot', price: 0.5, quickoption: true },
  ];
  const pricing = { shop: shop(), type: 'dinein' as const, now: wallClock('2026-03-04T12:00') };
  // Oat goes from 1 to its dine-in 2 and the add-on keeps 0.5, so (6 + 2 + 0.5) x 2 = 17.
  expect(worded(repriced([line({ quantity: 2, extra }), quickLine('Cork', 2, 1)], menus, pricing))).toEqual(['Latte x2 17', 'Cork x1 2']);
});

it.each([
  ['Chicken Burger Large', 'CB', 'Chicken\nBurger'],
  ['fish & chips', 'FC', 'fish \nchips'],
  ['김치 찌개', '김찌', '김치\n찌개'],
  ['7up', '7', '7up'],
  ['', '', ''],
])('"%s" without a picture', (name, initials, words) => expect([acronymOf(name), acronymOf(name, true)]).toEqual([initials, words]));

// On a width of 1180, 810 still passes, while 811 falls back to 805, which leaves 375 for the
// other side.
it('a dragged panel leaves room for both', () => expect([200, 381, 810, 811].map(x => fittedPanel(x, 1180))).toEqual([375, 381, 810, 805]));
