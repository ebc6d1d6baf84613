/*
 * Checks how orders become the docket that is stored with a bill. Small helpers build the dockets,
 * which go in newest first as `tableBillDocket` expects, and reduce the resulting lines to
 * quantity and name. The cases cover sums and sorting, the keys of combos, and what a single order
 * leaves behind.
 */
import { describe, expect, it } from 'vitest';
import type { MenuCategory, OrderLine } from '#records';
import { line, order } from '#testing/records';
import { singleBillDocket, tableBillDocket } from './bill-docket';
import { docketOf } from './day';

const now = new Date('2026-03-04T12:00');
const shopcatelist = [{ name: 'Mains' }, { name: 'Hot Drinks' }] as MenuCategory[];
const docket = (key: string, index: number, item: OrderLine[]) =>
  docketOf(key, order({ orderno: `no${key}`, tableno: 5, item, detail: { shopcatelist } }), index);
const listed = (lines: OrderLine[]) => lines.map(({ menuname, quantity }) => `${quantity} ${menuname}`);

describe("a table's bill docket", () => {
  it('lists its orders oldest first, sums equal lines, leaves out cancelled ones and sorts by category', () => {
    const bill = tableBillDocket(
      [
        docket('C', 7, [line({ menuname: 'Candle', category: 'Gifts', menuprice: 0.1 }), line()]),
        { ...docket('B', 4, [line({ quantity: 2 }), line({ menuname: 'Cake', canceled: 'outstock' })]), pending: true },
        docket('A', 1, [line({ menuname: 'Ramen', category: 'Mains', menuprice: 20.2 }), line({ menuname: 'Chai' })]),
      ],
      now,
    );
    expect(bill).toMatchObject({ orderkey: 'C,B,A', orderkeyArr: ['A', 'B', 'C'], ordernoArr: ['noA', 'noB', 'noC'], indexArr: [1, 4, 7] });
    // 0.1 for the Candle, 20.2 for the Ramen and 18 for the Chai and three Lattes; the cancelled
    // Cake adds nothing. One pending order makes the whole docket pending.
    expect(bill).toMatchObject({ orderinfo: { orderno: 'noC' }, totalamount: 38.3, calcedtotal: 38.3, pending: true });
    // The Candle comes last because its category is not in `shopcatelist`.
    expect(listed(bill.detail.item)).toEqual(['1 Ramen', '1 Chai', '3 Latte', '1 Candle']);
  });

  it('keeps the combos of two orders apart, also when they have the same key', () => {
    const combo = (side: string) => [
      line({ menuname: 'Set', sepKey: '0001' }),
      line({ menuname: side, sepKey: '0001', printSeparateItem: true }),
    ];
    const lines = tableBillDocket([docket('B', 2, combo('Soup')), docket('A', 1, combo('Rice'))], now).detail.item;
    expect(listed(lines)).toEqual(['1 Set', '1 Soup', '1 Set', '1 Rice']);
    // B is billed first and keeps 0001. A finds that key taken and gets a free one, the same for
    // both its lines.
    expect(lines.map(({ sepKey }) => sepKey === lines[2].sepKey)).toEqual([false, false, true, true]);
  });
});

it("a single docket keeps its lines as they stand, and none of the board's marks", () => {
  const marked = { ...docket('A', 1, [line({ checked: true }), line({ canceled: 'outstock' }), line()]), moreon: true, noteDraft: 'no' };
  const bill = singleBillDocket(marked, now);
  // Equal lines stay apart here, unlike on a table's bill.
  expect(listed(bill.detail.item)).toEqual(['1 Latte', '1 Latte']);
  expect(JSON.stringify(bill)).not.toMatch(/checked|moreon|noteDraft/);
  expect(bill.orderinfo).not.toBe(marked.orderinfo);
});
