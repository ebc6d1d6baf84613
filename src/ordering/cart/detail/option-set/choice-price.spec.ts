import { expect, it } from 'vitest';
import { menuItem } from '#testing/records';
import { choicePriceText } from './choice-price';

it.each([
  { set: {}, choice: {}, text: '+ $0.00' },
  { set: {}, choice: { addtionalcost: 1, addtionalcost_dinein: -2 }, text: '- $2.00' },
  { set: {}, choice: { addtionalcost: 1, addtionalcost_dinein: 0 }, text: '+ $1.00' },
  { set: { multiselect: 2, atmaxprice: true }, choice: { addtionalcost: -1.5 }, text: '@ -$1.50' },
  { set: { inclusiveprice: true }, choice: { addtionalcost: 2.5 }, text: '+ $2.50' },
  { set: { inclusiveprice: true }, choice: { addtionalcost: 2.5 }, direct: true, text: '$12.50' },
  { set: { inclusiveprice: true }, choice: { addtionalcost: 2.5, qty: 2 }, direct: true, text: '+ $5.00' },
])('a choice $choice in a set $set reads $text at a table', ({ set, choice, direct = false, text }) =>
  expect(choicePriceText(menuItem({ price_dinein: 10 }), { ...set, items: [] }, { name: 'Large', ...choice }, 'dinein', direct)).toBe(text),
);
