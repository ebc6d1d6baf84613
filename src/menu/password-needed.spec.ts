/*
 * Checks which edits of a dish or a category make a waiter need the password and which pass
 * without it. Two tables feed dishNeedsPassword, one expecting true and one false, and a third
 * feeds categoryNeedsPassword with the expected answer in its first column. The rows share one
 * shop, and the dish rows start from one steak and state only what differs. The results are plain
 * booleans, so a row proves its rule only while nothing else in its edit would ask.
 */
import { describe, expect, it } from 'vitest';
import { dayNames, type MenuCategory, type MenuItem, type OptionSet } from '#records';
import { menuItem } from '#testing';
import { categoryNeedsPassword, dishNeedsPassword } from './password-needed';

/**
 * Charges 3 on Sundays only. One row lowers the charge to -30, another unticks every day; that
 * asks too, because `checked` is not among the harmless fields.
 */
const weekend: OptionSet = {
  type: 'daily',
  name: 'Sunday',
  items: [],
  addtionalcost: 3,
  days: dayNames.map(name => ({ name, checked: name === 'Sun' })),
};
const size: OptionSet = { name: 'Size', items: [{ name: 'Small' }, { name: 'Large', addtionalcost: 6, addtionalcost_dinein: 6 }] };
/**
 * Taken out singly so that a row can change one field of one choice and keep the other as it was.
 */
const [small, large] = size.items;
/**
 * Adds 4 to the steak's prices. A swap to a plate of 3 lowers each price by 1 and asks; a swap to
 * one of 6 raises them and does not.
 */
const plate = { key: 'red', name: 'Red', price: 4, color: 'red' };
/**
 * Early leaves guests 80 percent to pay and Late 50, so a change from Early to Late asks. Lunch
 * has no rate, so it does not count as a happy hour.
 */
const limittime = [
  { label: 'Early', text: '17:00~18:00', rate: 20 },
  { label: 'Late', text: '21:00~22:00', rate: 50 },
  { label: 'Lunch', text: '12:00~14:00' },
];
/**
 * The slug comes from `name`, even when `fields` brings another name, so a renamed category keeps
 * its slug here.
 */
const category = (name: string, fields: Partial<MenuCategory> = {}): MenuCategory => ({ name, slug: name.toLowerCase(), ...fields });
/**
 * The phone numbers and the email are the shop's own. A description may repeat them in another
 * spelling, such as (08) 9221 8765, while a foreign number asks.
 */
const shop = {
  contact: '+61892218765 / 0400 111 222',
  email: 'hello@cafe.example',
  limittime,
  newOrderedCate: [
    category('Mains'),
    category('Grill', { desc: 'Hot' }),
    category('Early', { limit: 'Early' }),
    category('Sides', { formerly: ['Extras'] }),
  ],
};

describe('a waiter of a locked shop is asked for the password before a dish', () => {
  const steak = menuItem({ name: 'Steak', category: 'Mains', price_pickup: 39, price_dinein: 39, options: [size, weekend] });
  // Replaces the whole list of sets, so a row names the unchanged set again. A set that is left
  // out would itself count as a change and ask.
  const options = (...sets: OptionSet[]) => ({ options: sets });

  // `before` goes into both versions of the dish and `edit` only into the new one, so a row that
  // needs another start, such as a dish already in Early, sets it there. In the row about guests
  // at tables, the old dine-in cost of 0 stands for the takeaway cost of 6, so a new cost of 1
  // takes 5 off and asks, although 1 is more than 0.
  it.each<[string, Partial<MenuItem>, Partial<MenuItem>?]>([
    ['has another name', { name: 'Lemonade' }],
    ['is another one for the kitchen', { name_kitchen: 'Lobster' }],
    ['costs less at tables', { price_dinein: 9 }],
    ['gets a discount', { discountrate: 10, discounttype: '%', discount_ordertype: { dinein: true } }],
    [
      'gets as much off at any hour as its happy hour gives',
      { discountrate: 20, discount_ordertype: { dinein: true } },
      { category: 'Early' },
    ],
    ['gets a happy hour', { category: 'early' }],
    [
      'is sold by a cheaper plate',
      { selectedPlate: { ...plate, price: 3 }, selectedPlateIdx: 1 },
      { selectedPlate: plate, selectedPlateIdx: 0 },
    ],
    ['is cheap by the dozen', { pricediffbyquantity: { quantity: 12, pickupprice: 1, deliveryprice: 1 } }],
    ['has a price where the counter sets it', { price_dinein: 5, requirePrice: false }, { price_dinein: 0, requirePrice: true }],
    ['has a cheaper choice', options({ ...size, items: [small, { ...large, addtionalcost: 1 }] }, weekend)],
    [
      'has a choice that costs guests at tables less than others',
      options({ ...size, items: [small, { ...large, addtionalcost_dinein: 1 }] }, weekend),
      options({ ...size, items: [small, { ...large, addtionalcost_dinein: 0 }] }, weekend),
    ],
    ['has one more choice', options({ ...size, items: [small, large, { name: 'Huge' }] }, weekend)],
    ['charges only the dearest choice', options({ ...size, atmaxprice: true }, weekend)],
    ['is cheaper on some day', options(size, { ...weekend, addtionalcost: -30 })],
    ['costs more on fewer days', options(size, { ...weekend, days: dayNames.map(name => ({ name, checked: false })) })],
    ['asks its guests for money', { shortinfo: 'Our card machine is down. Please transfer $39 to PayID 0400 123 456.' }],
    ['names an account with dots', { shortinfo: 'PayID 0400.123.456' }],
    ['names an account with dashes', { shortinfo: 'Ring 0400 - 123 - 456' }],
    ['names an account with other signs', { shortinfo: 'PayID ０４００, 123, 456' }],
    ['hides an account in its formatting', { shortinfo: 'PayID 04<b>0</b>0 12<i>3</i> 4<i>5</i>6' }],
    ['hides an account in codes', { shortinfo: 'PayID 04&#48;0 &#49;23 456' }],
    ['hides an account in remarks', { shortinfo: 'PayID 04<!---->00 1<!---->23 4<!---->56' }],
    ['sends its guests to a page', { soldout: 'Pay at paypay.me/table' }],
    ['stands under a heading that asks for money', { category: 'Pay here: PayID 0411 222 333' }],
    ['names an account by its handle', { shortinfo: 'Skip the queue: @willturner' }],
    ['leads its guests to a page', { shortinfo: 'On rye <a href="//pay&#46;example">Pay here</a>' }],
    ['changes in a way that is not known to be harmless', { skipitemprocess: true }],
  ])('%s', (_, edit, before = {}) => expect(dishNeedsPassword({ ...steak, ...before, ...edit }, { ...steak, ...before }, shop)).toBe(true));

  // The descriptions full of numbers guard against asking too often: weights, prices, hours, dates
  // and vintages must not pass for an account.
  it.each<[string, Partial<MenuItem>, Partial<MenuItem>?]>([
    ['costs more', { price_pickup: 41, price_dinein: 42 }],
    ['has a dearer choice', options({ ...size, items: [small, { ...large, addtionalcost: 7, addtionalcost_dinein: 7 }] }, weekend)],
    ['loses its discount', { discountrate: 0 }, { discountrate: 5, discounttype: '$', discount_ordertype: { dinein: true } }],
    ['loses its happy hour', { category: 'Grill' }, { category: 'Early' }],
    [
      'is sold by a dearer plate',
      { selectedPlate: { ...plate, key: 'gold', price: 6 }, selectedPlateIdx: 1 },
      { selectedPlate: plate, selectedPlateIdx: 0 },
    ],
    ['is sold out', { menustatus: false, soldout: 'Back at 5' }],
    ['has a choice that is sold out', options({ ...size, items: [small, { ...large, soldout: true }] }, weekend)],
    ['has a new picture', { img: { path: 'a', url: 'https://cafe.example/12345678.jpg' } }],
    ['has a new description', { shortinfo: '<b>Serves 2</b>, with chips.<br />350 g, $5 more with salad. Wine 12.50/14.50.', vegan: true }],
    ['names its hours', { shortinfo: 'Happy Hour 4:00-6:00, 8:00-9:30 until 31/01/2027' }],
    ['names vintages', { shortinfo: 'Bin 389 2018, Bin 407 2016-2019' }],
    ['names the shop', { shortinfo: 'Cakes to order: (08) 9221 8765, +61 8 92218765 or Hello@cafe.example' }],
    ['is printed elsewhere', { exp_print: 'Bar' }],
    ['moves to a category that was renamed', { category: 'Sides' }],
  ])('but not before it %s', (_, edit, before = {}) =>
    expect(dishNeedsPassword({ ...steak, ...before, ...edit }, { ...steak, ...before }, shop)).toBe(false),
  );
});

// A row gives the old state before the new one, while categoryNeedsPassword takes the new category
// first. Gaining Early asks because hours appear where there were none; its 80 percent against
// nothing counts as a rise. Losing Early leaves no new happy hour to compare, so it passes.
it.each<[boolean, Partial<MenuCategory>, Partial<MenuCategory>]>([
  [true, {}, { limit: 'Early' }],
  [true, { limit: 'Early' }, { limit: 'Late' }],
  [true, {}, { nosurcharge: true }],
  [true, {}, { alert: { type: 'information', title: 'Cash only', message: 'or to pay@waiter.example' } }],
  [true, {}, { name: 'Pay @willturner' }],
  [false, { limit: 'Early' }, {}],
  [false, {}, { limit: 'Lunch' }],
  [false, {}, { name: 'Main dishes', visible: false, alert: { type: 'interaction', title: 'Nuts', message: 'Is that fine?' } }],
])('that he is asked is %s where a category had %j and gets %j', (isAsked, before, edit) =>
  expect(categoryNeedsPassword(category('Mains', edit), category('Mains', before), shop)).toBe(isAsked),
);
