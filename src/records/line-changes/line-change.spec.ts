/*
 * Checks what `planLineChange` makes of an order: the paths to write, where entries that go by
 * position end up, and what the kitchen must cook again. The shared starting point is `opened`,
 * three lines of two units with the ids at0, at1 and at2, changed by the edit builders.
 * `paperNews` gets its line lists directly. The last group plays two devices: one reworks `opened`
 * while the order already holds the other's lines.
 */
import { describe, expect, it } from 'vitest';
import { line, order } from '#testing/records';
import type { Order, OrderLine, Shop } from '..';
import { kitchenWaysOf } from '../confirm';
import { dividedLines } from '../lines';
import { paperNews } from '../paper-news';
import { adding, cancelling, editing, type LineChange, planLineChange, reworking, withLineIds } from '.';

const opened = withLineIds(['Soup', 'Steak', 'Cake'].map(menuname => line({ menuname, quantity: 2 })));
/**
 * A copy spread from one of these keeps its `lineId`: left out of a `reworking` list it means
 * removal, and listed twice a separation.
 */
const [soup, steak, cake] = opened;
const tea = line({ menuname: 'Tea' });
/**
 * Steak, at position 1, has an entry in all four maps, so a case shows which of them follow a
 * line.
 */
const cooking: Order = {
  ...order({ item: opened, itemstate: { item_0: 0, item_1: 3 }, detail: { itemprepare: { 1: true } } }),
  itemsplit: { item_1: 1 },
  itemPrintState: { item_1: true },
};

// The third value lists the paths expected beside `detail.item`. Without soup, steak moves from 1
// to 0 with its four entries, and those at 1 must go because cake has none. A separated steak at 2
// gets them too, except `itemsplit`, which is not shared.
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
      'itemstate.item_0': 3,
      'itemsplit.item_0': 1,
      'itemPrintState.item_0': true,
      'detail.itemprepare.0': true,
      'itemstate.item_1': undefined,
      'itemsplit.item_1': undefined,
      'itemPrintState.item_1': undefined,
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
  // Undefined in `linePaths` removes a stored entry while an absent path leaves it alone, and
  // `toStrictEqual` tells the two apart.
  expect(linePaths).toStrictEqual({ 'detail.item': after.detail.item, ...states });
  expect(new Set(after.detail.item.map(line => line.lineId)).size).toBe(after.detail.item.length);
});

it('cancels a combo whole, and leaves an earlier reason', () => {
  // Tea has no id, and its position would give at2, which cake has already. It becomes at2+, so
  // cancelling at2 reaches cake and, by the shared `sepKey`, steak, but not tea.
  const item = [{ ...soup, canceled: true }, { ...cake, sepKey: '1', printSeparateItem: true }, tea, { ...steak, sepKey: '1' }];
  const { after } = planLineChange(order({ item }), { lines: cancelling([soup.lineId, cake.lineId], { canceled: 'outstock' }) }, 'c');
  expect(after.detail.item.map(line => line.canceled)).toEqual([true, 'outstock', undefined, 'outstock']);
});

describe('the kitchen gets every unit once', () => {
  type Fields = Parameters<typeof order>[0] & { nextstate?: boolean };
  const off = (...lineIds: string[]) => cancelling(lineIds, { canceled: 'outstock' });
  const moreSteak = reworking(opened, [soup, { ...steak, quantity: 3, total: 13.5 }, cake]);
  const wellDone = editing(['at1'], line => ({ ...line, comment: 'Well done' }));
  const asDone = { POS_options: { skipprocess: true } };
  // Only cake is still to be cooked: without it the kitchen has no work left, without soup it has.
  const unbumped = { state: 2, itemstate: { item_0: 3, item_1: 0, item_2: 2 } } as const;
  const lastToCook = { ...unbumped, nextstate: true };
  const byItem = { KDS_options: { itemcontrol: true } };

  // A line without an entry goes by the order's state. Tea added at 3 brings the order back to 2,
  // so the old lines get their 3 written out and only tea is left without. One more steak becomes
  // a line of its own at position 2, again without an entry, and cake moves to item_3.
  it.each<[why: string, placed: Fields, edit: LineChange['lines'], state: number, itemstate: object, settings?: Shop]>([
    ['a dish added to a ready order', { state: 3, itemstate: { item_1: 0 } }, adding([tea]), 2, { item_0: 3, item_1: 0, item_2: 3 }],
    ['a dish added to a done order', { state: 0, itemstate: { item_0: 1 } }, adding([tea]), 2, { item_0: 0, item_1: 0, item_2: 0 }],
    ['a dish added where orders begin as done', { state: 0 }, adding([tea]), 0, {}, asDone],
    ['a ready dish is wanted otherwise', { state: 3 }, wellDone, 2, { item_0: 3, item_2: 3 }],
    ['a served dish is wanted otherwise', { state: 2, itemstate: { item_0: 2, item_1: 0 } }, wellDone, 2, { item_0: 2 }],
    ['a dish is wanted otherwise that needs no kitchen', { state: 0 }, wellDone, 0, {}, { skipStatusCategory: 'Bar, Hot Drinks' }],
    ['a dish is wanted otherwise where orders begin as done', { state: 0 }, wellDone, 0, {}, asDone],
    ['one more of a ready dish', { state: 3 }, moreSteak, 2, { item_0: 3, item_1: 3, item_3: 3 }],
    ['one more of a dish that still waits', { state: 2 }, moreSteak, 2, {}],
    ['the last dish to be cooked is cancelled', lastToCook, off('at2'), 3, { item_0: 3, item_1: 0, item_2: -1 }],
    ['the last dish to be cooked is removed', lastToCook, reworking(opened, [soup, steak]), 3, { item_0: 3, item_1: 0 }],
    [
      'it is cancelled where what is cooked is done',
      lastToCook,
      off('at2'),
      0,
      { item_0: 3, item_1: 0, item_2: -1 },
      { KDS_options: { instantlyDone: true } },
    ],
    ['it is cancelled, but its docket is still shown', unbumped, off('at2'), 2, { item_0: 3, item_1: 0, item_2: -1 }],
    ['it is cancelled where displays show single dishes', unbumped, off('at2'), 3, { item_0: 3, item_1: 0, item_2: -1 }, byItem],
    ['another dish is cancelled', lastToCook, off('at0'), 2, { item_0: -1, item_1: 0, item_2: 2 }],
  ])('when %s', (_, placed, lines, state, itemstate, settings = {}) => {
    const { after, fields } = planLineChange(
      { ...order({ item: opened, ...placed }), nextstate: placed.nextstate },
      { lines },
      'c',
      kitchenWaysOf(settings),
    );
    // `fields` has no `detail.state` when the order keeps its state, so the stored one stands in.
    expect([after.detail.state, fields['detail.state'] ?? placed.state, after.itemstate]).toEqual([state, state, itemstate]);
  });

  it('a divided dish is cooked only once, and a finished combo gets its new units whole', () => {
    const ready = order({ state: 3, item: opened });
    // Steak as 1 + 1 uses up its 2 cooked units, so both halves keep 3. Soup grows from 2 to 3, so
    // 1 unit is split off without a state.
    const halves = dividedLines(opened, steak, 1).map(line => (line.lineId === soup.lineId ? { ...soup, quantity: 3 } : line));
    const divided = planLineChange(ready, { lines: reworking(opened, halves) }, 'c').after;
    expect(divided.detail.item.map(({ menuname }, at) => [menuname, divided.itemstate?.[`item_${at}`]])).toEqual([
      ...[
        ['Soup', 3],
        ['Soup', undefined],
      ],
      ...[
        ['Steak', 3],
        ['Steak', 3],
        ['Cake', 3],
      ],
    ]);
    // The second part is not counted itself, having `printSeparateItem`, but is divided along with
    // the first.
    const combo = withLineIds([line({ sepKey: '1' }), line({ sepKey: '1', printSeparateItem: true, menuname: 'Chips' })]);
    const more = combo.map(part => ({ ...part, quantity: 2 }));
    const grown = planLineChange(order({ state: 0, item: combo }), { lines: reworking(combo, more) }, 'c').after;
    expect(grown.detail.item.map(({ menuname, quantity }, at) => [menuname, quantity, grown.itemstate?.[`item_${at}`]])).toEqual([
      ...[
        ['Latte', 1, 0],
        ['Chips', 1, 0],
      ],
      ...[
        ['Latte', 1, undefined],
        ['Chips', 1, undefined],
      ],
    ]);
  });
});

const spicy = { ...soup, comment: 'no nuts' };
// Steak as 1 + 1 is still 2 and gives no news. More or fewer units print only the difference, but
// a changed comment prints the full quantity, here 2 Soup.
it.each<[string, OrderLine[], OrderLine[], string]>([
  ['a new dish, and one more of another', opened, [soup, { ...steak, quantity: 3 }, cake, tea], '1 Steak, 1 Tea'],
  ['an allergy', opened, [spicy, steak, cake], 'UPDATED 2 Soup'],
  ['what is no longer wanted', opened, [{ ...soup, quantity: 1 }, cake], 'CXL 1 Soup, CXL 2 Steak'],
  [
    'nothing of a division, an order of lines or a cancellation',
    opened,
    [...dividedLines([steak], steak, 1), soup, { ...cake, canceled: true }],
    '',
  ],
  ['what lines without an id have more of', [tea], [{ ...tea, quantity: 2 }, line({ menuname: 'Pie' })], '1 Tea, 1 Pie'],
])('the kitchen is told on paper of %s', (_, before, after, news) => {
  const mark = ({ modified, canceled }: OrderLine) => (modified ? 'UPDATED ' : canceled ? 'CXL ' : '');
  expect(
    paperNews(before, after)
      .map(line => `${mark(line)}${line.quantity} ${line.menuname}`)
      .join(', '),
  ).toBe(news);
});

describe('a working copy', () => {
  const merged = (own: OrderLine[], item: OrderLine[]) =>
    planLineChange(order({ item }), { lines: reworking(opened, own) }, 'c').after.detail.item;
  const more = { ...steak, quantity: 3, total: 13.5 };
  const off = { ...steak, canceled: 'outstock' };

  it("keeps what others added, cancelled, removed and wrote, but not the screen's marks", () => {
    // The order of lines is this device's, so cake leads. Soup is unchanged here and gone from the
    // stored lines, so it stays removed without a refusal. Steak takes its quantity and total from
    // here and its comment from there.
    const own = [cake, { ...more, checked: true, additional: true }, soup];
    const theirs = [
      { ...steak, comment: 'rare' },
      { ...cake, canceled: true },
      { ...tea, lineId: 'x' },
    ];
    expect(merged(own, theirs)).toEqual([theirs[1], { ...more, comment: 'rare' }, theirs[2]]);
  });

  // Even equal quantities are refused, as 3 and 3 may mean two extra units. Only the refusal for
  // `changed` says "another device", so one for another reason fails the test.
  it.each<[string, OrderLine[], OrderLine[]]>([
    ['both raised a quantity', [more], [more]],
    ['its line was cancelled', [more], [off]],
    ['its line was removed', [more], []],
    ['it removes a line that has grown', [], [more]],
  ])('is refused when %s', (_, own, theirs) => expect(() => merged([soup, ...own], [soup, ...theirs])).toThrow('another device'));
});
