import { expect, it } from 'vitest';
import { linkedPath } from './app-link';
import { backStep } from './back-button';
import { nextColumns } from './view-steps';

const home = { address: '/home' };

it.each([
  ['/home', 'exit'],
  ['/home/list', 'previous page'],
  ['/orderrecords/clienttablet', 'stay'],
  ['/orderrecords/summary', home],
  ['/registerwaiting', home],
  ['/q/abc/thanksvisit', home],
])('back at %s is %j', (path, step) => expect(backStep(path, {})).toEqual(step));

it('leads back from the thanks page to the takeaway page of that shop', () =>
  expect(backStep('/q/abc/thanksvisit', { tableorderShopkey: 'k', tableorderShoptit: 'A/B' })).toEqual({
    address: '/home/list/shop/k/A%2FB/takeaway',
  }));

it.each([
  ['https://servora.example/q/abc', '/q/abc'],
  ['https://go.example/?link=https://servora.example/wg/1', '/wg/1'],
  ['https://go.example/q/abc', '/q/abc'],
  ['https://servora.example/m/Caf%C3%A9%20One/3?pw=12', '/m/Café One/3?pw=12'],
  ['https://servora.example/m/100%', '/m/100%'],
  ['https://elsewhere.example/q/abc', ''],
])('the link %s leads to "%s"', (link, path) => expect(linkedPath(link, ['servora.example', 'go.example'])).toBe(path));

it.each([
  { width: 799, split: false, most: 1 },
  { width: 1000, split: false, most: 2 },
  { width: 1600, split: false, most: 4 },
  { width: 1279, split: true, most: 1 },
  { width: 1600, split: true, most: 3 },
  { width: 1920, split: true, most: 4 },
])('at $width px (split: $split) the columns step up to $most and back to automatic', ({ width, split, most }) => {
  for (let columns = 0; columns <= most; columns++) expect(nextColumns(columns, width, split)).toBe(columns === most ? 0 : columns + 1);
});
