import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { dayNames, type OptionSet, type OrderLine, shopClock } from '#records';
import { linesFor, optionRecords, priceLines, settleChoices, unmarkedSets } from '#records/lines';
import { menuItem, shop } from '#testing/records';
import { changedLine, reopenLine } from './edited-line';

const pricing = { shop: shop(), type: 'pickup', now: shopClock(shop(), new Date('2026-03-02T02:00Z')) } as const;
const MONDAY = 1;

// Few names and prices, so that sets are often alike.
const anyChoice = fc.record({
  name: fc.constantFrom('None', 'Cola', 'Beer'),
  addtionalcost: fc.constantFrom(0, 3.5, 4.15, -1),
  printCategory: fc.constantFrom(null, 'Bar', 'Bar', 'Fridge'),
  duplicatable: fc.constantFrom(1, 1, 2),
  connectTrigger: fc.constantFrom(null, '0', '1', '2', '3'),
  selected: fc.boolean(),
  isDoubled: fc.boolean(),
});
const anySet = fc.record({
  name: fc.constantFrom('', '', 'Drink', 'Side'),
  kind: fc.constantFrom('single', 'single', 'single', 'several', 'daily'),
  isLinked: fc.boolean(),
  items: fc.uniqueArray(anyChoice, { minLength: 1, selector: choice => choice.name }),
});

/** An item with random option sets, and the lines of somebody's choices in them. */
const anyOrder = fc.tuple(fc.array(anySet, { minLength: 1, maxLength: 5 }), fc.integer({ min: 1, max: 3 })).map(([drawn, quantity]) => {
  const options = drawn.map(({ name, kind, isLinked, items }, at): OptionSet => {
    const set = { name, randomkey: String(at), parentkey: isLinked ? 'parent' : null };
    if (kind === 'daily') return { ...set, type: kind, items: [], addtionalcost: 1, days: dayNames.map(name => ({ name, checked: true })) };
    return { ...set, multiselect: kind === 'several' ? 3 : null, items };
  });
  const sets = unmarkedSets(options);
  for (const [at, set] of sets.entries()) {
    for (const [position, choice] of set.items.entries()) {
      const { selected, isDoubled, duplicatable } = drawn[at].items[position];
      choice.selected = selected && (!!set.multiselect || !set.items.some(other => other.selected));
      if (isDoubled && duplicatable > 1) choice.qty = 2;
    }
  }
  settleChoices(sets, MONDAY);
  const menu = menuItem({ options });
  const made = linesFor({ menukey: 'meal', menu, menuprice: 4.5, extra: optionRecords(sets, 'pickup'), quantity });
  return { menu, lines: made.map((line): OrderLine => (made.length > 1 ? { ...line, sepKey: '1' } : line)) };
});

const asSold = (lines: OrderLine[]) => lines.map(({ menuname, category, total, extra }) => [menuname, category, total, extra ?? []]);
const RUNS = { numRuns: 1000, seed: 1 };

describe.each<[string, (splitLines: OrderLine[]) => OrderLine[]]>([
  ['in any order', splitLines => [...splitLines].reverse()],
  ['of an older app', splitLines => splitLines.map(line => ({ ...line, optionSetIndex: undefined }))],
])('on an unchanged menu, a line with split-off lines %s', (_, stored) => {
  it('is priced anew as it was', () =>
    fc.assert(
      fc.property(anyOrder, ({ menu, lines: [line, ...splitLines] }) => {
        const { lines, problems } = priceLines([line, ...stored(splitLines)], new Map([['meal', menu]]), pricing);
        expect([asSold(lines), problems]).toEqual([asSold([line, ...splitLines]), []]);
      }),
      RUNS,
    ));

  it('is opened and saved as it was', () =>
    fc.assert(
      fc.property(anyOrder, ({ menu, lines: [line, ...splitLines] }) => {
        const sets = unmarkedSets(menu.options);
        const others = reopenLine(sets, line, stored(splitLines));
        settleChoices(sets, MONDAY);
        const { sepratedItems, ...saved } = changedLine(line, [...optionRecords(sets, 'pickup'), ...others]);
        expect(asSold([{ ...line, ...saved }, ...sepratedItems])).toEqual(asSold([line, ...splitLines]));
      }),
      RUNS,
    ));
});
