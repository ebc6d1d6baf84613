import { describe, expect, it } from 'vitest';
import { line, order } from '#testing/records';
import type { Order, OrderLine } from '..';
import { adding, cancelling, type LineChange, planLineChange, reworking, withLineIds } from '.';

const opened = withLineIds(['Soup', 'Steak', 'Cake'].map(menuname => line({ menuname, quantity: 2 })));
const [soup, steak, cake] = opened;
const tea = line({ menuname: 'Tea' });
const cooking: Order = {
  ...order({ item: opened, itemstate: { item_0: 0, item_1: 3 }, detail: { itemprepare: { 1: true } } }),
  itemsplit: { item_1: 1 },
  itemPrintState: { item_1: true },
};

it.each<[string, LineChange, object]>([
  ['an addition moves no state', { lines: adding([tea]) }, {}],
  [
    'a line that needs no kitchen',
    { lines: adding([tea]), stateOf: line => (line.menuname === 'Tea' ? 0 : undefined) },
    { 'itemstate.item_3': 0 },
  ],
  [
    'a cancellation sets one',
    { lines: cancelling(['at1'], { canceled: 'outstock' }), stateOf: () => undefined },
    { 'itemstate.item_1': -1 },
  ],
  [
    'a removal moves every map',
    { lines: reworking(opened, [steak, cake]) },
    {
      ...{ 'itemstate.item_0': 3, 'itemsplit.item_0': 1, 'itemPrintState.item_0': true, 'detail.itemprepare.0': true },
      ...{ 'itemstate.item_1': undefined, 'itemsplit.item_1': undefined, 'itemPrintState.item_1': undefined },
      'detail.itemprepare.1': undefined,
    },
  ],
  [
    'a separated unit is as far as its line',
    { lines: reworking(opened, [soup, { ...steak, quantity: 1 }, { ...steak, quantity: 1 }, cake]) },
    { 'itemstate.item_2': 3, 'itemPrintState.item_2': true, 'detail.itemprepare.2': true },
  ],
])('%s', (_, change, states) => {
  const { linePaths, after } = planLineChange(cooking, change, 'c');
  expect(linePaths).toStrictEqual({ 'detail.item': after.detail.item, ...states });
  expect(new Set(after.detail.item.map(line => line.lineId)).size).toBe(after.detail.item.length);
});

it('cancels a combo whole, and leaves an earlier reason', () => {
  const item = [{ ...soup, canceled: true }, { ...cake, sepKey: '1', printSeparateItem: true }, tea, { ...steak, sepKey: '1' }];
  const { after } = planLineChange(order({ item }), { lines: cancelling([soup.lineId, cake.lineId], { canceled: 'outstock' }) }, 'c');
  expect(after.detail.item.map(line => line.canceled)).toEqual([true, 'outstock', undefined, 'outstock']);
});

describe('a working copy', () => {
  const merged = (own: OrderLine[], item: OrderLine[]) =>
    planLineChange(order({ item }), { lines: reworking(opened, own) }, 'c').after.detail.item;
  const more = { ...steak, quantity: 3, total: 13.5 };
  const off = { ...steak, canceled: 'outstock' };

  it("keeps what others added, cancelled, removed and wrote, but not the screen's marks", () => {
    const own = [cake, { ...more, checked: true, additional: true }, soup];
    const theirs = [
      { ...steak, comment: 'rare' },
      { ...cake, canceled: true },
      { ...tea, lineId: 'x' },
    ];
    expect(merged(own, theirs)).toEqual([theirs[1], { ...more, comment: 'rare' }, theirs[2]]);
  });

  it.each<[string, OrderLine[], OrderLine[]]>([
    ['both raised a quantity', [more], [more]],
    ['its line was cancelled', [more], [off]],
    ['its line was removed', [more], []],
    ['it removes a line that has grown', [], [more]],
  ])('is refused when %s', (_, own, theirs) => expect(() => merged([soup, ...own], [soup, ...theirs])).toThrow('another device'));
});
